// SP_ParseIVS: the tracks of objects that an analytics engine followed in the picture.
#include <algorithm>
#include <new>
#include <span>
#include <vector>

#include "media/avsplit/include/avsplit.h"
#include "media/common/Bytes.h"

namespace {

using Norvale::Media::readLe16;
using Norvale::Media::readLe32;
using Bytes = std::span<const uint8_t>;

constexpr size_t kHeaderSize = 4;
constexpr size_t kObjectSize = 12;
constexpr size_t kPointSize = 8;
constexpr size_t kExtensionSize = 28;
constexpr int kPoints = 10;
constexpr int kMostObjects = 200;

// One object as it stands in the data.
struct Track {
    uint32_t id;
    uint8_t state;
    uint8_t pointCount;  // may exceed the points held
    uint8_t type;
    uint8_t subType;
    SP_IVS_POINT points[kPoints];
};

int heldPoints(const Track& track) {
    return std::min<int>(track.pointCount, kPoints);
}

// Takes the next object off the front; false when the data ends inside it.
bool readTrack(Bytes& data, Track& track) {
    if (data.size() < kObjectSize) return false;
    track = {readLe32(&data[0]), data[4], data[5], data[6], data[11], {}};
    size_t head = kObjectSize + size_t{data[7]} * 4;
    size_t size = head + static_cast<size_t>(heldPoints(track)) * kPointSize;
    if (data.size() < size) return false;
    for (int i = 0; i < heldPoints(track); ++i) {
        const uint8_t* point = &data[head + static_cast<size_t>(i) * kPointSize];
        track.points[i] = {readLe16(point), readLe16(point + 2), readLe16(point + 4),
                           readLe16(point + 6)};
    }
    data = data.subspan(size);
    return true;
}

template <class Object>
int deliver(std::vector<Object>& objects, SP_IVS_PARSE_TYPE type, IVSCallBack callback,
            void* userData) {
    callback(type, objects.empty() ? nullptr : objects.data(),
             static_cast<int>(objects.size() * sizeof(Object)), userData);
    return SP_SUCCESS;
}

int parsePlain(Bytes data, IVSCallBack callback, void* userData) {
    if (data.size() < kHeaderSize) return SP_ERROR_IVS_DATA_WRONG;
    if (readLe16(&data[0]) != 1) return SP_ERROR_WRONG_VERSION;
    std::vector<SP_IVS_OBJ> objects(data[2]);
    data = data.subspan(kHeaderSize);
    for (SP_IVS_OBJ& object : objects) {
        Track track;
        if (!readTrack(data, track)) return SP_ERROR_IVS_DATA_WRONG;
        object.obj_id = track.id;
        object.enable = track.state != 3;
        object.trackpt_num = track.pointCount;
        std::copy_n(track.points, kPoints, object.track_point);
    }
    return deliver(objects, IVS_TRACK, callback, userData);
}

// Speed and colour, which version 2 sends behind the objects.
void addExtensions(Bytes data, std::vector<SP_IVS_OBJ_EX>& objects) {
    while (data.size() >= 3) {
        size_t size = readLe16(&data[0]);
        if (size < kExtensionSize || size > data.size()) return;
        auto id = static_cast<int32_t>(readLe32(&data[2]));
        for (SP_IVS_OBJ_EX& object : objects) {
            if (object.obj_id != id) continue;
            object.ex_info_size = static_cast<uint16_t>(size);
            object.speed = readLe16(&data[6]);
            object.speed_X = readLe16(&data[8]);
            object.speed_Y = readLe16(&data[10]);
            object.speed_unit = static_cast<int8_t>(data[12]);
            object.color_space = static_cast<int8_t>(data[13]);
            object.main_color_num = readLe16(&data[14]);
            object.main_region_rect_x = readLe16(&data[16]);
            object.main_region_rect_y = readLe16(&data[18]);
            object.main_region_rect_width = readLe16(&data[20]);
            object.main_region_rect_height = readLe16(&data[22]);
            object.main_region_color = readLe32(&data[24]);
        }
        data = data.subspan(size);
    }
}

int parseExtended(Bytes data, IVSCallBack callback, void* userData) {
    if (data.size() <= kHeaderSize) return SP_ERROR_IVS_DATA_WRONG;
    uint16_t version = readLe16(&data[0]);
    if (version != 1 && version != 2) return SP_ERROR_WRONG_VERSION;
    if (data[2] > kMostObjects) return SP_ERROR_BAD_OBJ_COUNT;
    std::vector<SP_IVS_OBJ_EX> objects(data[2]);
    auto color = static_cast<int8_t>(data[3]);
    data = data.subspan(kHeaderSize);
    int part = 0;
    for (SP_IVS_OBJ_EX& object : objects) {
        Track track;
        if (!readTrack(data, track)) return SP_ERROR_IVS_DATA_WRONG;
        object.frame_part_id = part++;
        object.obj_id = static_cast<int32_t>(track.id);
        object.operator_type = track.state;
        object.enable = track.state <= 2;
        object.color = color;
        object.object_type = static_cast<int8_t>(track.type);
        object.object_sub_type = static_cast<int8_t>(track.subType);
        object.trackpt_num = heldPoints(track);
        object.speed = 0xFFFF;
        std::copy_n(track.points, kPoints, object.track_point);
    }
    if (version == 2) addExtensions(data, objects);
    return deliver(objects, IVS_TRACK_EX, callback, userData);
}

}  // namespace

int SP_ParseIVS(unsigned char* buffer, int length, int parseType, IVSCallBack callback,
                void* userData) try {
    if (!buffer || length <= 0 || !callback) return SP_ERROR_PARAMETER;
    Bytes data(buffer, static_cast<size_t>(length));
    if (parseType == IVS_TRACK) return parsePlain(data, callback, userData);
    if (parseType == IVS_TRACK_EX) return parseExtended(data, callback, userData);
    return SP_ERROR_PARSE_TYPE_NO_SUPPORT;
} catch (const std::bad_alloc&) {
    return SP_ERROR_BUFFER_OVERFLOW;
}
