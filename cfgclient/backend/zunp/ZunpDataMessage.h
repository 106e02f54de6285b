#pragma once

#include <algorithm>
#include <string_view>
#include <vector>

namespace opt_net {

// One block of received bytes on its way to the session's thread.
class CZunpDataMessage {
  public:
    CZunpDataMessage(const char* data, int length) : m_bytes(data, data + std::max(length, 0)) {}

    std::string_view bytes() const { return {m_bytes.data(), m_bytes.size()}; }

  private:
    std::vector<char> m_bytes;
};

}  // namespace opt_net
