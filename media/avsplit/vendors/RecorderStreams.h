#pragma once

#include "media/avsplit/vendors/RecorderStream.h"

// The recorders' streams that differ in little but their heads. The heads' layouts are beside the
// code that reads them.
namespace Norvale::Avsplit {

class CDaliStream : public CRecorderStream {
  public:
    CDaliStream()
        : CRecorderStream({.type = SP_STREAM_TYPE_DALI,
                           .ids = {0x55AAAA55},
                           .headSize = 24,
                           .splitsDamaged = true}) {}

  private:
    PayloadPlace ReadHead(std::span<const uint8_t> head, SP_FRAME_INFO& frame) override;
};

class CDvrStream : public CRecorderStream {
  public:
    CDvrStream()
        : CRecorderStream({.type = SP_STREAM_TYPE_DVR,
                           .ids = {0x10000902, 0x90000902},
                           .headSize = 16,
                           .splitsDamaged = true}) {}
    bool IsBorderID(int id) override {
        return CheckFrameID(id) || id == 0x11000902 || id == 0x11100902;
    }

  private:
    PayloadPlace ReadHead(std::span<const uint8_t> head, SP_FRAME_INFO& frame) override;
};

// A file begins with a head of its own, which tells the rates.
class CHengYiStream : public CRecorderStream {
  public:
    CHengYiStream()
        : CRecorderStream({.type = SP_STREAM_TYPE_HENGYI, .ids = {kFrame}, .headSize = 22}) {}
    bool CheckFrameID(int id) override;
    bool IsBorderID(int id) override { return id == kFrame; }
    void FrameVerify(CLogicData* window, int frameStart, SP_FRAME_INFO& frame) override;
    void DoCallBack(SP_FRAME_INFO* frame) override;

  private:
    static constexpr int kFileHead = 0x1C6, kFrame = 0x1C7;

    PayloadPlace ReadHead(std::span<const uint8_t> head, SP_FRAME_INFO& frame) override;

    bool m_nGetHeader = false;  // the file head has come, or a frame without one
    int m_fileFrameRate = 0;
    int m_fileSampleRate = 0;
    uint32_t m_nAudioSeq = 1;
};

class CHuangHeStream : public CRecorderStream {
  public:
    CHuangHeStream()
        : CRecorderStream({.type = SP_STREAM_TYPE_HUANGHE,
                           .ids = {0x10B, 0x10E},
                           .headSize = 44,
                           .tellsNumber = true}) {}

  private:
    PayloadPlace ReadHead(std::span<const uint8_t> head, SP_FRAME_INFO& frame) override;
};

class CLangChiStream : public CRecorderStream {
  public:
    CLangChiStream()
        : CRecorderStream({.type = SP_STREAM_TYPE_LANGCHI,
                           .ids = {0x1B3},
                           .headSize = 28,
                           .lookAhead = 60,
                           .tellsNumber = true}) {}

  private:
    PayloadPlace ReadHead(std::span<const uint8_t> head, SP_FRAME_INFO& frame) override;
};

// A frame's number also counts how often it had to wait for more input.
class CLvffStream : public CRecorderStream {
  public:
    CLvffStream()
        : CRecorderStream({.type = SP_STREAM_TYPE_LVFF,
                           .ids = {Media::fourcc("00dc")},
                           .headSize = 16,
                           .tellsNumber = true}) {}

  private:
    PayloadPlace ReadHead(std::span<const uint8_t> head, SP_FRAME_INFO& frame) override;
};

// Sound is passed over.
class CMdvrxStream : public CRecorderStream {
  public:
    CMdvrxStream()
        : CRecorderStream({.type = SP_STREAM_TYPE_MDVRX,
                           .ids = {Media::fourcc("00dc"), Media::fourcc("01dc")},
                           .headSize = 64,
                           .lookAhead = 104,
                           .tellsLength = false}) {}
    bool IsBorderID(int id) override { return CheckFrameID(id) || id == Media::fourcc("03wb"); }
    int FirstByteOfIDs() const override { return '0'; }

  private:
    PayloadPlace ReadHead(std::span<const uint8_t> head, SP_FRAME_INFO& frame) override;
};

// Of a damaged frame only the identifiers are given; the next frame is looked for behind them.
class CPu8000Stream : public CRecorderStream {
  public:
    CPu8000Stream()
        : CRecorderStream({.type = SP_STREAM_TYPE_PU8000,
                           .ids = {0x01000000},
                           .headSize = 24,
                           .checksLength = false}) {}
    void FrameVerify(CLogicData* window, int frameStart, SP_FRAME_INFO& frame) override;
    bool GetActualFrameLength(CLogicData* window, int frameStart, SP_FRAME_INFO& frame) override;

  private:
    PayloadPlace ReadHead(std::span<const uint8_t> head, SP_FRAME_INFO& frame) override;
};

class CSanliStream : public CRecorderStream {
  public:
    CSanliStream()
        : CRecorderStream({.type = SP_STREAM_TYPE_SANLI, .ids = {0x000D5354}, .headSize = 32}) {}

  private:
    PayloadPlace ReadHead(std::span<const uint8_t> head, SP_FRAME_INFO& frame) override;
};

class CTdwyStream : public CRecorderStream {
  public:
    CTdwyStream()
        : CRecorderStream({.type = SP_STREAM_TYPE_TDWY,
                           .ids = {kVideo, kAudio, kOther},
                           .headSize = 32,
                           .tellsNumber = true}) {}

  private:
    static constexpr uint32_t kVideo = 0x00000002, kAudio = 0x0001A000, kOther = 0x00011600;

    PayloadPlace ReadHead(std::span<const uint8_t> head, SP_FRAME_INFO& frame) override;
};

// Frames in which the recorder wrote "SKIP" are damaged.
class CZwsjStream : public CRecorderStream {
  public:
    CZwsjStream()
        : CRecorderStream(
              {.type = SP_STREAM_TYPE_ZWSJ, .ids = {}, .headSize = 8, .tellsLength = false}) {}
    bool CheckFrameID(int id) override { return (id & ~0xFF) == Media::fourcc("JVS\0"); }
    int FirstByteOfIDs() const override { return 'J'; }
    void FrameVerify(CLogicData* window, int frameStart, SP_FRAME_INFO& frame) override;

  private:
    PayloadPlace ReadHead(std::span<const uint8_t> head, SP_FRAME_INFO& frame) override;
};

}  // namespace Norvale::Avsplit
