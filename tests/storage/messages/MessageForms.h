#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

#include "storage/messages/Message.h"
#include "tests/support/Wire.h"

// One message as the protocol describes it.
struct MessageForm {
    std::string name;  // of its class
    uint16_t cmd;
    Norvale::ZELK::PacketPtr (*create)();
    std::function<Norvale::ZELK::PacketPtr()> filled;
    std::string body;  // of the filled message
    std::string log;   // its debug text behind the first line; "|" begins a log entry
};

// All 84 classes.
const std::vector<MessageForm>& messageForms();
