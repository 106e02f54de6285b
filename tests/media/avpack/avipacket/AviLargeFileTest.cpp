#include "media/avpack/api/TimedInput.h"
#include "media/avpack/avipacket/AviHdrlList.h"
#include "tests/support/TempFolder.h"
#include "tests/support/media/MediaFile.h"
#include "tests/support/media/Packager.h"
#include "tests/support/media/SourceStream.h"

namespace Norvale::Avpack {
namespace {

using Media::riffCode;

// A writer with a file on disk. Of each large piece only the beginning is stored: the test's large
// frames are zeros behind that, which holes in the file give as well.
class LargeFile {
  public:
    explicit LargeFile(const std::string& path) : m_file(fopen(path.c_str(), "w+b")) {
        SGCreateParam param{};
        param.user = this;
        param.sg_datacb = receive;
        m_avi = SG_CreateHandle(SG_STREAM_TYPE_AVI, &param);
        SG_CreateHeader(m_avi, nullptr);
    }
    ~LargeFile() {
        SG_DestroyHandle(m_avi);
        fclose(m_file);
    }
    void input(const SGFrameInfo& frame) { ASSERT_EQ(SG_InputFrame(m_avi, &frame), 0); }
    void input(const SGFrameInfo& frame, int64_t seconds) {
        ASSERT_EQ(SG_InputTimedFrame(m_avi, &frame, seconds * Media::kTicksPerSecond), 0);
    }
    void finish() {
        ASSERT_EQ(SG_CreateTailer(m_avi, nullptr), 0);
        fflush(m_file);
    }

    template <class Record>
    Record recordAt(uint64_t offset) {
        Record record{};
        fseeko(m_file, static_cast<off_t>(offset), SEEK_SET);
        EXPECT_EQ(fread(&record, sizeof record, 1, m_file), 1u) << "at " << offset;
        return record;
    }

    // Follows the super index at a position through the standard indexes to each chunk. Returns how
    // many chunks each RIFF has.
    std::vector<uint32_t> chunksOf(uint64_t superIndex, uint32_t chunkId) {
        using Head = Media::Avi_Record<Media::Avi_IndexHead>;
        std::vector<uint32_t> counts;
        const Head super = recordAt<Head>(superIndex);
        EXPECT_EQ(super.id, riffCode("indx"));
        for (uint32_t i = 0; i < super.data.nEntriesInUse; ++i) {
            const auto entry =
                recordAt<Media::superindex_entry>(superIndex + sizeof super + i * 16);
            const Head index = recordAt<Head>(entry.qwOffset);
            EXPECT_EQ(index.size + 8, entry.dwSize);
            EXPECT_EQ(index.data.dwChunkId, chunkId);
            EXPECT_EQ(index.data.nEntriesInUse, entry.dwDuration);
            counts.push_back(index.data.nEntriesInUse);
            for (uint32_t k = 0; k < index.data.nEntriesInUse; ++k) {
                const auto place =
                    recordAt<Media::stdindex_entry>(entry.qwOffset + sizeof index + k * 8);
                const auto chunk =
                    recordAt<Media::Avi_Chunk>(index.data.qwBaseOffset + place.dwOffset - 8);
                EXPECT_EQ(chunk.id, chunkId);
                EXPECT_EQ(chunk.size, place.dwSize & 0x7FFFFFFF);
            }
        }
        return counts;
    }

  private:
    static void receive(SGOutputData* piece, void* user) {
        FILE* file = static_cast<LargeFile*>(user)->m_file;
        const auto size = static_cast<size_t>(piece->data_size);
        fseeko(file, piece->offset_pos64, SEEK_SET);
        fwrite(piece->data_pointer, 1, size < 1 << 20 ? size : 1 << 16, file);
    }

