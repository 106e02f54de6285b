#pragma once

#include <atomic>
#include <span>

#include "media/avsplit/framework/AnalyzerInterfaces.h"
#include "media/avsplit/framework/FrameReader.h"

namespace Norvale::Avsplit {

// Base of the analyzers that find frames through the file's own index or boxes, without scanning.
// (Those that scan have CFileParseBase.) A derived class walks the file and reports its frames, and
// puts the bytes of one frame together. Results are SP_RESULT codes.
class IndexedFile : public IFileAnalyzer {
  public:
    // `window`: the bytes that the walk reads at once. Frames are read from them where they can be.
    explicit IndexedFile(int window = 64 << 10) : m_window(window) {}

    int ParseFile(IFileManipPtr& file, IIndexCallBack* receiver) final;
    // A part of such a file has no index.
    int ParseSlice(IFileManipPtr&, IIndexCallBack*, long, long) override { return SP_SUCCESS; }
    int GetProcess(int* process) final;
    int StopParse() final;
    int GetFrameByIndex(const SP_INDEX_INFO* index, SP_FRAME_INFO* frame) final;

  protected:
    // Runs on the parser's thread, and ends soon once Stopped() says so.
    virtual int Walk(CFileParseContext& file) = 0;
    // Puts a reported frame together again and sets its pointers; `frame` is the record that was
    // reported. Runs beside Walk: what both use is either complete before the first report or has
    // a short lock of its own, which nobody holds during Report.
    virtual int ReadFrame(const SP_INDEX_INFO& index, SP_FRAME_INFO& frame,
                          FrameReader& reader) = 0;

    // For Walk.
    bool Stopped() const { return m_stopped; }
    // The first place from `from` on where one of these four-byte codes stands, as readBe32 reads
    // them; -1 when there is none or the parse is stopped.
    int64_t FindCode(CFileParseContext& file, int64_t from, std::span<const uint32_t> codes) const;
    void SetProcess(int64_t done, int64_t all);
    FrameReader& ReportedFrame() { return m_reported; }
    // Whether the receiver still looks at the bytes of frames.
    bool WantsBytes() const { return m_wantsBytes; }
    void Report(SP_INDEX_INFO& index, SP_FRAME_INFO& frame);
    IIndexCallBack* Receiver() { return m_receiver; }

  private:
    const int m_window;
    CFileParseContext m_walk;
    FrameReader m_reported{m_walk};
    CFileParseContext m_readBackFile;
    FrameReader m_readBack{m_readBackFile};

    IIndexCallBack* m_receiver = nullptr;
    bool m_wantsBytes = true;
    std::atomic<bool> m_stopped = false;
    std::atomic<int> m_process = 0;
};

}  // namespace Norvale::Avsplit
