#include <gtest/gtest.h>

#include <cstring>

#include "media/avsplit/include/avsplit.h"
#include "tests/support/Bytes.h"

namespace {

struct Answer {
    int result = 0;
    int calls = 0;
    std::string objects;

    template <class Object>
    Object object(size_t i) const {
        Object one;
        std::memcpy(&one, objects.data() + i * sizeof one, sizeof one);
        return one;
    }
};

Answer parse(std::string data, int type) {
    Answer answer;
    auto callback = [](SP_IVS_PARSE_TYPE, void* objects, int length, void* user) {
        auto* answer = static_cast<Answer*>(user);
        ++answer->calls;
        answer->objects.assign(static_cast<char*>(objects), static_cast<size_t>(length));
        return 0;
    };
    std::unique_ptr<unsigned char[]> copy(new unsigned char[data.size()]);
    std::memcpy(copy.get(), data.data(), data.size());
    answer.result = SP_ParseIVS(copy.get(), static_cast<int>(data.size()), type, callback, &answer);
    return answer;
}

// Number, state, how many points it claims, two words to skip, and ten points.
std::string object(const char* id, const char* state, const char* points) {
    std::string text = bytes(std::string(id) + "000000" + state + points + "07 02 000000 09");
    text += std::string(8, 'w');
    for (char i = 0; i < 10; ++i) text += bytes("0100 0200 0300") + i + '\0';
    return text;
}

TEST(IvsTracks, plainAndExtendedObjects) {
    std::string objects = object("05", "03", "0C") + object("06", "02", "0A");
    Answer plain = parse(bytes("0100 02 00") + objects, IVS_TRACK);
    ASSERT_EQ(plain.result, 0);
    ASSERT_EQ(plain.objects.size(), 2 * sizeof(SP_IVS_OBJ));
    auto first = plain.object<SP_IVS_OBJ>(0), second = plain.object<SP_IVS_OBJ>(1);
    EXPECT_EQ(first.obj_id, 5u);
    EXPECT_EQ(first.enable, 0u);
    EXPECT_EQ(first.trackpt_num, 12u);  // as sent, though ten are held
    EXPECT_EQ(first.track_point[9].ySize, 9);
    EXPECT_EQ(second.obj_id, 6u);
    EXPECT_EQ(second.enable, 1u);

    std::string speed = "0A00 0100 0200 01 02 0300 0400 0500 0600 0700 08000000";
    std::string extensions = bytes("1C00 05000000" + speed) + bytes("1C00 63000000" + speed) +
                             bytes("1D00 05000000 0B00" + speed.substr(5) + "FF");
    Answer extended = parse(bytes("0200 02 0D") + objects + extensions, IVS_TRACK_EX);
    ASSERT_EQ(extended.result, 0);
    auto one = extended.object<SP_IVS_OBJ_EX>(0), two = extended.object<SP_IVS_OBJ_EX>(1);
    EXPECT_EQ(one.trackpt_num, 10);
    EXPECT_EQ(one.operator_type, 3);
    EXPECT_EQ(one.enable, 0);
    EXPECT_EQ(one.color, 13);
    EXPECT_EQ(one.object_type, 7);
    EXPECT_EQ(one.object_sub_type, 9);
    EXPECT_EQ(one.speed, 11);  // the later record wins
    EXPECT_EQ(one.ex_info_size, 29);
    EXPECT_EQ(one.main_region_rect_height, 7);
    EXPECT_EQ(one.main_region_color, 8u);
    EXPECT_EQ(two.speed, 0xFFFF);
    EXPECT_EQ(two.frame_part_id, 1);
    EXPECT_EQ(two.enable, 1);
}

TEST(IvsTracks, refusesWhatIsWrong) {
    std::string whole = bytes("0100 01 00") + object("05", "01", "02");
    size_t held = whole.size() - 8 * 8;  // two points only
    struct {
        const char* what;
        std::string data;
        int type, result;
    } cases[] = {
        {"no data", "", IVS_TRACK, SP_ERROR_PARAMETER},
        {"plain version 2", bytes("0200 01 00"), IVS_TRACK, SP_ERROR_WRONG_VERSION},
        {"extended version 3", bytes("0300 01 00 00"), IVS_TRACK_EX, SP_ERROR_WRONG_VERSION},
        {"201 objects", bytes("0100 C9 00 00"), IVS_TRACK_EX, SP_ERROR_BAD_OBJ_COUNT},
        {"200 objects, none there", bytes("0100 C8 00 00"), IVS_TRACK_EX, SP_ERROR_IVS_DATA_WRONG},
        {"a head alone", bytes("0100 00 00"), IVS_TRACK_EX, SP_ERROR_IVS_DATA_WRONG},
        {"another layout", whole, 2, SP_ERROR_PARSE_TYPE_NO_SUPPORT},
    };
    for (const auto& [what, data, type, result] : cases) {
        Answer answer = parse(data, type);
        EXPECT_EQ(answer.result, result) << what;
        EXPECT_EQ(answer.calls, 0) << what;
    }
    for (size_t size = 3; size < held; ++size)
        for (int type : {IVS_TRACK, IVS_TRACK_EX})
            EXPECT_EQ(parse(whole.substr(0, size), type).result, SP_ERROR_IVS_DATA_WRONG) << size;
    EXPECT_EQ(parse(whole.substr(0, held), IVS_TRACK).result, 0);
    EXPECT_EQ(parse(bytes("0100 00 00"), IVS_TRACK).calls, 1);  // no objects: still told
}

}  // namespace
