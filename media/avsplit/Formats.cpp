#include "media/avsplit/Formats.h"

#include <algorithm>
#include <iterator>
#include <type_traits>

#include "media/avsplit/files/ASFFile.h"
#include "media/avsplit/files/FLVFile.h"
#include "media/avsplit/files/IfvFile.h"
#include "media/avsplit/files/MKVFile.h"
#include "media/avsplit/files/MP4File.h"
#include "media/avsplit/framework/FileParseBase.h"
#include "media/avsplit/raw/RawH264Stream.h"
#include "media/avsplit/raw/RawH265Stream.h"
#include "media/avsplit/raw/RawMPEG2Stream.h"
#include "media/avsplit/raw/RawMPEG4Stream.h"
#include "media/avsplit/streams/AVIStream.h"
#include "media/avsplit/streams/FlvStream.h"
#include "media/avsplit/streams/HBStream.h"
#include "media/avsplit/streams/NVAVStream.h"
#include "media/avsplit/streams/NVOldStream.h"
#include "media/avsplit/streams/NVPSStream.h"
#include "media/avsplit/streams/NVPTStream.h"
#include "media/avsplit/streams/NewStream.h"
#include "media/avsplit/streams/PSStream.h"
#include "media/avsplit/streams/RMStream.h"
#include "media/avsplit/streams/RTPStream.h"
#include "media/avsplit/streams/TSStream.h"
#include "media/avsplit/streams/VOBStream.h"
#include "media/avsplit/streams/WavStream.h"
#include "media/avsplit/vendors/H3cStream.h"
#include "media/avsplit/vendors/HikPrivateStream.h"
#include "media/avsplit/vendors/HikPsStream.h"
#include "media/avsplit/vendors/IfvStream.h"
#include "media/avsplit/vendors/RecorderStreams.h"
#include "media/avsplit/vendors/StarStream.h"
#include "platform/component/ComponentTypes.h"

