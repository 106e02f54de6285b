#pragma once

#include <memory>

#include "media/avremux/audio/PcmResample.h"
#include "media/avremux/core/Output.h"
#include "media/avremux/core/StreamConv.h"

namespace Norvale::Avremux {

// In what the targets differ whose bytes a writer of the packager library lays out.
struct ContainerStyle {
    Avpack::SG_STREAM_TYPE writer;
    enum Pictures { kNone, kNoB, kAll } pictures;
    // The rate at which sound is written, as mono 16-bit PCM, by that of the source. Null: sound
    // stays as it is.
    int (*soundRate)(int sourceRate) = nullptr;
};

class ContainerConv : public IStreamConv {
  public:
    ContainerConv(const ContainerStyle& style, IOutput& output, uint32_t preHeaderLen = 0);

    bool StreamConv(const SGFrameInfo& frame, Time time, int64_t delay) override;
    bool PassThrough(std::span<const uint8_t> frame) override;
    void EndInput() override;

  protected:
    // Begins an output: a new writer, and what it puts in front.
    void CreateContxt();
    bool input(const SGFrameInfo& frame, Time time, int64_t delay = 0);
    void* writer() const { return m_writer.get(); }

    IOutput& m_output;
    Time m_begin;  // of the first picture in the output

  private:
    struct Destroy {
        void operator()(void* writer) const { Avpack::SG_DestroyHandle(writer); }
    };
    static void ProcessCallPackegeData(Avpack::SGOutputData* piece, void* user);

    const ContainerStyle m_style;
    const uint32_t m_nPreHeaderLen;
    std::unique_ptr<void, Destroy> m_writer;  // null once the input has ended
    CPcmResample m_resample;
};

}  // namespace Norvale::Avremux
