#pragma once

#include <gtest/gtest.h>

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <string>
#include <vector>

#include "media/avpack/include/sg_api.h"

// The allocation hooks that tests give to writers: they check that each block comes back once, with
// the size it was taken with, and refuse blocks above a limit.
struct CheckedMemory {
    static inline int limit = 1 << 30;
    static inline int blocks = 0;  // taken and not yet given back
    static inline int packagers = 0;

    static void* take(int size) {
        if (size > limit) return nullptr;
        auto* block = static_cast<char*>(malloc(kHead + static_cast<size_t>(size)));
        std::memcpy(block, &size, sizeof size);
        ++blocks;
        return block + kHead;
    }
    static void giveBack(void* block, int size) {
        if (!block) return;
        char* head = static_cast<char*>(block) - kHead;
        int taken;
        std::memcpy(&taken, head, sizeof taken);
        EXPECT_EQ(size, taken) << "a block came back with another size";
        --blocks;
        free(head);
    }

  private:
    static constexpr size_t kHead = 16;
};

// A handle of the packager library with the file that its output makes.
class Packager {
  public:
    explicit Packager(unsigned type) : handle(create(type)) { ++CheckedMemory::packagers; }
    ~Packager() {
        if (handle) Norvale::Avpack::SG_DestroyHandle(handle);
        if (--CheckedMemory::packagers > 0) return;
        EXPECT_EQ(CheckedMemory::blocks, 0) << "memory was not given back";
    }
    Packager(const Packager&) = delete;

    // Header, frames and tailer, all of which must succeed; returns the file.
    template <class Frames>
    std::string write(const Frames& frames, const Norvale::Avpack::SGHeaderInfo* header = nullptr) {
        using namespace Norvale::Avpack;
        output.clear();
        m_position = 0;
        EXPECT_EQ(SG_CreateHeader(handle, header), 0);
        for (const SGFrameInfo& frame : frames) EXPECT_EQ(SG_InputFrame(handle, &frame), 0);
        SGTailerInfo tailer{sizeof tailer};
        EXPECT_EQ(SG_CreateTailer(handle, &tailer), 0);
        return output;
    }

    std::string output;      // the file as it stands
    size_t room = SIZE_MAX;  // for it; a piece that goes beyond is refused
    int pieces = 0;
    void* const handle;

  private:
    void* create(unsigned type) {
        Norvale::Avpack::SGCreateParam param{sizeof param, this, CheckedMemory::take,
                                             CheckedMemory::giveBack, receive};
        return Norvale::Avpack::SG_CreateHandle(type, &param);
    }

    static void receive(Norvale::Avpack::SGOutputData* piece, void* user) {
        auto& self = *static_cast<Packager*>(user);
        ++self.pieces;
        EXPECT_EQ(piece->struct_size, sizeof *piece);
        ASSERT_GE(piece->data_size, 0);
        size_t at = piece->offset_type == 0 ? static_cast<size_t>(piece->offset_pos64)
                                            : self.m_position + piece->offset_pos64;
        ASSERT_LE(at, self.output.size()) << "a hole in the output";
        const auto size = static_cast<size_t>(piece->data_size);
        if (at + size > self.room) {
            piece->data_size = 0;
            return;
        }
        if (self.output.size() < at + size) self.output.resize(at + size);
        std::memcpy(&self.output[at], piece->data_pointer, size);
        self.m_position = at + size;
    }

    size_t m_position = 0;
};

// A frame of H.264 or 16-bit PCM, for tests that don't look into its bytes.
inline Norvale::Avpack::SGFrameInfo frameOf(const std::vector<uint8_t>& bytes, uint32_t type,
                                            uint32_t subType) {
    using namespace Norvale::Avpack;
    SGFrameInfo frame{};
    frame.struct_size = sizeof frame;
    frame.frame_pointer = const_cast<uint8_t*>(bytes.data());
    frame.frame_size = static_cast<uint32_t>(bytes.size());
    frame.frame_type = type;
    frame.frame_sub_type = subType;
    frame.frame_encode = SG_ENCODE_VIDEO_HI_H264;
    if (type == SG_FRAME_TYPE_AUDIO) frame.frame_encode = SG_ENCODE_AUDIO_PCM16;
    frame.frame_rate = 25;
    frame.sample_rate = 8000;
    return frame;
}

// The record that stands at a place of a file, in the byte order of this machine.
template <class Record>
Record recordAt(const std::string& file, size_t offset) {
    Record record;
    EXPECT_LE(offset + sizeof record, file.size());
    std::memcpy(&record, file.data() + std::min(offset, file.size() - sizeof record),
                sizeof record);
    return record;
}
