#pragma once

#include <string>

#include "platform/infra/String.h"

namespace Norvale::Infra {

// What runs in this process: the threads whose body is running.
class CThreadManager {
  public:
    static CThreadManager* instance();

    void registerMainThread();  // called on the main thread, for the thread table
    bool hasThread(int tid);
    bool getThreadNameByID(int tid, CString& name);
    void dumpThreads();  // prints the thread table at info level
    // Threads whose timeout has passed, as "name(id)" one after the other; false when none.
    bool getTimeOutThreads(std::string& names);
};

}  // namespace Norvale::Infra
