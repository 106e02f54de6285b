#include <cstring>

#include "media/avremux/Conversion.h"
#include "media/avremux/FrameConversion.h"
#include "media/avsplit/tools/Aes.h"
#include "media/common/NavFormat.h"
#include "tests/media/avremux/Convert.h"
#include "tests/support/media/MediaFile.h"

namespace Norvale::Avremux {
namespace {

namespace Nav = Media::Nav;

const uint8_t kKey[16] = {1, 2, 3};
constexpr int kKeyInterval = 8;

// Encrypts the payload of every frame. The record that tells of it goes in front of the others.
std::string encrypt(const std::string& nav, Nav::RecordTag tag) {
    Avsplit::CSPAes aes;
    aes.SetKey(kKey, sizeof kKey);
    std::string encrypted;
    for (size_t at = 0, length; at < nav.size(); at += length) {
        Nav::FrameHead head;
        std::memcpy(&head, &nav[at], sizeof head);
        length = head.frameLength;
        const size_t payloadAt = sizeof head + head.extensionLength;
        std::string payload = nav.substr(at + payloadAt, length - payloadAt - 8);
        auto size = static_cast<unsigned>(payload.size());
        std::string record(8, '\0');
        record[0] = static_cast<char>(tag);
        std::memcpy(&record[4], &size, sizeof size);
        if (tag == Nav::kEncryption) record.resize(4);
        auto* bytes = reinterpret_cast<uint8_t*>(payload.data());
        aes.Encrypt(bytes, size, bytes, size);

        head.extensionLength = static_cast<uint8_t>(head.extensionLength + record.size());
        head.frameLength += static_cast<uint32_t>(record.size());
        head.check = Nav::headCheck(head);
        const Nav::FrameTail tail{Nav::kTailTag, head.frameLength};
        encrypted.append(reinterpret_cast<const char*>(&head), sizeof head);
        encrypted += record + nav.substr(at + sizeof head, payloadAt - sizeof head) + payload;
        encrypted.append(reinterpret_cast<const char*>(&tail), sizeof tail);
    }
    return encrypted;
}

TEST(Encrypted, recordingsNeedTheirKey) {
    const SourceStream video = makeVideo({.count = 20, .keyInterval = kKeyInterval}),
                       sound = makeAudio({.codec = "pcm_alaw", .sampleRate = 8000, .seconds = 1});
    const std::string plain = navOf({&video, &sound});
    TempFolder folder;
    const std::string path = folder.path("out");
    auto convert = [&](SC_TYPE type, const std::string& stream, bool hasKey) {
        Conversion::Ptr conversion;
        EXPECT_EQ(Conversion::OpenFile(type, path.c_str(), 0, conversion), 0);
        if (hasKey) conversion->SetEncryptKey(SP_ENCRYPT_AES, kKey, sizeof kKey);
        EXPECT_EQ(conversion->InputData(stream.data(), static_cast<int>(stream.size())), 0);
        return conversion->EndPut();
    };
    for (Nav::RecordTag tag : {Nav::kEncryptedRange, Nav::kEncryption}) {
        const std::string stream = encrypt(plain, tag);
        // A mark for the whole frame leaves it to others to decrypt it.
        const bool canRead = tag == Nav::kEncryptedRange;
        for (bool hasKey : {false, true}) {
            SCOPED_TRACE(std::to_string(tag) + (hasKey ? " with a key" : " without a key"));
            const bool isRead = canRead && hasKey;
            for (SC_TYPE type : {SC_TS, SC_MP4, SC_AVI_FILE, SC_WAV_FILE})
                EXPECT_EQ(convert(type, stream, hasKey), isRead ? 0 : int{SCERR_NoOutPut}) << type;
            EXPECT_EQ(convert(SC_NAV_FILE, stream, hasKey), 0);
            EXPECT_EQ(folder.read("out") == stream, !isRead) << "a copy that the key still opens";
            if (!isRead) continue;
            convert(SC_MP4, stream, hasKey);
            EXPECT_EQ(decodedPictures(path), video.decoded);
        }
    }
    initAvsplitComponentLibrary();
    initAvpackComponentLibrary();
    FrameConversion::Ptr frames;
    ASSERT_EQ(FrameConversion::Open2(SC_TS_NEW, frames), 0);
    const std::string encrypted = encrypt(plain, Nav::kEncryption);
    Memory::CPacket packet(1 << 20);
    EXPECT_EQ(frames->PutOneFrame(encrypted.data(), encrypted.size()), 0);
    EXPECT_EQ(frames->GetOneFrame(packet), 0);
    EXPECT_EQ(packet.size(), 0u);

    // Pictures can't do without their key picture.
    const std::string pictures = navOf({&video}), noKey = encrypt(pictures, Nav::kEncryption);
    const size_t end = noKey.find("nvav") + 8, next = pictures.find("nvav") + 8;
    EXPECT_EQ(convert(SC_MP4, noKey.substr(0, end) + pictures.substr(next), false), 0);
    EXPECT_EQ(decodedPictures(path),
              std::vector(video.decoded.begin() + kKeyInterval, video.decoded.end()));
}

}  // namespace
}  // namespace Norvale::Avremux
