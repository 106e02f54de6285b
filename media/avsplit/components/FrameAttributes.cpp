// CParamsAdapter::TransDataStruct: a frame's record as attributes. Most are only there when the
// frame has something to say.
#include <cstring>

#include "media/avsplit/components/ParamsAdapter.h"
#include "media/common/Bytes.h"

namespace Norvale::Avsplit {
namespace {

void addMedia(const SP_FRAME_INFO& frame, AttrMap& map) {
    if (frame.frameType == SP_FRAME_TYPE_VIDEO) {
        map["rate"] = frame.frameRate;
        map["width"] = frame.width;
        map["height"] = frame.height;
        map["deinterlace"] = CParamsAdapter::TransDeinterlace(frame.deinterlace);
        map["mediaflag"] = frame.mediaFlag;
    } else if (frame.frameType == SP_FRAME_TYPE_AUDIO) {
        map["samplespersec"] = frame.samplesPerSec;
        map["bitspersample"] = frame.bitsPerSample;
        map["channels"] = frame.channels;
    }
}

void addTime(const SP_FRAME_INFO& frame, AttrMap& map) {
    const SP_TIME none{}, &time = frame.frameTime;
    if (frame.timeStamp) map["timestamp"] = frame.timeStamp;
    if (std::memcmp(&time, &none, sizeof time) == 0) return;
    map["year"] = time.nYear;
    map["month"] = time.nMonth;
    map["day"] = time.nDay;
    map["hour"] = time.nHour;
    map["minute"] = time.nMinute;
    map["second"] = time.nSecond;
    map["millisecond"] = time.nMilliSecond;
    map["timestamp"] = frame.timeStamp;
}

// What only the platform's own frame container tells.
void addContainerExtras(const SP_FRAME_INFO& frame, AttrMap& map) {
    if (frame.fogThrough.bIsExist) {
        map["fogthmode"] = frame.fogThrough.nMode;
        map["fogthintension"] = frame.fogThrough.nIntension;
        map["fogairlightmode"] = frame.fogThrough.nAirLightMode;
        map["fogairlightintension"] = frame.fogThrough.nAirLightIntesion;
    }
    if (frame.allLevels) {
        map["svcalllevels"] = frame.allLevels;
        map["svclevelorder"] = frame.levelOrder;
    }
    if (frame.companyType) {
        map["tpcompanytype"] = frame.companyType;
        map["tpstreamheaderlen"] = frame.tpStreamHeaderLen;
    }
    if (frame.totalChannels) {
        map["matotalchannels"] = frame.totalChannels;
        map["macurchannel"] = frame.curChannel;
    }
    if (frame.nEncryptType) {
        map["encrypttype"] = frame.nEncryptType;
        map["encryptlen"] = frame.nEncryptLen;
        map["encryptoffset"] = frame.encryptOffset;
    }
    if (frame.customChangeInfo.chType) {
        map["customchangetype"] = frame.customChangeInfo.chType;
        map["custonchangelen"] = frame.customChangeInfo.chLength;
        map["custonchangevalue"] = frame.customChangeInfo.chValue;
    }
    if (frame.rateDenominator) {
        map["ratevalue"] = frame.rateValue;
        map["ratedenominator"] = frame.rateDenominator;
    }
}

// A picture cut into blocks, with the table of their places in the picture and in the frame.
void addBlocks(const SP_FRAME_INFO& frame, AttrMap& map) {
    if (!frame.n_slice || !frame.m_slice) return;
    map["n_slice"] = frame.n_slice;
    map["m_slice"] = frame.m_slice;
    map["width"] = frame.srcPicWidth;
    map["height"] = frame.srcPicHeight;

    constexpr int kEntrySize = 16;
    int blocks = frame.sliceInfoLength / kEntrySize;
    if (!frame.framePointer || int64_t{frame.n_slice} * frame.m_slice != blocks ||
        frame.sliceInfoOffset + frame.sliceInfoLength > frame.frameLen)
        return;
    const unsigned char* entry = frame.framePointer + frame.sliceInfoOffset;
    for (int i = 1; i <= blocks; ++i, entry += kEntrySize) {
        auto coordinate = [&](int at) { return static_cast<int16_t>(Media::readLe16(entry + at)); };
        map[Component::blockString("blockpos_left_", i)] = coordinate(0);
        map[Component::blockString("blockpos_top_", i)] = coordinate(2);
        map[Component::blockString("blockpos_right_", i)] = coordinate(4);
        map[Component::blockString("blockpos_bottom_", i)] = coordinate(6);
        map[Component::blockString("blockdata_offset_", i)] =
            static_cast<int32_t>(Media::readLe32(entry + 8));
    }
}

void addPictureExtras(const SP_FRAME_INFO& frame, AttrMap& map) {
    if (frame.fishInstallStyle) {
        map["fisheyegain"] = frame.fishEyeGain;
        map["fisheyedenoiselevel"] = frame.fishEyeDenoiseLevel;
        map["fishinstallstyle"] = frame.fishInstallStyle;
        map["fisheyecircle_x"] = frame.fishEyeCircleX;
        map["fisheyecircle_y"] = frame.fishEyeCircleY;
        map["fisheyeradius"] = frame.fishEyeRadius;
        map["fisheyecorrectmode"] = frame.fishEyeCorrectMode;
    }
    if (frame.digtalSignatureSamplenlen) {
        auto algorithm = [](int value) { return value == 1 ? 1 : 0; };
        map["digtalsignaturesamplelen"] = frame.digtalSignatureSamplenlen;
        map["digtalsignatureencdeclen"] = frame.digtalSignatureEncdeclen;
        map["digtalsignaturedigestalgorithm"] = algorithm(frame.digtalSignatureDigestType);
        map["digtalsignatureencryptalogrithm"] = algorithm(frame.digtalSignatureEncryptType);
        map["digtalsignatureencdecptr"] =
            reinterpret_cast<int64_t>(frame.digtalSignatureEncdecDataPtr);
    }
    if (frame.ratioWidth && frame.ratioHeigth) {
        map["ratiowidth"] = frame.ratioWidth;
        map["ratioheigth"] = frame.ratioHeigth;
        map["ratioencodewidth"] = frame.ratioEncodeWidth;
        map["ratioencodeheight"] = frame.ratioEncodeHeight;
    }
    if (frame.rotationAngle) map["rotationangle"] = frame.rotationAngle;
}

}  // namespace

CAvsplitDataImpl CParamsAdapter::TransDataStruct(const SP_FRAME_INFO& frame,
                                                 const SP_INDEX_INFO* index, AttrMap& map) {
    map["frametype"] = TransFrameType(frame.frameType);
    map["framesubtype"] = TransFrameSubType(frame.frameSubType);
    map["encodetype"] = TransEncodeType(frame.frameType, frame.frameEncodeType);
    map["streamtype"] = TransStreamType(frame.streamType);
    map["frameseq"] = frame.frameSeq;
    map["valid"] = TransErrorFlags(frame.errorFlags);
    map["framedatalen"] = frame.frameLen;
    map["framebodylen"] = frame.streamLen;
    map["headerlen"] = frame.streamPointer - frame.framePointer;
    addMedia(frame, map);
    addTime(frame, map);
    addContainerExtras(frame, map);
    addBlocks(frame, map);
    addPictureExtras(frame, map);
    if (index) map["fileoffset"] = index->frameOffset;
    return {frame.framePointer, static_cast<uint32_t>(frame.frameLen)};
}

}  // namespace Norvale::Avsplit
