#pragma once

#include <ostream>

#include "media/common/NavFormat.h"
#include "tests/media/avsplit/vendors/HikRecordings.h"

// A small stream of every recorder, with each kind of head that its format has.

inline std::string dali(int type, const std::string& payload, int lengthError = 0) {
    return bytes("55AAAA55") + be(0, 4) + be(25, 4) + '\0' + static_cast<char>(type) +
           bytes("0000") + be(1000, 4) + be(payload.size() + static_cast<size_t>(lengthError), 4) +
           payload;
}

inline std::string dvr(const std::string& id, const std::string& payload) {
    return bytes(id) + le(payload.size(), 4) + gap(8) + payload;
}

inline std::string h3c(int encodeType, bool isLast, const std::string& payload) {
    return bytes("57130000") + gap(8) + (isLast ? '\x81' : '\x01') + gap(4) +
           static_cast<char>(encodeType) + le(payload.size(), 2) + gap(4) + payload;
}

inline std::string hengYiFile() {
    return bytes("000001C6") + le(1000, 4) + gap(2) + le(12, 2) + le(11025, 2) + '.' + le(352, 2) +
           le(288, 2);
}
inline std::string hengYi(int type, const std::string& payload, int lengthError = 0) {
    return bytes("000001C7") + static_cast<char>(type) + le(99, 4) + gap(5) +
           le(payload.size() + 4 + static_cast<size_t>(lengthError), 4) + le(1000, 4) + payload;
}

inline std::string huangHe(const std::string& id, int number, const std::string& payload) {
    return bytes(id) + le(payload.size() + 32, 4) + le(static_cast<unsigned>(number), 4) +
           gap(4 + 6) + le(640, 2) + le(480, 2) + gap(2) + le(30, 2) + gap(6) + le(777, 4) +
           gap(4) + payload;
}

inline std::string langChi(int number, const std::string& videoHead, const std::string& payload) {
    return bytes("000001B3") + le(0x5'0000'0007, 8) + gap(4) +
           le(static_cast<unsigned>(number), 2) + gap(2) + le(payload.size(), 4) + gap(4) +
           videoHead + payload;
}
inline std::string langChiVideoHead(const std::string& codec) {
    return "LAUNCHDIGITAL" + gap(7) + codec + gap(4) + le(720, 2) + le(480, 2) + gap(28);
}

inline std::string lvff(const std::string& payload) {
    return "00dc" + le(payload.size() + 8, 4) + le(5, 4) + gap(2) + le(15, 2) + payload;
}

inline std::string mdvrxKey(const std::string& codec, const std::string& payload) {
    return "00dc" + codec + gap(160) + payload;
}
inline std::string mdvrxOther(const std::string& payload) {
    return "01dc" + gap(60) + payload;
}

inline std::string pu8000(int type, const std::string& payload, int secondId = 1) {
    return le(1, 4) + le(static_cast<unsigned>(secondId), 4) + le(40, 4) + gap(4) +
           le(payload.size(), 4) + '.' + static_cast<char>(type) + gap(2) + payload;
}

inline std::string sanli(int type, const std::string& payload) {
    return bytes("000D5354") + le(payload.size(), 4) + le(9, 4) + gap(3) + static_cast<char>(type) +
           le(60, 4) + gap(12) + payload;
}

inline std::string tdwy(int number, const std::string& payload) {
    return bytes("00000002") + gap(8) + le(static_cast<unsigned>(number), 4) + le(70, 4) +
           le(payload.size(), 4) + gap(8) + payload;
}

inline std::string zwsj(const std::string& payload) {
    return "JVS." + gap(4) + payload;
}

struct StarFrame {
    int type;
    std::string codec, bytes;
};

// A segment whose frames are 50 ms apart.
inline std::string segment(const std::vector<StarFrame>& frames) {
    std::string index, payload;
    unsigned time = 0;
    for (const StarFrame& frame : frames) {
        index += le(frame.bytes.size(), 4) + le(time, 4) + frame.codec + gap(2) + le(640, 2) +
                 le(480, 2) + le(static_cast<unsigned>(frame.type), 2);
        payload += frame.bytes;
        time += 50;
    }
    return "FGGF" + le(20 + index.size() + payload.size(), 4) + le(1000, 4) + gap(4) +
           le(frames.size(), 2) + gap(2) + index + payload;
}

