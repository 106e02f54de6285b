#pragma once

// The values that media components write into attribute maps and into the thread's last error.
namespace Norvale::Component {

enum FuncResult {
    errorNoError = 0,
    errorInvalidHandle = 1,
    errorNoSupport = 2,
    errorThread = 3,
    errorParam = 4,
    errorFileOpen = 5,
    errorFileRead = 6,
    errorFormat = 7,
    errorBufferOverFlow = 8,
    errorSysOutOfMem = 9,
    errorNoOutPut = 10,
};

// "frametype"
enum FrameType {
    frameTypeUnknown = 'U',
    frameTypeVideo = 'V',
    frameTypeAudio = 'A',
    frameTypeExt = 'X',
};

// "framesubtype"
enum FrameSubtype {
    frameSubtypeUnknown = 0,
    frameSubtypeIFrame = 1,
    frameSubtypePFrame = 2,
    frameSubtypeBFrame = 3,
    frameSubtypeSFrame = 4,
    frameSubtypeWatermarkText = 5,
    frameSubtypeWatermarkJpeg = 6,
    frameSubtypeWatermarkBmp = 7,
    frameSubtypeIntlData = 8,
    frameSubtypeJpegFrame = 9,
    frameSubtypeItsData = 10,
    frameSubtypeGpsData = 11,
    frameSubtypeIntlexData = 12,
    frameSubtypeMotionFullData = 13,
    frameSubtypeMotionCardData = 14,
    frameSubtypeLightData = 15,
    frameSubtypeRawData = 16,
    frameSubtypeIndexI = 17,
    frameSubtypeMotionData = 18,
    frameSubtypeLabelData = 19,
    frameSubtypeScreenCaptionData = 20,
    frameSubtypeEventData = 21,
    frameSubtypeFileHeadData = 22,
    frameSubtypeSdpData = 23,
    frameSubtypeVideoSynopsisData = 24,
    frameSubtypeMax = 25,
};

// "deinterlace"
enum Deinterlace {
    deinterlacePair = 0,
    deinterlaceDouble = 1,
    deinterlaceNone = 2,
};

// "encodetype"
enum EncodeType {
    encodeTypeUnknown = 0,
    encodeTypeMpeg4 = 1,
    encodeTypeH264 = 2,
    encodeTypeJpeg = 3,
    encodeTypeSvac = 4,
    encodeTypeHevc = 5,
    encodeTypeMpeg2 = 6,
    encodeTypeH263 = 7,
    encodeTypeMsmpe4v1 = 8,
    encodeTypeMsmpe4v2 = 9,
    encodeTypeMsmpe4v3 = 10,
    encodeTypeWmv1 = 11,
    encodeTypeWmv2 = 12,
    encodeTypeHikH264 = 13,
    encodeTypeVideoMax = 20,
    encodeTypePcm = 21,
    encodeTypeG729 = 22,
    encodeTypeIma = 23,
    encodeTypeMulaw = 24,
    encodeTypeG721 = 25,
    encodeTypeVmis = 26,
    encodeTypeAdpcm = 27,
    encodeTypeG711a = 28,
    encodeTypeAmr = 29,
    encodeTypePcm16 = 30,
    encodeTypeG711u = 31,
    encodeTypeG723 = 32,
    encodeTypeAac = 33,
    encodeTypeG726_40 = 34,
    encodeTypeG726_32 = 35,
    encodeTypeG726_24 = 36,
    encodeTypeG726_16 = 37,
    encodeTypeMp2 = 38,
    encodeTypeOgg = 39,
    encodeTypeMp3 = 40,
    encodeTypeG722_1 = 41,
    encodeTypeAudioMax = 42,
};

// "streamtype"
enum StreamType {
    streamTypeUnknown = 0,
    streamTypeNvpt = 1,
    streamTypeNew = 2,
    streamTypeHb = 3,
    streamTypeRaw = 4,
    streamTypeCgi = 5,
    streamTypeNvstd = 6,
    streamTypePs = 7,
    streamTypeTs = 8,
    streamTypeRtp = 9,
    streamTypeWav = 10,
    streamTypeAvi = 11,
    streamTypeAsf = 12,
    streamType3gp = 13,
    streamTypeMov = 14,
    streamTypeMp4 = 15,
    streamTypeFlv = 16,
    streamTypeSvc = 17,
    streamTypeMkv = 18,
    streamTypeWmv = 19,
    streamTypeAudio = 20,
    streamTypeRawMpeg4 = 21,
    streamTypeRawH264 = 22,
    streamTypeRawH265 = 23,
    streamTypeRawMpeg2 = 24,
    streamTypeRawSvac = 25,
    streamTypeVob = 26,
    streamType3rdCompany = 128,  // from here on: formats of other makers
    streamTypeHengyi = 129,
    streamTypeHuanghe = 130,
    streamTypeLangchi = 131,
    streamTypeTdwy = 132,
    streamTypeDali = 133,
    streamTypeLvff = 134,
    streamTypeH3c = 135,
    streamTypeFengda = 136,
    streamTypeMdvrx = 137,
    streamTypePu8000 = 138,
    streamTypeDvr = 139,
    streamTypeIfv = 140,
    streamType264Dv = 141,
    streamTypeZwsj = 142,
    streamTypeSanli = 143,
    streamTypeHikprivate = 144,
    streamTypeHikps = 145,
    streamTypeStar = 146,
};

// "valid": what is wrong with a frame
enum ValidFlags {
    validFlagsNoerror = 0,
    validFlagsTimeStand = 1,
    validFlagsLength = 2,
    validFlagsHeadVerify = 3,
    validFlagsDataVerify = 4,
    validFlagsLostHeader = 5,
    validFlagsLostTailer = 6,
    validFlagsLostFrame = 7,
    validFlagsWaterMark = 8,
    validFlagsContext = 9,
    validFlagsUnknown = 10,
};

enum DigtalSignatureDigestAlgorithmType {
    digestAlgorithmUnknown = 0,
    digestAlgorithmSHA1 = 1,
};

enum DigtalSignatureEncryptAlogrithmType {
    encryptAlogrithmUnknown = 0,
    encryptAlogrithmRSA = 1,
};

}  // namespace Norvale::Component
