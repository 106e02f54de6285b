#pragma once

#include "cfgclient/backend/zunp/ZunpCallBackFile.h"
#include "cfgclient/backend/zunp/ZunpMessage.h"
#include "cfgclient/backend/zunp/ZunpNetClient.h"

namespace opt_net {

// Sends the files of a batch, one with each call, and keeps other messages out meanwhile.
class CZunpSendFile : public CZunpCallBackFile {
  public:
    // Returns a ZunpTransferResult. When a file breaks off in the middle the connection is
    // closed, so that the peer drops what it has of it.
    virtual int OnMessage(kbl::DSocketId socket, int command, CZunpNetClient* client, int unused);
    // Pushes the next file to the peer.
    virtual int SendRequestFile(kbl::DSocketId socket, int command, CZunpNetClient* client,
                                int unused);
    // Answers the peer's request with the next file. For the answering side.
    virtual int SendResponseFile(kbl::DSocketId socket, int command, CZunpNetClient* client,
                                 int unused);

  private:
    int send(const std::string& path, ZunpFixedPart record, size_t sizeOffset,
             kbl::DSocketId socket, CZunpNetClient& client);
    int batchState(const Names& names);
};

}  // namespace opt_net