namespace Norvale::Avsplit {
namespace {

using namespace Component;

constexpr SP_PARSE_TYPE kNone = SP_PARSE_TYPE_NOT_SUPPORT;
constexpr SP_PARSE_TYPE kStream = SP_PARSE_TYPE_ONLY_STREAM;
constexpr SP_PARSE_TYPE kFile = SP_PARSE_TYPE_ONLY_FILE;
constexpr SP_PARSE_TYPE kBoth = SP_PARSE_TYPE_SUPPORT_ALL;

template <class Base, class Analyzer>
std::unique_ptr<Base> make(FindAnalyzer find) {
    if constexpr (std::is_constructible_v<Analyzer, FindAnalyzer>)
        return std::make_unique<Analyzer>(find);
    else
        return std::make_unique<Analyzer>();
}
template <class Analyzer>
std::unique_ptr<IFileAnalyzer> makeScanner(FindAnalyzer) {
    return std::make_unique<CFileParseBase>(std::make_unique<Analyzer>());
}

// The last column of the table below: the format comes as a stream only; as a file only; as both,
// with a file analyzer of its own; as both, the stream analyzer being run over the file.
template <class Stream>
constexpr AnalyzerMakers stream{make<IStreamAnalyzer, Stream>};
template <class File>
constexpr AnalyzerMakers file{nullptr, make<IFileAnalyzer, File>};
template <class Stream, class File>
constexpr AnalyzerMakers both{make<IStreamAnalyzer, Stream>, make<IFileAnalyzer, File>};
template <class Stream>
constexpr AnalyzerMakers scanned{make<IStreamAnalyzer, Stream>, makeScanner<Stream>};

// Every format has its line here. detection/ knows by which marks a stream shows its type.
constexpr Format kFormats[] = {
    // Raw streams (raw/)
    {SP_STREAM_TYPE_MPEG4, streamTypeRaw, kBoth, {}, scanned<CRawMPEG4Stream>},
    {SP_STREAM_TYPE_RAW_MPEG4, streamTypeRawMpeg4, kBoth, {}, scanned<CRawMPEG4Stream>},
    {SP_STREAM_TYPE_RAW_H264, streamTypeRawH264, kBoth, {"H264", "AVC"}, scanned<CRawH264Stream>},
    {SP_STREAM_TYPE_RAW_H265, streamTypeRawH265, kBoth, {"H265", "HEVC"}, scanned<CRawH265Stream>},
    {SP_STREAM_TYPE_RAW_MPEG2, streamTypeRawMpeg2, kBoth, {}, scanned<CRawMPEG2Stream>},
    {SP_STREAM_TYPE_RAW, streamTypeRaw, kBoth, {"RAW"}},
    {SP_STREAM_TYPE_RAW_H263, streamTypeUnknown, kBoth},
    {SP_STREAM_TYPE_RAW_SVAC, streamTypeRawSvac, kBoth},
    {SP_STREAM_TYPE_SVC, streamTypeUnknown, kBoth},

    // The platform's own containers (streams/)
    {SP_STREAM_TYPE_NVSTD, streamTypeNvstd, kBoth, {"NVSTD", "NVAV"}, both<CNVAVStream, CNVAVFile>},

    {SP_STREAM_TYPE_NVPT, streamTypeNvpt, kBoth, {"NVPT"}, scanned<CNVPTStream>},

    {SP_STREAM_TYPE_NEW, streamTypeNew, kBoth, {"NEW"}, scanned<CNewStream>},

    {SP_STREAM_TYPE_HB, streamTypeHb, kStream, {"HB"}, stream<CHBStream>},

    {SP_STREAM_TYPE_AUDIO, streamTypeUnknown, kBoth, {}, both<CNVOldStream, CNVOldFile>},

    {SP_STREAM_TYPE_NVPS, streamTypeUnknown, kBoth, {}, both<CNVPSStream, CNVPSFile>},

    {SP_STREAM_TYPE_CGI, streamTypeCgi, kBoth, {"CGI"}},

    // Public containers that are read as streams (streams/)
    {SP_STREAM_TYPE_PS, streamTypePs, kStream, {"PS"}, stream<CPSStream>},

    {SP_STREAM_TYPE_TS, streamTypeTs, kStream, {"TS"}, stream<CTSStream>},

    {SP_STREAM_TYPE_RTP, streamTypeUnknown, kStream, {"RTP"}, stream<CRTPStream>},

    {SP_STREAM_TYPE_AVI, streamTypeAvi, kBoth, {"AVI"}, scanned<CAVIStream>},

    {SP_STREAM_TYPE_WAV, streamTypeWav, kBoth, {"WAV"}, scanned<CWavStream>},

    {SP_STREAM_TYPE_FLV, streamTypeFlv, kBoth, {}, both<CFlvStream, CFLVFile>},

    {SP_STREAM_TYPE_VOB, streamTypeVob, kStream, {"VOB"}, stream<CVOBStream>},

    {SP_STREAM_TYPE_RM, streamTypeUnknown, kStream, {}, stream<CRMStream>},

    // Files that are read through their indexes (files/)
    {SP_STREAM_TYPE_ASF, streamTypeAsf, kFile, {"ASF"}, file<CASFFile>},
    {SP_STREAM_TYPE_WMV, streamTypeWmv, kBoth},

    {SP_STREAM_TYPE_MP4, streamTypeMp4, kFile, {"MP4", "MOV", "3GP"}, file<CMP4File>},
    {SP_STREAM_TYPE_MOV, streamTypeMov, kFile},
    {SP_STREAM_TYPE_3GPP, streamType3gp, kFile},

    {SP_STREAM_TYPE_MKV, streamTypeMkv, kFile, {}, file<CMKVFile>},

    // Recorders of other makers (vendors/)
    {SP_STREAM_TYPE_HENGYI, streamTypeHengyi, kBoth, {"HENGYI"}, scanned<CHengYiStream>},

    {SP_STREAM_TYPE_HUANGHE, streamTypeHuanghe, kBoth, {"HUANGHE"}, scanned<CHuangHeStream>},

    {SP_STREAM_TYPE_LANGCHI, streamTypeLangchi, kBoth, {"LANGCHI"}, scanned<CLangChiStream>},

    {SP_STREAM_TYPE_TDWY, streamTypeTdwy, kBoth, {"TDWY"}, scanned<CTdwyStream>},

    {SP_STREAM_TYPE_DALI, streamTypeDali, kBoth, {"DALI"}, scanned<CDaliStream>},

    {SP_STREAM_TYPE_LVFF, streamTypeLvff, kBoth, {"LVFF"}, scanned<CLvffStream>},

    {SP_STREAM_TYPE_H3C, streamTypeH3c, kStream, {"H3C"}, stream<CH3cStream>},

    {SP_STREAM_TYPE_FENGDA, streamTypeFengda, kNone, {"FENGDA"}},

    {SP_STREAM_TYPE_MDVRX, streamTypeMdvrx, kBoth, {}, scanned<CMdvrxStream>},

    {SP_STREAM_TYPE_PU8000, streamTypePu8000, kBoth, {}, scanned<CPu8000Stream>},

    {SP_STREAM_TYPE_DVR, streamTypeDvr, kBoth, {}, scanned<CDvrStream>},

    {SP_STREAM_TYPE_IFV, streamTypeIfv, kBoth, {"IFV"}, both<CIfvStream, CIfvFile>},

    {SP_STREAM_TYPE_264DV, streamType264Dv, kBoth},

    {SP_STREAM_TYPE_ZWSJ, streamTypeZwsj, kBoth, {"ZWSJ"}, scanned<CZwsjStream>},

    {SP_STREAM_TYPE_SANLI, streamTypeSanli, kBoth, {"SANLI"}, scanned<CSanliStream>},

    {SP_STREAM_TYPE_HIK_PRIVATE, streamTypeHikprivate, kBoth, {"HIK"}, scanned<CHikPrivateStream>},

    {SP_STREAM_TYPE_HIK_PS, streamTypeHikps, kStream, {"HIKPS"}, stream<CHikPsStream>},

    {SP_STREAM_TYPE_STAR, streamTypeStar, kBoth, {}, both<CStarStream, CStarFile>},
};

template <class Matches>
const Format* findFirst(Matches matches) {
    auto found = std::find_if(std::begin(kFormats), std::end(kFormats), matches);
    return found == std::end(kFormats) ? nullptr : found;
}

}  // namespace

const Format* findFormat(int streamType) {
    return findFirst([=](const Format& f) { return f.streamType == streamType; });
}

const Format* findFormat(std::string_view name) {
    if (name.empty()) return nullptr;
    return findFirst([=](const Format& f) {
        return std::find(f.names.begin(), f.names.end(), name) != f.names.end();
    });
}

}  // namespace Norvale::Avsplit