    FILE* m_file;
    void* m_avi;
};

// Places in the file, of which the last three are there when it has sound.
constexpr uint64_t kVideoIndex = 212, kAudioHeader = 1264, kAudioIndex = 1346, kOdmlFrames = 2398;

TEST(AviLargeFile, GoesOnBeyondOneGibibyte) {
    // Most pictures end in zeros, which decoders skip.
    SourceStream video = makeVideo({.width = 64, .height = 64, .count = 300, .keyInterval = 40});
    SourceStream sound = makeAudio({.codec = "pcm_s16le", .sampleRate = 8000, .seconds = 12});
    std::vector<uint8_t> padded(4 << 20);
    TempFolder folder;
    LargeFile file(folder.path("a.avi"));
    for (SGFrameInfo frame : interleave({&video, &sound})) {
        if (frame.frame_type == SG_FRAME_TYPE_VIDEO && frame.frame_time > 1000) {
            std::fill_n(padded.begin(), 1 << 16, uint8_t{0});
            std::copy_n(frame.frame_pointer, frame.frame_size, padded.begin());
            frame.frame_pointer = padded.data();
            frame.frame_size = static_cast<uint32_t>(padded.size());
        }
        file.input(frame);
    }
    file.finish();
    expectHolds(folder.path("a.avi"), {&video, &sound});

    const auto pictures = file.chunksOf(kVideoIndex, kAviChunkIds[kAviVideo]);
    const auto sounds = file.chunksOf(kAudioIndex, kAviChunkIds[kAviAudio]);
    ASSERT_EQ(pictures.size(), 2u);
    ASSERT_EQ(sounds.size(), 2u);
    EXPECT_EQ(pictures[0] + pictures[1], 300u);
    EXPECT_EQ(sounds[0] + sounds[1], 300u);
    EXPECT_EQ(file.recordAt<uint32_t>(kOdmlFrames), 300u);
    EXPECT_EQ(file.recordAt<Media::Avi_MainHeader>(32).dwTotalFrames, pictures[0]);
}

TEST(AviLargeFile, AddsARiffForEachGibibyte) {
    const std::vector<uint8_t> bytes(64 << 20);
    const SGFrameInfo picture = frameOf(bytes, SG_FRAME_TYPE_VIDEO, SG_FRAME_SUB_TYPE_I);
    SGFrameInfo sound = frameOf(bytes, SG_FRAME_TYPE_AUDIO, 0);
    sound.frame_size = 100;
    TempFolder folder;
    LargeFile file(folder.path("a.avi"));
    for (int i = 0; i < 16; ++i) file.input(picture);
    file.input(sound);  // too late to get a stream
    for (int i = 0; i < 16; ++i) file.input(picture);
    file.finish();

    EXPECT_EQ(file.chunksOf(kVideoIndex, kAviChunkIds[kAviVideo]), (std::vector{16u, 16u}));
    EXPECT_EQ(file.recordAt<Media::Avi_MainHeader>(32).dwStreams, 1u);
    // The third RIFF has begun, though nothing came any more.
    uint64_t position = 0;
    for (uint32_t type : {riffCode("AVI "), riffCode("AVIX"), riffCode("AVIX")}) {
        const auto riff = file.recordAt<Media::Avi_List>(position);
        EXPECT_EQ(riff.id, riffCode("RIFF"));
        EXPECT_EQ(riff.type, type);
        position += riff.size + 8;
    }
    EXPECT_EQ(position, std::filesystem::file_size(folder.path("a.avi")));
}

// Without an index of indexes readers take the end of the first RIFF for that of the file.
TEST(AviLargeFile, TellsThatItGoesOnBeforeItIsFinished) {
    const std::vector<uint8_t> bytes(64 << 20);
    const SGFrameInfo picture = frameOf(bytes, SG_FRAME_TYPE_VIDEO, SG_FRAME_SUB_TYPE_I);
    TempFolder folder;
    LargeFile file(folder.path("a.avi"));
    for (int i = 0; i < 20; ++i) file.input(picture);
    EXPECT_EQ(file.chunksOf(kVideoIndex, kAviChunkIds[kAviVideo]), std::vector{16u});
}

TEST(AviLargeFile, HasSoundThatBeginsBehindOneGibibyte) {
    const std::vector<uint8_t> bytes(64 << 20);
    const SGFrameInfo picture = frameOf(bytes, SG_FRAME_TYPE_VIDEO, SG_FRAME_SUB_TYPE_I);
    SGFrameInfo sound = frameOf(bytes, SG_FRAME_TYPE_AUDIO, 0);
    sound.frame_size = 16000;
    sound.channels = 1;
    sound.bit_per_sample = 16;
    TempFolder folder;
    LargeFile file(folder.path("a.avi"));
    for (int second = 0; second < 20; ++second) {
        file.input(picture, second);
        if (second >= 18) file.input(sound, second);
    }
    file.finish();
    EXPECT_EQ(file.chunksOf(kAudioIndex, kAviChunkIds[kAviAudio]), std::vector{2u});
    EXPECT_EQ(file.recordAt<Media::Avi_StreamHeader>(kAudioHeader).dwStart, 18u * 8000);
}

}  // namespace
}  // namespace Norvale::Avpack
