#include "platform/infra/LastError.h"

#include <map>

#include "platform/infra/Mutex.h"
#include "platform/infra/Singleton.h"

namespace Norvale::Infra {
namespace {

class CErrorMessageManager {
  public:
    static CErrorMessageManager* instance() {
        static constinit Singleton<CErrorMessageManager> s_instance;
        return s_instance.instance();
    }

    void setMessage(int code, const char* text) {
        CGuard guard(m_mutex);
        m_messages[code] = text;
    }
    const char* getMessage(int code) {
        CGuard guard(m_mutex);
        auto found = m_messages.find(code);
        return found == m_messages.end() ? "" : found->second.c_str();
    }
    std::string copyMessage(int code) {
        CGuard guard(m_mutex);
        auto found = m_messages.find(code);
        return found == m_messages.end() ? std::string() : found->second;
    }

  private:
    CMutex m_mutex;
    std::map<int, std::string> m_messages;  // guarded by m_mutex
};

thread_local int s_tss_last_err = 0;

}  // namespace

bool setLastError(int code) {
    s_tss_last_err = code;
    return true;
}

int getLastError() {
    return s_tss_last_err;
}

void setErrorMessage(int code, const std::string& text) {
    setErrMsg(code, text.c_str());
}

std::string getErrorMessage(int code) {
    return CErrorMessageManager::instance()->copyMessage(code);
}

void setErrMsg(int code, const char* text) {
    CErrorMessageManager::instance()->setMessage(code, text ? text : "");
}

const char* getErrMsg(int code) {
    return CErrorMessageManager::instance()->getMessage(code);
}

}  // namespace Norvale::Infra
