#include "media/avsplit/framework/Formats.h"

#include <algorithm>
#include <iterator>

#include "media/avsplit/framework/FileParseBase.h"
#include "media/avsplit/raw/RawH264Stream.h"
#include "media/avsplit/raw/RawH265Stream.h"
#include "media/avsplit/raw/RawMPEG2Stream.h"
#include "media/avsplit/raw/RawMPEG4Stream.h"
#include "media/avsplit/streams/NVAVStream.h"

namespace Norvale::Avsplit {
namespace {

constexpr SP_PARSE_TYPE kNone = SP_PARSE_TYPE_NOT_SUPPORT;
constexpr SP_PARSE_TYPE kStream = SP_PARSE_TYPE_ONLY_STREAM;
constexpr SP_PARSE_TYPE kFile = SP_PARSE_TYPE_ONLY_FILE;
constexpr SP_PARSE_TYPE kBoth = SP_PARSE_TYPE_SUPPORT_ALL;

// The makers in the table below: of a stream analyzer; of a file analyzer of its own; of the
// common file analyzer, which runs a stream analyzer over the file.
template <class Analyzer>
std::unique_ptr<IStreamAnalzyer> stream() {
    return std::make_unique<Analyzer>();
}
template <class Analyzer>
std::unique_ptr<IFileAnalzyer> file() {
    return std::make_unique<Analyzer>();
}
template <class Analyzer>
std::unique_ptr<IFileAnalzyer> scanned() {
    return std::make_unique<CFileParseBase>(stream<Analyzer>());
}

// Every format has its line here, in the order of the stream types.
constexpr Format kFormats[] = {
    {SP_STREAM_TYPE_MPEG4, kBoth, stream<CRawMPEG4Stream>, scanned<CRawMPEG4Stream>},
    {SP_STREAM_TYPE_NVPT, kBoth},
    {SP_STREAM_TYPE_NEW, kBoth},
    {SP_STREAM_TYPE_HB, kStream},
    {SP_STREAM_TYPE_AUDIO, kBoth},
    {SP_STREAM_TYPE_PS, kStream},
    {SP_STREAM_TYPE_NVSTD, kBoth, stream<CNVAVStream>, file<CNVAVFile>},
    {SP_STREAM_TYPE_ASF, kFile},
    {SP_STREAM_TYPE_3GPP, kFile},
    {SP_STREAM_TYPE_RAW, kBoth},
    {SP_STREAM_TYPE_TS, kStream},
    {SP_STREAM_TYPE_SVC, kBoth},
    {SP_STREAM_TYPE_AVI, kBoth},
    {SP_STREAM_TYPE_MP4, kFile},
    {SP_STREAM_TYPE_CGI, kBoth},
    {SP_STREAM_TYPE_WAV, kBoth},
    {SP_STREAM_TYPE_FLV, kBoth},
    {SP_STREAM_TYPE_MKV, kFile},
    {SP_STREAM_TYPE_RTP, kStream},
    {SP_STREAM_TYPE_RAW_MPEG4, kBoth, stream<CRawMPEG4Stream>, scanned<CRawMPEG4Stream>},
    {SP_STREAM_TYPE_RAW_H264, kBoth, stream<CRawH264Stream>, scanned<CRawH264Stream>},
    {SP_STREAM_TYPE_RAW_H265, kBoth, stream<CRawH265Stream>, scanned<CRawH265Stream>},
    {SP_STREAM_TYPE_WMV, kBoth},
    {SP_STREAM_TYPE_RAW_MPEG2, kBoth, stream<CRawMPEG2Stream>, scanned<CRawMPEG2Stream>},
    {SP_STREAM_TYPE_RAW_SVAC, kBoth},
    {SP_STREAM_TYPE_MOV, kFile},
    {SP_STREAM_TYPE_VOB, kStream},
    {SP_STREAM_TYPE_RAW_H263, kBoth},
    {SP_STREAM_TYPE_RM, kStream},
    {SP_STREAM_TYPE_NVPS, kBoth},
    {SP_STREAM_TYPE_HENGYI, kBoth},
    {SP_STREAM_TYPE_HUANGHE, kBoth},
    {SP_STREAM_TYPE_LANGCHI, kBoth},
    {SP_STREAM_TYPE_TDWY, kBoth},
    {SP_STREAM_TYPE_DALI, kBoth},
    {SP_STREAM_TYPE_LVFF, kBoth},
    {SP_STREAM_TYPE_H3C, kStream},
    {SP_STREAM_TYPE_FENGDA, kNone},
    {SP_STREAM_TYPE_MDVRX, kBoth},
    {SP_STREAM_TYPE_PU8000, kBoth},
    {SP_STREAM_TYPE_DVR, kBoth},
    {SP_STREAM_TYPE_IFV, kBoth},
    {SP_STREAM_TYPE_264DV, kBoth},
    {SP_STREAM_TYPE_ZWSJ, kBoth},
    {SP_STREAM_TYPE_SANLI, kBoth},
    {SP_STREAM_TYPE_HIK_PRIVATE, kBoth},
    {SP_STREAM_TYPE_HIK_PS, kStream},
    {SP_STREAM_TYPE_STAR, kBoth},
};

}  // namespace

const Format* findFormat(int streamType) {
    auto found = std::find_if(std::begin(kFormats), std::end(kFormats),
                              [=](const Format& f) { return f.streamType == streamType; });
    return found == std::end(kFormats) ? nullptr : found;
}

}  // namespace Norvale::Avsplit
