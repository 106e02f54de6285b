#pragma once

#include "cfgclient/backend/documents/base/XmlDocument.h"

namespace zunp_client {

// How the files of MTS and SS, the servers that send streams, begin.
inline constexpr XmlRow kStreamServer[] = {
    {1, "ServerId", kInteger},
    {2, "BLS", 128},
    {3, "Expires", kInteger},
    {kRequired, "RtpPortRange"},
    {4, "RtpPortRange@begin", 16},
    {5, "RtpPortRange@end", 16},
    {6, "Capcity", kInteger},
    {7, "SendSocketBufSize", kInteger},
    {8, "RecvSocketBufSize", kInteger},
    {9, "RTPPacketSize", kInteger},
    {10, "RtpTransportProtocol", 16},
    {11, "DomainRtpTransportProtocol", 16},
    {12, "RTSPListenInfo", 128},
    {13, "InternalExternalNetwork", kInteger},
    {15, "RtspUrlAddr1", 128, kOneOfList},
    {16, "RtspUrlAddr2", 128, kOneOfList},
    {17, "RtspUrlAddr3", 128, kOneOfList},
    {18, "RtspUrlAddr4", 128, kOneOfList},
    {14, "RtspUrlAddrNum", kInteger, kListCount},
};

}  // namespace zunp_client
