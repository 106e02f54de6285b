#include "cfgclient/backend/zunp/ZunpCallBackFile.h"

#include <iterator>

#include "platform/kbl/Log.h"

namespace opt_net {

int CZunpCallBackFile::SetFiles(int side, const Names& remote, const Names& local) {
    kbl::DMutexGuard lock(m_lock);
    m_side = side;
    m_remote = remote;
    m_local = local;
    m_index = 0;
    return -1;
}

int CZunpCallBackFile::GetFiles(int, Names& remote, Names& local) {
    kbl::DMutexGuard lock(m_lock);
    remote = m_remote;
    local = m_local;
    return -1;
}

std::string CZunpCallBackFile::GetRemoteFileName(int index) {
    return takeName(m_remote, index);
}
std::string CZunpCallBackFile::GetLocalFileName(int index) {
    return takeName(m_local, index);
}

std::string CZunpCallBackFile::takeName(const Names& names, int index) {
    kbl::DMutexGuard lock(m_lock);
    std::string name;
    if (index != -1) {
        if (auto found = names.find(index); found != names.end()) name = found->second;
        m_index = index + 1;
    } else if (m_index < static_cast<int>(names.size())) {
        name = std::next(names.begin(), m_index)->second;
        ++m_index;
    }
    KBL_LOG(4, "GetFileName file=%s curr index=%d, tmp =%d, remotetotal= %zu, localtotal= %zu\n",
            name.c_str(), m_index, index, m_remote.size(), m_local.size());
    return name;
}

}  // namespace opt_net
