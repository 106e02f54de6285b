#pragma once

namespace Norvale::NetFramework {

class CNFile;

// The threads that may wait for disks: they serve the buffered files (CNFile) and run the
// handlers of messages sent with NotifyIO. They run when a thread pool was created with
// asynchronous file I/O, until the reactor ends.
class CFileThread {
  public:
    static int CreateFileThread(unsigned processors);  // 0, or -1 when no thread starts
    static int DestroyFileThread();                    // all that was registered is done first
    static int GetFileThreadState();                   // 1 when the threads run, else 0

    // The file gets its turn on one of the threads. False when there are none.
    static bool RegisterEvent(CNFile& file);
    // A message of CMessage waits to be run.
    static void RegisterMsg();
};

}  // namespace Norvale::NetFramework
