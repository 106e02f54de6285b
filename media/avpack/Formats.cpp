#include "media/avpack/Formats.h"

#include <algorithm>
#include <iterator>

#include "media/avpack/asfpacket/AsfPacket.h"
#include "media/avpack/avipacket/AviPacket.h"
#include "media/avpack/flvpacket/FlvPacket.h"
#include "media/avpack/mkvpacket/Mkvpacket.h"
#include "media/avpack/mp4packet/Mp4Packet.h"
#include "media/avpack/navpacket/NavPacket.h"
#include "media/avpack/pspacket/PsPacket.h"
#include "media/avpack/rtppacket/RtpPacket.h"
#include "media/avpack/tspacket/TsPacket.h"
#include "media/avpack/wavpacket/WavPacket.h"
#include "media/common/Names.h"

namespace Norvale::Avpack {
namespace {

using Maker = std::unique_ptr<CPackage> (*)(unsigned type, const SGCreateParam* param);

struct Format {
    unsigned type;
    std::string_view streamName, fileName;  // for components; empty: not offered
    Maker maker = nullptr;
    bool hasHandle = true;  // SG_CreateHandle offers it
};

template <class Writer>
std::unique_ptr<CPackage> make(unsigned type, const SGCreateParam* param) {
    return std::make_unique<Writer>(type, param);
}

// Every container has its line here, one group for each writer.
constexpr Format kFormats[] = {
    {SG_STREAM_TYPE_NAV, "NAV", "NAV", make<CNavPacket>},

    {SG_STREAM_TYPE_WAV, "", "WAV", make<CWavPacket>},

    {SG_STREAM_TYPE_MP4, "", "MP4", make<CMp4Packet>},
    {SG_STREAM_TYPE_MOV, "", "MOV", make<CMp4Packet>},
    {SG_STREAM_TYPE_3GP, "", "3GP", make<CMp4Packet>, false},
    {SG_STREAM_TYPE_MP4_NOSEEK, "", "MP4NOSEEK", make<CMp4Packet>},
    {SG_STREAM_TYPE_MP4_64, "", "MP464", make<CMp4Packet>},
    {SG_STREAM_TYPE_MOV_64, "", "MOV64", make<CMp4Packet>},

    {SG_STREAM_TYPE_AVI, "", "AVI", make<CAviPacket>},

    {SG_STREAM_TYPE_ASF, "", "ASF", make<CAsfPacket>},
    {SG_STREAM_TYPE_STREAM_ASF, "ASF", "", make<CAsfPacket>},

    {SG_STREAM_TYPE_MKV, "", "MKV", make<CMkvPacket>},

    {SG_STREAM_TYPE_FLV, "", "FLV", make<CFlvPacket>},
    {SG_STREAM_TYPE_STREAM_FLV, "FLV", "", make<CFlvPacket>},

    {SG_STREAM_TYPE_PS, "PS", "", make<CPsPacket>},
    {SG_STREAM_TYPE_NVPS, "NVPS", "", make<CPsPacket>},
    {SG_STREAM_TYPE_GAYSPS, "GAYSPS", "", make<CPsPacket>},

    {SG_STREAM_TYPE_RTP, "RTP", "", make<CRtpPacket>},

    {SG_STREAM_TYPE_TS, "TS", "", make<CTsPacket>, false},
};

template <class Matches>
std::unique_ptr<CPackage> makeFirst(Matches matches, const SGCreateParam* param) {
    auto found = std::find_if(std::begin(kFormats), std::end(kFormats), matches);
    if (found == std::end(kFormats) || !found->maker) return nullptr;
    return found->maker(found->type, param);
}

}  // namespace

std::unique_ptr<CPackage> makeWriter(unsigned type, const SGCreateParam* param) {
    return makeFirst([=](const Format& f) { return f.type == type && f.hasHandle; }, param);
}

std::unique_ptr<CPackage> makeWriter(NameKind kind, std::string_view name) {
    if (name.empty()) return nullptr;
    return makeFirst(
        [=](const Format& f) {
            return Media::isNamed(name, kind == NameKind::File ? f.fileName : f.streamName);
        },
        nullptr);
}

}  // namespace Norvale::Avpack
