#pragma once

#include <string>

#include "storage/protocol/transport/PacketBase.h"

// A packet whose body is any text, except "bad", which cannot be decoded.
class TestPacket : public Norvale::ZELK::CPacketBase {
  public:
    explicit TestPacket(int* destroyed = nullptr) : m_destroyed(destroyed) {}
    ~TestPacket() override {
        if (m_destroyed) ++*m_destroyed;
    }

    bool append(const char* data, unsigned int len) override {
        bytes.append(data, len);
        if (bytes.size() == len) set_proto_header(data, len);
        return bytes.size() < 16 || bytes.substr(16) != "bad";
    }
    char* getData() override { return bytes.data(); }
    unsigned int getDataLen() override { return static_cast<unsigned>(bytes.size()); }
    void printPacket() const override {}

    std::string bytes;

  private:
    int* m_destroyed;
};
