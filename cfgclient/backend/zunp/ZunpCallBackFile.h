#pragma once

#include <map>
#include <string>

#include "platform/kbl/Mutex.h"

namespace opt_net {

enum ZunpTransferResult : int {
    EM_ZUNP_NET_CALLBACK_OK = 0,  // the file is done, and it was the last of the list
    EM_ZUNP_NET_CALLBACK_RUNNING = 1,
    EM_ZUNP_NET_CALLBACK_ONE_OK = 2,  // the file is done, and more are in the list
    EM_ZUNP_NET_CALLBACK_NO_FILE = -2,
    EM_ZUNP_NET_CALLBACK_NO_SEND = -3,
};

// Whose side of the file transfer an object plays.
enum ZunpSide : int {
    ZUNP_SIDE_REQUEST = 0,   // files that a request carries
    ZUNP_SIDE_RESPONSE = 1,  // files that answer a request
};

// The files that one batch works through: pairs of a path on the server and a local one,
// under the numbers 0, 1, 2 and so on.
class CZunpCallBackFile {
  public:
    using Names = std::map<int, std::string>;

    virtual ~CZunpCallBackFile() = default;

    // Begins a new batch.
    virtual int SetFiles(int side, const Names& remote, const Names& local);
    virtual int GetFiles(int unused, Names& remote, Names& local);

    // The name under the number, or the next one of the batch for -1; empty when there is
    // none. The batch goes on behind it.
    std::string GetRemoteFileName(int index);
    std::string GetLocalFileName(int index);

  protected:
    kbl::DMutex m_lock;  // guards all of the object
    int m_side = -1;
    int m_index = 0;  // position of the next pair
    Names m_remote;
    Names m_local;

  private:
    std::string takeName(const Names& names, int index);
};

}  // namespace opt_net
