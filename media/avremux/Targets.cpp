#include "media/avremux/Targets.h"

#include <algorithm>
#include <iterator>

#include "media/avremux/targets/ConvToPS.h"
#include "media/avremux/targets/ConvToTS.h"
#include "media/avremux/targets/MP4StreamConv.h"
#include "media/avremux/targets/RtpStreamConv.h"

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
    {SC_TS, kStream | kFile, own<CConvToTS>},
    {SC_PS, kStream | kFile, own<CStdPSPackaging>},
    {SC_RTP, kStream, own<CRtpStreamConv>},
    {SC_MP4, kFile | kProc, mp4<SG_STREAM_TYPE_MP4>},
    {SC_GDPS, kStream | kFile, own<CGDPSPackaging>},
    {SC_GAYSPS, kStream | kFile, own<CGAYSPackaging>},
    {SC_FLV, kFile | kProc, container<SG_STREAM_TYPE_FLV, kNoB, flvRate>},
    {SC_ASF_FILE, kFile | kProc, container<SG_STREAM_TYPE_ASF, kNoB, always<16000>>},
    {SC_ASF_STREAM, kStream, container<SG_STREAM_TYPE_STREAM_ASF, kNoB, always<16000>>, true},
    {SC_FLV_STREAM, kStream, container<SG_STREAM_TYPE_STREAM_FLV, kNoB, flvRate>},
    {SC_MP4_NOSEEK, kFile | kProc, mp4<SG_STREAM_TYPE_MP4_NOSEEK>},
    {SC_NAV_FILE, kFile, container<SG_STREAM_TYPE_NAV, kAll>},
    {SC_NAV_STREAM, kStream, container<SG_STREAM_TYPE_NAV, kAll>, true},
    {SC_AVI_FILE, kFile | kProc, container<SG_STREAM_TYPE_AVI, kNoB>},
    {SC_AVI_STREAM, kStream, container<SG_STREAM_TYPE_AVI, kNoB>, true},
    {SC_TS_NEW, kStream | kFile, own<CConvToTS>},
    {SC_PS_NEW, kStream | kFile, own<CStdPSPackaging>},
    {SC_MOV, kFile | kProc, mp4<SG_STREAM_TYPE_MOV>},
    {SC_MP464, kFile | kProc, mp4<SG_STREAM_TYPE_MP4_64>},
    {SC_MOV64, kFile | kProc, mp4<SG_STREAM_TYPE_MOV_64>},
    {SC_WAV_FILE, kFile | kProc, container<SG_STREAM_TYPE_WAV, kNone, always<8000>>},
};

}  // namespace

const Target* findTarget(int type) {
    auto found = std::ranges::find(kTargets, type, &Target::type);
    return found == std::end(kTargets) ? nullptr : found;
}

}  // namespace Norvale::Avremux
