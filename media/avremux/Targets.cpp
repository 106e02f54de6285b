#include "media/avremux/Targets.h"

#include <algorithm>
#include <iterator>

#include "media/avremux/targets/ConvToPS.h"
#include "media/avremux/targets/ConvToTS.h"
#include "media/avremux/targets/MP4StreamConv.h"
#include "media/avremux/targets/RtpStreamConv.h"
#include "media/common/Names.h"

namespace Norvale::Avremux {
namespace {

using namespace Avpack;

template <class Converter>
std::unique_ptr<IStreamConv> own(IOutput& output, uint32_t) {
    return std::make_unique<Converter>(output);
}

template <SG_STREAM_TYPE writer>
std::unique_ptr<IStreamConv> mp4(IOutput& output, uint32_t preHeaderLen) {
    return std::make_unique<CMP4StreamConv>(writer, output, preHeaderLen);
}

template <SG_STREAM_TYPE writer, ContainerStyle::Pictures pictures, int (*soundRate)(int) = nullptr>
std::unique_ptr<IStreamConv> container(IOutput& output, uint32_t) {
    return std::make_unique<ContainerConv>(ContainerStyle{writer, pictures, soundRate}, output);
}

template <int rate>
int always(int) {
    return rate;
}
int flvRate(int sourceRate) {
    for (int rate : {5500, 11000, 22000})
        if (sourceRate <= rate) return rate;
    return 44000;
}

constexpr int kStream = Target::kStream, kFile = Target::kFile, kProc = Target::kProc;
constexpr auto kNone = ContainerStyle::kNone;
constexpr auto kNoB = ContainerStyle::kNoB;
constexpr auto kAll = ContainerStyle::kAll;

// Every target has its line here, in the order of SC_TYPE.
constexpr Target kTargets[] = {
    {SC_TS, "TS", "", kStream | kFile, own<CConvToTS>},
    {SC_PS, "PS", "", kStream | kFile, own<CStdPSPackaging>},
    {SC_RTP, "RTP", "", kStream, own<CRtpStreamConv>},
    {SC_MP4, "", "MP4", kFile | kProc, mp4<SG_STREAM_TYPE_MP4>},
    {SC_GDPS, "GDPS", "", kStream | kFile, own<CGDPSPackaging>},
    {SC_GAYSPS, "GAYSPS", "", kStream | kFile, own<CGAYSPackaging>},
    {SC_FLV, "", "FLV", kFile | kProc, container<SG_STREAM_TYPE_FLV, kNoB, flvRate>},
    {SC_ASF_FILE, "", "ASF", kFile | kProc, container<SG_STREAM_TYPE_ASF, kNoB, always<16000>>},
    {SC_ASF_STREAM, "ASF", "", kStream, container<SG_STREAM_TYPE_STREAM_ASF, kNoB, always<16000>>,
     true},
    {SC_FLV_STREAM, "FLV", "", kStream, container<SG_STREAM_TYPE_STREAM_FLV, kNoB, flvRate>},
    {SC_MP4_NOSEEK, "", "MP4NOSEEK", kFile | kProc, mp4<SG_STREAM_TYPE_MP4_NOSEEK>},
    {SC_NAV_FILE, "", "NAV", kFile, container<SG_STREAM_TYPE_NAV, kAll>},
    {SC_NAV_STREAM, "NAV", "", kStream, container<SG_STREAM_TYPE_NAV, kAll>, true},
    {SC_AVI_FILE, "", "AVI", kFile | kProc, container<SG_STREAM_TYPE_AVI, kNoB>},
    {SC_AVI_STREAM, "AVI", "", kStream, container<SG_STREAM_TYPE_AVI, kNoB>, true},
    {SC_TS_NEW, "TS_NEW", "", kStream | kFile, own<CConvToTS>},
    {SC_PS_NEW, "PS_NEW", "", kStream | kFile, own<CStdPSPackaging>},
    {SC_MOV, "", "MOV", kFile | kProc, mp4<SG_STREAM_TYPE_MOV>},
    {SC_MP464, "", "MP464", kFile | kProc, mp4<SG_STREAM_TYPE_MP4_64>},
    {SC_MOV64, "", "MOV64", kFile | kProc, mp4<SG_STREAM_TYPE_MOV_64>},
    {SC_WAV_FILE, "", "WAV", kFile | kProc, container<SG_STREAM_TYPE_WAV, kNone, always<8000>>},
};

SC_TYPE findByName(std::string_view Target::*kind, std::string_view name) {
    for (const Target& target : kTargets)
        if (!name.empty() && Media::isNamed(name, target.*kind)) return target.type;
    return SC_NONE;
}

}  // namespace

const Target* findTarget(int type) {
    auto found = std::ranges::find(kTargets, type, &Target::type);
    return found == std::end(kTargets) ? nullptr : found;
}

SC_TYPE streamTarget(std::string_view name) {
    return findByName(&Target::streamName, name);
}

SC_TYPE fileTarget(std::string_view name) {
    return findByName(&Target::fileName, name);
}

}  // namespace Norvale::Avremux
