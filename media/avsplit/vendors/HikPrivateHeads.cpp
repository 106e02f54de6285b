#include "media/avsplit/vendors/HikPrivateHeads.h"

#include "media/avsplit/framework/AnalyzerInterfaces.h"

namespace Norvale::Avsplit {
namespace {

constexpr uint32_t kFirstFormat = 0x1001, kLastFormat = 0x1008;
constexpr uint32_t kSizeInFileHead = 0x20020302;  // the file head's version that overrides groups

struct Size {
    uint16_t width, height;
};
// By picture format, for the video formats 0x1001 and 0x1002. Width 0: no such combination.
constexpr Size kPictureSizes[][2] = {
    {{352, 288}, {352, 240}}, {{176, 144}, {176, 128}}, {{704, 576}, {704, 480}},
    {{704, 288}, {704, 240}}, {{96, 80}, {96, 64}},     {{0, 0}, {320, 240}},
    {{0, 0}, {160, 128}},     {{528, 384}, {528, 320}},
};

bool pictureSize(const HIK_GROUP_HEADER& group, unsigned& width, unsigned& height,
                 const HIK_FILE_HEADER* file) {
    uint32_t size = group.image_size;
    if (file && file->version == kSizeInFileHead) size = file->image_size;
    if (size < kFirstFormat || size > kLastFormat) {
        width = size & 0xFFFF;
        height = size >> 16;
        return true;
    }
    if (!file) return true;
    unsigned column = file->video_format - 0x1001U;
    if (column > 1) return false;
    Size found = kPictureSizes[size - kFirstFormat][column];
    if (found.width == 0) return false;
    width = found.width;
    height = found.height;
    return true;
}

}  // namespace

bool isHikGroupHeader(const HIK_GROUP_HEADER& group, unsigned& width, unsigned& height,
                      const HIK_FILE_HEADER* file) {
    if (group.start_code != 1) return false;
    bool audio = group.is_audio == 0x1001;
    if (!audio && group.is_audio != 0x1000) return false;
    if (group.block_number - 0x1000 > (audio ? 6U : 3U)) return false;
    uint32_t mode = group.picture_mode;
    if (!(mode >= 0x1001 && mode <= 0x1007) && !(mode >= 0x2001 && mode <= 0x3001)) return false;
    return audio || pictureSize(group, width, height, file);
}

bool isHikBlockHeader(const HIK_BLOCK_HEADER& block, unsigned width, unsigned height) {
    switch (block.block_type) {
        case 0x1001:
        case 0x1002:  // audio
            return block.block_size <= 1024;
        case 0x1003:
        case 0x1004:
        case 0x1005:  // I, P and B pictures: no larger than the raw picture
            return block.block_size <= uint64_t{width} * height * 3 / 2 &&
                   block.block_size <= kLongestFrame;
        case 0x2001:
        case 0x2002:
        case 0x3001:
        case 0x3002:
        case 0x3003:
            return block.block_size <= 5120;
        default:
            return false;
    }
}

}  // namespace Norvale::Avsplit
