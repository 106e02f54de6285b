#pragma once

#include <memory>

#include "media/avsplit/framework/Told.h"
#include "media/avsplit/io/FileManipulate.h"

// What the front ends and the analyzers of the single formats know of one another. Results are
// SP_RESULT codes.
namespace Norvale::Avsplit {

class CLogicData;

// A frame that claims to be longer is damaged.
inline constexpr int kLongestFrame = 0x13FFFFF;

// Takes the frames of a stream analyzer. It copies the record; the bytes behind the record's
// pointers stay good until the analyzer's next ParseData.
class IFrameCallBack {
  public:
    virtual ~IFrameCallBack() = default;
    virtual int OnFrame(SP_FRAME_INFO* frame) = 0;
    // From analyzers that know more of the frame than its record.
    virtual int OnToldFrame(SP_FRAME_INFO* frame, const Told& /*told*/) { return OnFrame(frame); }
};

// Takes the frames of a file analyzer with their places in the file. It copies both records; the
// bytes are good during the call only. A negative result asks the analyzer to leave out the bytes
// of later frames. The analyzer holds no mutex during the call: the receiver may read frames back.
class IIndexCallBack {
  public:
    virtual ~IIndexCallBack() = default;
    virtual int OnIndex(SP_INDEX_INFO* index, SP_FRAME_INFO* frame) = 0;
};

class IGetError {
  public:
    virtual ~IGetError() = default;
    virtual int GetLastError() = 0;
};

// Cuts the bytes of one stream format into frames.
class IStreamAnalyzer {
  public:
    virtual ~IStreamAnalyzer() = default;
    // Reads the window from index 0 and keeps in it what the next call has to see again.
    virtual int ParseData(CLogicData* window, IFrameCallBack* receiver) = 0;
    virtual int GetType() = 0;
    virtual int GetParam(const char* /*key*/, long& /*value*/) { return 1; }  // 1: done
    virtual int SetParam(const char* /*key*/, long /*value*/) { return 1; }
    virtual int Init() { return 0; }
    // The input has ended: delivers what is still held, from the bytes saved in the window. Frees
    // nothing that earlier frames point at. An analyzer that does this leaves the window empty.
    virtual int FlushBuffer(CLogicData* /*window*/, IFrameCallBack* /*receiver*/) { return 0; }
    virtual int SetExtInfo(unsigned /*type*/, unsigned char* /*info*/, int /*length*/) { return 0; }
    // The input goes on at another place: drops what was collected of frames that won't be whole.
    // What the stream has told of itself stays known.
    virtual void ClearInsideMemory() {}
};

// Finds out the format of what is in a window and makes its analyzer; null when it can't tell.
using FindAnalyzer = std::unique_ptr<IStreamAnalyzer> (*)(CLogicData& window);

// Finds the frames of one file and reads single frames back. The parse runs on the front end's
// worker thread, everything else on the caller's; the front end lets one read-back in at a time.
class IFileAnalyzer {
  public:
    virtual ~IFileAnalyzer() = default;
    virtual int ParseFile(IFileManipPtr& file, IIndexCallBack* receiver) = 0;
    virtual int ParseSlice(IFileManipPtr& file, IIndexCallBack* receiver, long offset,
                           long size) = 0;
    virtual int GetProcess(int* process) = 0;
    virtual int GetFrameByIndex(const SP_INDEX_INFO* index, SP_FRAME_INFO* frame) = 0;
    virtual int StopParse() = 0;
    virtual int SetExtInfo(unsigned /*type*/, unsigned char* /*info*/, int /*length*/) { return 0; }
};

}  // namespace Norvale::Avsplit
