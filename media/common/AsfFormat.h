#pragma once

#include <cstdint>

#include "media/common/AviFormat.h"

// The records of ASF files as they stand there: little-endian, without gaps.
//
// A file is a header, a data object with packets of one size, and indexes. Everything but the
// packets is an object: a GUID, the object's whole size and its fields.
namespace Norvale::Media {

#pragma pack(push, 1)

// As in source text; a file holds the first three fields little-endian.
struct Guid {
    uint32_t Data1;
    uint16_t Data2;
    uint16_t Data3;
    uint8_t Data4[8];
    bool operator==(const Guid&) const = default;
};

inline constexpr Guid ASF_Header_Object = {
    0x75B22630, 0x668E, 0x11CF, {0xA6, 0xD9, 0x00, 0xAA, 0x00, 0x62, 0xCE, 0x6C}};
inline constexpr Guid ASF_Data_Object = {
    0x75B22636, 0x668E, 0x11CF, {0xA6, 0xD9, 0x00, 0xAA, 0x00, 0x62, 0xCE, 0x6C}};
inline constexpr Guid ASF_Simple_Index_Object = {
    0x33000890, 0xE5B1, 0x11CF, {0x89, 0xF4, 0x00, 0xA0, 0xC9, 0x03, 0x49, 0xCB}};
inline constexpr Guid ASF_File_Properties_Object = {
    0x8CABDCA1, 0xA947, 0x11CF, {0x8E, 0xE4, 0x00, 0xC0, 0x0C, 0x20, 0x53, 0x65}};
inline constexpr Guid ASF_Stream_Properties_Object = {
    0xB7DC0791, 0xA9B7, 0x11CF, {0x8E, 0xE6, 0x00, 0xC0, 0x0C, 0x20, 0x53, 0x65}};
inline constexpr Guid ASF_Header_Extension_Object = {
    0x5FBF03B5, 0xA92E, 0x11CF, {0x8E, 0xE3, 0x00, 0xC0, 0x0C, 0x20, 0x53, 0x65}};
inline constexpr Guid ASF_Language_List_Object = {
    0x7C4346A9, 0xEFE0, 0x4BFC, {0xB2, 0x29, 0x39, 0x3E, 0xDE, 0x41, 0x5C, 0x85}};
inline constexpr Guid ASF_Extended_Stream_Properties_Object = {
    0x14E6A5CB, 0xC672, 0x4332, {0x83, 0x99, 0xA9, 0x69, 0x52, 0x06, 0x5B, 0x5A}};
inline constexpr Guid ASF_Padding_Object = {
    0x1806D474, 0xCADF, 0x4509, {0xA4, 0xBA, 0x9A, 0xAB, 0xCB, 0x96, 0xAA, 0xE8}};
inline constexpr Guid ASF_Reserved_1 = {
    0xABD3D211, 0xA9BA, 0x11CF, {0x8E, 0xE6, 0x00, 0xC0, 0x0C, 0x20, 0x53, 0x65}};
inline constexpr Guid ASF_Video_Media = {
    0xBC19EFC0, 0x5B4D, 0x11CF, {0xA8, 0xFD, 0x00, 0x80, 0x5F, 0x5C, 0x44, 0x2B}};
inline constexpr Guid ASF_Audio_Media = {
    0xF8699E40, 0x5B4D, 0x11CF, {0xA8, 0xFD, 0x00, 0x80, 0x5F, 0x5C, 0x44, 0x2B}};
inline constexpr Guid ASF_No_Error_Correction = {
    0x20FB5700, 0x5B55, 0x11CF, {0xA8, 0xFD, 0x00, 0x80, 0x5F, 0x5C, 0x44, 0x2B}};
inline constexpr Guid ASF_Audio_Spread = {
    0xBFC3CD50, 0x618F, 0x11CF, {0x8B, 0xB2, 0x00, 0xAA, 0x00, 0xB4, 0xE2, 0x20}};

struct Asf_Object {
    Guid id;
    uint64_t size;
};

struct Asf_Header_Object {
    Asf_Object object;
    uint32_t count = 0;  // of the objects inside
    uint8_t reserved[2] = {1, 2};
};

struct Asf_File_Properties {
    Asf_Object object{ASF_File_Properties_Object, sizeof(Asf_File_Properties)};
    Guid fileId{};
    uint64_t fileSize = 0;
    uint64_t creationDate = 0;  // times are in units of 100 ns; this one counts from 1601
    uint64_t dataPackets = 0;
    uint64_t playDuration = 0;
    uint64_t sendDuration = 0;
    uint64_t preroll = 0;
    uint32_t flags = 0;
    uint32_t minPacketSize = 0;
    uint32_t maxPacketSize = 0;
    uint32_t maxBitrate = 0;
};

struct Asf_Header_Extension {
    Asf_Object object;
    Guid reserved1 = ASF_Reserved_1;
    uint16_t reserved2 = 6;
    uint32_t dataSize = 0;  // of the objects inside
};

struct Asf_Extern_Stream_Properties {
    Asf_Object object{ASF_Extended_Stream_Properties_Object, sizeof(Asf_Extern_Stream_Properties)};
    uint64_t startTime = 0;
    uint64_t endTime = 0;
    uint32_t rates[7] = {};  // bit rate and buffer twice over, largest frame: 0 is unknown
    uint32_t flags = 0;
    uint16_t stream = 0;
    uint16_t language = 0;
    uint64_t frameTime = 0;
    uint16_t names = 0;
    uint16_t payloadExtensions = 0;
};

// Behind it stand the data of the media type and of the error correction.
struct Asf_Stream_Properties {
    Asf_Object object{ASF_Stream_Properties_Object, 0};
    Guid type{};
    Guid errorCorrection{};
    uint64_t timeOffset = 0;
    uint32_t typeDataSize = 0;
    uint32_t errorCorrectionSize = 0;
    uint16_t flags = 0;  // low 7 bits: the stream's number
    uint32_t reserved = 0;
};

struct Asf_Video_Media {
    uint32_t width = 0;
    uint32_t height = 0;
    uint8_t reserved = 2;
    uint16_t formatSize = 0;
    Avi_BitmapInfo format;  // its size includes the codec data behind it
};

struct Asf_Data_Object {
    Asf_Object object{ASF_Data_Object, sizeof(Asf_Data_Object)};
    Guid fileId{};
    uint64_t dataPackets = 0;
    uint16_t reserved = 0x0101;
};

struct Asf_Simple_Index {
    Asf_Object object{ASF_Simple_Index_Object, sizeof(Asf_Simple_Index)};
    Guid fileId{};
    uint64_t interval = 0;
    uint32_t maxPacketCount = 0;
    uint32_t count = 0;
};

struct Index_Entry {
    uint32_t packet;  // the first one of the key frame to start with
    uint16_t count;   // its packets
};

#pragma pack(pop)

static_assert(sizeof(Asf_Header_Object) == 30 && sizeof(Asf_File_Properties) == 104);
static_assert(sizeof(Asf_Header_Extension) == 46 && sizeof(Asf_Extern_Stream_Properties) == 88);
static_assert(sizeof(Asf_Stream_Properties) == 78 && sizeof(Asf_Video_Media) == 51);
static_assert(sizeof(Asf_Data_Object) == 50 && sizeof(Asf_Simple_Index) == 56);

}  // namespace Norvale::Media
