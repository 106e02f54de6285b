#include "media/avpack/tools/AttrFrame.h"

#include <ctime>

#include "media/avpack/tools/EnumMap.h"

namespace Norvale::Avpack {
namespace {

using Component::AttrMap;
using Component::blockString;

// Leaves the field as it is when there is no such attribute.
template <class Key, class Field>
bool read(const AttrMap& attributes, const Key& key, Field& field) {
    auto found = attributes.find(key);
    if (found == attributes.end()) return false;
    field = static_cast<Field>(found->second);
    return true;
}

int64_t valueOf(const AttrMap& attributes, const char* key) {
    int64_t value = 0;
    read(attributes, key, value);
    return value;
}

// Seconds since 1970 of the local date; 0 without one: some sources tell the time of day alone.
uint32_t dateOf(const AttrMap& attributes) {
    const int64_t year = valueOf(attributes, "year"), month = valueOf(attributes, "month"),
                  day = valueOf(attributes, "day"), hour = valueOf(attributes, "hour"),
                  minute = valueOf(attributes, "minute"), second = valueOf(attributes, "second");
    if ((month & 15) == 0) return 0;
    // The fields are as wide as those of the frame container's date.
    std::tm date{};
    date.tm_year = static_cast<int>((year >= 2000 ? year - 2000 : year) & 63) + 100;
    date.tm_mon = static_cast<int>(month & 15) - 1;
    date.tm_mday = static_cast<int>(day & 31);
    date.tm_hour = static_cast<int>(hour & 31);
    date.tm_min = static_cast<int>(minute & 63);
    date.tm_sec = static_cast<int>(second & 63);
    date.tm_isdst = -1;
    return static_cast<uint32_t>(mktime(&date));
}

}  // namespace

AttrFrame::AttrFrame(const void* data, unsigned length, const AttrMap& attributes, Extra extra) {
    SGFrameInfo& f = m_frame;
    f.struct_size = sizeof f;
    f.frame_pointer = static_cast<uint8_t*>(const_cast<void*>(data));
    f.frame_size = length;
    const int64_t subType = valueOf(attributes, "framesubtype");
    f.frame_type = ConvertFrameType(valueOf(attributes, "frametype"));
    f.frame_sub_type = f.frame_type == SG_FRAME_TYPE_EXT ? ConvertDataSubType(subType)
                                                         : ConvertFrameSubType(subType);
    f.frame_encode = ConvertEncodeType(valueOf(attributes, "encodetype"));
    read(attributes, "timestamp", f.frame_time);
    f.frame_data = dateOf(attributes);
    if (f.frame_type == SG_FRAME_TYPE_VIDEO) {
        read(attributes, "width", f.width);
        read(attributes, "height", f.heigth);
        read(attributes, "rate", f.frame_rate);
        read(attributes, "deinterlace", f.deinter_lace);
    } else if (f.frame_type == SG_FRAME_TYPE_AUDIO) {
        read(attributes, "samplespersec", f.sample_rate);
        read(attributes, "bitspersample", f.bit_per_sample);
        read(attributes, "channels", f.channels);
        if (extra == kBitRate) read(attributes, "bitrate", f.bit_rate);
    }
    readBlocks(attributes);
    read(attributes, "rotationangle", f.rotation_angle);
    if (extra == kForeignStream) {
        read(attributes, "tpcompanytype", f.company_type);
        read(attributes, "tpstreamheaderlen", f._3rdstream_header_length);
    }
}

void AttrFrame::readBlocks(const AttrMap& attributes) {
    const int64_t n = valueOf(attributes, "n_slice"), m = valueOf(attributes, "m_slice");
    const auto most = static_cast<int64_t>(m_blocks.size());
    if (n < 1 || m < 1 || n > most || m > most || n * m > most) return;
    m_frame.split_info = {1, static_cast<int32_t>(n), static_cast<int32_t>(m), m_blocks.data()};
    for (int64_t number = 1; number <= n * m; ++number) {
        SGBlockInfo& block = m_blocks[static_cast<size_t>(number - 1)];
        read(attributes, blockString("blockpos_left_", number), block.left);
        read(attributes, blockString("blockpos_top_", number), block.top);
        read(attributes, blockString("blockpos_right_", number), block.right);
        read(attributes, blockString("blockpos_bottom_", number), block.bottom);
        read(attributes, blockString("blockdata_offset_", number), block.offset);
    }
}

}  // namespace Norvale::Avpack
