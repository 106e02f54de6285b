#include "media/avremux/components/StreamToFile.h"

namespace Norvale::Avremux {

bool CStreamToFile::put(const void* data, unsigned length) {
    return m_scHandle && m_scHandle->InputData(data, static_cast<int>(length)) == SCERR_NoError;
}

bool CStreamToFile::close() {
    if (!m_scHandle) return true;
    const int result = end();
    m_scHandle.reset();
    return result == SCERR_NoError;
}

}  // namespace Norvale::Avremux