inline std::string nvav(uint8_t type, const std::string& records, const std::string& payload) {
    using namespace Norvale::Media;
    Nav::FrameHead head{};
    head.tag = Nav::kHeadTag;
    head.type = type;
    head.sequence = 5;
    head.frameLength = static_cast<uint32_t>(32 + records.size() + payload.size());
    head.extensionLength = static_cast<uint8_t>(records.size());
    head.check = Nav::headCheck(head);
    return std::string(reinterpret_cast<const char*>(&head), sizeof head) + records + payload +
           "nvav" + le(head.frameLength, 4);
}

// One frame of each kind, and what becomes of it.
inline const std::vector<StarFrame> kStarFrames = {
    {3, "H264", kKey},
    {2, "x264", kOther},
    {3, "svm4", "mpeg4"},
    {1, "    ", kSound},
    {11, "HKH4", hikPack() + hikPsMap() + hikPes(0xE0, 7000, kKey)},
    {10, "HKH4",
     hikPack() + hikPes(0xE0, 7040, kOther.substr(0, 5)) + hikPes(0xE0, 7040, kOther.substr(5))},
    {11, "hkh4", hikGroup(false, 576 << 16 | 704, {hikBlock(0x1003, "picture")})},
    {11, "NVH4", nvav(0xFD, bytes("80 00 28 1E  81 32 02 0F"), kKey)},
    {10, "NVH4", nvav(0xFC, "", kOther)},
};
inline const std::string kStarFramesTold =
    "I4 640x480@17 #1 t1000 key\n"
    "P4 640x480@17 #2 t1050 other\n"
    "I1 640x480@17 #3 t1100 5 of 5\n"
    "sound0 0/0/0 #0 t0 sound\n"
    "I4 1920x1080@25 #1 t7000 key\n"
    "P4 1920x1080@25 #2 t7040 other\n"
    "I129 704x576@20 #1 t1300 27 of 75\n"
    "I2 320x240@15 #7 t1350 key\n"
    "P2 320x240@15 #8 t1400 other\n";

struct Recording {
    const char* name;
    int type;
    std::string stream;
    std::string frames;  // as tellAll tells them

    friend std::ostream& operator<<(std::ostream& out, const Recording& recording) {
        return out << recording.name;
    }
};

