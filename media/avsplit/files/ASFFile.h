#pragma once

#include <array>
#include <mutex>
#include <unordered_map>

#include "media/avsplit/files/AsfParts.h"
#include "media/avsplit/framework/IndexedFile.h"
#include "media/avsplit/vendors/HikPayloads.h"

namespace Norvale::Avsplit {

// ASF and WMV files, also those that were never finished. A picture is told once the next one
// begins, key frames with what their decoder needs in front; sound is told as soon as it is whole.
// Frames of further streams are told as unknown, without bytes. Some recorders of HIK have put the
// frames of their own formats into such files.
class CASFFile : public IndexedFile {
  public:
    // A picture is read behind its end: so most of them are still at hand.
    CASFFile() : IndexedFile(1 << 20) {}

  protected:
    int Walk(CFileParseContext& file) override;
    int ReadFrame(const SP_INDEX_INFO& index, SP_FRAME_INFO& frame, FrameReader& reader) override;

  private:
    // A frame that is being gathered.
    struct Object {
        std::vector<Asf::Payload> payloads;
        int64_t size = 0;

        bool isWhole() const { return !payloads.empty() && size >= payloads[0].objectSize; }
    };
    // How a frame is put together.
    struct Place {
        struct Piece {
            int64_t at;
            int32_t size;
        };
        explicit Place(const Object& object);

        std::vector<Piece> pieces;
        std::span<const uint8_t> headers{};  // in m_header or m_spsData
        bool hasLengths = false;
        bool marksSlice = false;
        int hikType = 0;
    };

    int64_t ParseHeader(CFileParseContext& file);
    int TakePayload(const Asf::Payload& payload);
    bool Continues(const Object& object, const Asf::Payload& payload) const;
    int ReportObject(Object& object);
    int ReportSound(SP_INDEX_INFO& index, SP_FRAME_INFO& frame, Place place);
    int ReportPicture(SP_INDEX_INFO& index, SP_FRAME_INFO& frame, Place place);
    int ReadPicture(SP_FRAME_INFO& frame, Place& place);
    std::span<const uint8_t> FindHeaders(std::span<const uint8_t> keyFrame);
    int FrameRateOf(const SP_FRAME_INFO& frame) const;
    void Remember(const SP_INDEX_INFO& index, Place&& place);
    static int AppendFrame(const Place& place, FrameReader& reader);

    Asf::Header m_header;            // complete before the first report
    std::vector<uint8_t> m_spsData;  // set once, before the first place that has it

    // Of the walk.
    std::array<Object, 128> m_objects;  // by stream
    int m_nVideoFrameSeq = 0;
    int m_nAudioFrameSeq = 0;
    int m_nFrameRate = -1;
    int m_hikType = 0;
    CHikPrivateStream m_hikPrivateParser;
    CHikPsStream m_hikPsParser;

    HikPayloads m_hikPayloads;  // of the read-back, from the first place with a hikType on

    std::mutex m_placesLock;
    std::unordered_map<int64_t, const Place> m_places;  // of the frames told, by their offsets
};

}  // namespace Norvale::Avsplit
