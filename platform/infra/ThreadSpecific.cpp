#include "platform/infra/ThreadSpecific.h"

namespace Norvale::Infra {

CThreadSpecific::CThreadSpecific() : m_valid(pthread_key_create(&m_key, nullptr) == 0) {}

CThreadSpecific::~CThreadSpecific() {
    if (m_valid) pthread_key_delete(m_key);
}

bool CThreadSpecific::getValue(intptr_t& value) const {
    if (!m_valid) return false;
    value = reinterpret_cast<intptr_t>(pthread_getspecific(m_key));
    return true;
}

bool CThreadSpecific::setValue(intptr_t value) {
    return m_valid && pthread_setspecific(m_key, reinterpret_cast<void*>(value)) == 0;
}

}  // namespace Norvale::Infra