inline const Recording kRecordings[] = {
    {"Dali", SP_STREAM_TYPE_DALI, gap(9) + dali(1, kKey) + dali(0, "text") + dali(1, kOther),
     "I2 176x288@25 #1 t1000 key\n"
     "unit #0 t0 4 of 28 error 2\n"
     "P2 176x288@25 #2 t1000 other\n"},
    {"Dvr", SP_STREAM_TYPE_DVR, dvr("10000902", kMpeg4Key) + dvr("90000902", kMpeg4Other),
     "I1 704x576@25 #1 t0 key\n"
     "P1 704x576@25 #2 t0 other\n"},
    {"H3c", SP_STREAM_TYPE_H3C,
     h3c(6, false, kKey.substr(0, 9)) + h3c(6, false, kKey.substr(9, 9)) +
         h3c(6, false, kKey.substr(18, 1)) + h3c(6, true, kKey.substr(19)) + h3c(0, false, kSound) +
         h3c(3, true, "text") + h3c(0, true, kSound),
     "I2 176x288@25 #1 t0 key\n"
     "sound0 8000/16/1 #1 t0 sound\n"
     "sound0 8000/16/1 #2 t0 sound\n"},
    {"HengYi", SP_STREAM_TYPE_HENGYI,
     gap(3) + hengYiFile() + hengYi(1, kKey) + hengYi(8, kSound) + hengYi(7, "text") +
         hengYi(2, kOther),
     "I2 176x288@12 #1 t1000 key\n"
     "sound0 11025/16/1 #1 t1000 sound\n"
     "unit #0 t0 0 of 26 error 2\n"
     "P2 176x288@12 #2 t1000 other\n"},
    {"HengYiWithoutFileHead", SP_STREAM_TYPE_HENGYI, hengYi(8, kSound) + hengYi(1, kKey),
     "sound0 0/16/1 #1 t1000 sound\n"
     "I2 176x288@25 #1 t1000 key\n"},
    {"HuangHe", SP_STREAM_TYPE_HUANGHE,
     huangHe("0000010E", 70, kKey) + huangHe("0000010B", 71, kOther),
     "I2 176x288@25 #70 t777 key\n"
     "P2 176x288@25 #71 t777 other\n"},
    {"LangChi", SP_STREAM_TYPE_LANGCHI,
     langChi(5, langChiVideoHead("H264"), kKey) + langChi(6, "", kOther),
     "I2 720x480@25 #5 t7 key\n"
     "P2 720x480@25 #6 t7 other\n"},
    {"LangChiMpeg4", SP_STREAM_TYPE_LANGCHI, langChi(5, langChiVideoHead("MPG4"), kMpeg4Key),
     "I1 720x480@25 #5 t7 key\n"},
    {"Mdvrx", SP_STREAM_TYPE_MDVRX,
     mdvrxKey("H264", kKey) + mdvrxOther(kOther) + "03wb" + kSound + mdvrxOther(kOther),
     "I2 176x288@25 #1 t0 key\n"
     "P2 176x288@25 #2 t0 other\n"
     "P2 176x288@25 #3 t0 other\n"},
    {"Pu8000", SP_STREAM_TYPE_PU8000,
     pu8000(5, kKey) + pu8000(0, kSound) + pu8000(0, le(1, 4) + le(1, 4)) +
         pu8000(5, "damaged", 2) + pu8000(23, kOther) + pu8000(77, "text"),
     "I2 176x288@25 #1 t40 key\n"
     "sound0 0/0/0 #0 t40 sound\n"
     "sound0 0/0/0 #0 t40 8 of 32\n"
     "unit #0 t0 0 of 8 error 2\n"
     "P2 176x288@25 #2 t40 other\n"
     "unit #0 t40 4 of 28\n"},
    {"Sanli", SP_STREAM_TYPE_SANLI, sanli(1, kKey) + sanli(0, "text") + sanli(1, kOther),
     "I2 176x288@25 #1 t60 key\n"
     "unit #0 t0 4 of 36 error 2\n"
     "P2 176x288@25 #2 t60 other\n"},
    {"Tdwy", SP_STREAM_TYPE_TDWY,
     tdwy(8, kKey) + bytes("0001A000") + kSound + bytes("00011600") + gap(44) + tdwy(9, kOther),
     "I2 176x288@25 #8 t70 key\n"
     "sound0 0/0/0 #0 t0 sound\n"
     "unit #0 t0 44 of 48\n"
     "P2 176x288@25 #9 t70 other\n"},
    {"Zwsj", SP_STREAM_TYPE_ZWSJ, zwsj(kKey) + zwsj(gap(5) + "SKIP") + zwsj(kOther),
     "I2 176x288@25 #1 t0 key\n"
     "unit #0 t0 0 of 17 error 2\n"
     "P2 176x288@25 #2 t0 other\n"},
    {"Ifv", SP_STREAM_TYPE_IFV, kKey + kOther,
     "I4 176x288@25 #1 t0 key\n"
     "P4 176x288@25 #2 t0 other\n"},
    {"Lvff", SP_STREAM_TYPE_LVFF, lvff(kKey) + lvff(kOther),
     "I2 176x288@15 #1 t5 key\n"
     "P2 176x288@15 #2 t5 other\n"},
    {"HikPrivate", SP_STREAM_TYPE_HIK_PRIVATE,
     hikFileHead("4HKH") +
         hikGroup(false, 0x1003, {hikBlock(0x1003, kKey), hikBlock(0x2001, "own")}) +
         hikGroup(true, 0, {hikBlock(0x1001, kSound)}),
     "I129 704x576@20 #1 t0 key\n"
     "sound14 16000/8/2 #1 t0 sound\n"},
    {"HikPs", SP_STREAM_TYPE_HIK_PS,
     hikPack() + hikPsMap() + hikPes(0xE0, 1000, kKey) + hikPes(0xC0, 1020, kSound) + hikPack() +
         hikPes(0xE0, 1040, kOther),
     "I4 1920x1080@25 #1 t1000 key\n"
     "sound14 8000/8/1 #1 t1020 sound\n"
     "P4 1920x1080@25 #2 t1040 other\n"},
    {"Star", SP_STREAM_TYPE_STAR, gap(7) + segment(kStarFrames), kStarFramesTold},
};
