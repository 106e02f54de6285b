#pragma once

#include <sys/types.h>

#include "storage/base/net/Sock.h"

struct iovec;

namespace Norvale::NetFramework {

// A TCP stream, not blocking unless SetBlockOpt asks for it. One thread uses it at a time.
class CSockStream : public CSock {
  public:
    CSockStream() : CSock(-1, 1) {}

    // 0 when connected or under way (the socket then becomes writable), -1 on failure.
    int Connect(const CSockAddr& remote, const CSockAddr* local = nullptr);
    int GetConnectStatus();  // once writable: 0 connected, -2 failed and errno

    // Single calls: the bytes moved, 0 when it would block, -1 when the connection is gone.
    int Send(const void* data, unsigned length);
    int Recv(void* buffer, unsigned length);
    int WriteV(const iovec* pieces, int count);
    int ReadV(const iovec* pieces, int count);

    // The whole length within a time in microseconds: the bytes moved, or -1.
    int Send_n(const void* data, unsigned length, int timeout);
    int Recv_n(void* buffer, unsigned length, int timeout);

    int SetSockNoDelay(bool on);
    int SetSockKeepAlive(bool on);
    int SetSockSendBuf(unsigned size);
    int SetSockRecvBuf(unsigned size);
    int GetSockSendBuf();
    int GetSockRecvBuf();

  private:
    int sendResult(ssize_t sent, const char* caller);
    int recvResult(ssize_t received, const char* caller);
    int setOption(int level, int option, int value, const char* caller);
    int getOption(int option, const char* caller);
};

}  // namespace Norvale::NetFramework
