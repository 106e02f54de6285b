#pragma once

#include "cfgclient/backend/documents/base/XmlDocument.h"

namespace zunp_client {

// The fields that MTS and SS share, the servers that send streams.
struct StreamServerFields {
    enum {
        kServerId = 1,
        kBLS,
        kExpires,
        kRtpPortBegin,
        kRtpPortEnd,
        kCapcity,
        kSendSocketBufSize,
        kRecvSocketBufSize,
        kRTPPacketSize,
        kRtpTransportProtocol,
        kDomainRtpTransportProtocol,
        kRTSPListenInfo,
        kInternalExternalNetwork,
        kRtspUrlAddrNum,
        kRtspUrlAddr1,
        kRtspUrlAddr2,
        kRtspUrlAddr3,
        kRtspUrlAddr4
    };

    // How their files begin.
    static constexpr XmlRow kRows[] = {
        {kServerId, "ServerId", kInteger},
        {kBLS, "BLS", 128},
        {kExpires, "Expires", kInteger},
        {kRequired, "RtpPortRange"},
        {kRtpPortBegin, "RtpPortRange@begin", 16},
        {kRtpPortEnd, "RtpPortRange@end", 16},
        {kCapcity, "Capcity", kInteger},
        {kSendSocketBufSize, "SendSocketBufSize", kInteger},
        {kRecvSocketBufSize, "RecvSocketBufSize", kInteger},
        {kRTPPacketSize, "RTPPacketSize", kInteger},
        {kRtpTransportProtocol, "RtpTransportProtocol", 16},
        {kDomainRtpTransportProtocol, "DomainRtpTransportProtocol", 16},
        {kRTSPListenInfo, "RTSPListenInfo", 128},
        {kInternalExternalNetwork, "InternalExternalNetwork", kInteger},
        {kRtspUrlAddr1, "RtspUrlAddr1", 128, kOneOfList},
        {kRtspUrlAddr2, "RtspUrlAddr2", 128, kOneOfList},
        {kRtspUrlAddr3, "RtspUrlAddr3", 128, kOneOfList},
        {kRtspUrlAddr4, "RtspUrlAddr4", 128, kOneOfList},
        {kRtspUrlAddrNum, "RtspUrlAddrNum", kInteger, kListCount},
    };
};

}  // namespace zunp_client
