#pragma once

#include <string_view>

// The requests that several operations send to the agent: 0 sent, -1 failed.
namespace opt_net {

int requestFile(std::string_view serverPath);
int runOnServer(std::string_view program, std::string_view arguments);

}  // namespace opt_net
