#pragma once

#include <cstring>
#include <new>
#include <vector>

#include "media/avsplit/include/avsplit.h"

namespace Norvale::Avsplit {

// An owned copy of a few bytes that belong to a stream: a parameter set, a decoder configuration,
// a key. Init makes the room, SetData fills it.
class CESHead {
  public:
    int Init(unsigned length) try {
        m_data.assign(length, 0);
        return SP_SUCCESS;
    } catch (const std::bad_alloc&) {
        m_data.clear();
        return SP_ERROR_SYSTEM_OUT_OF_MEMORY;
    }

    // Without Init before, takes the room it needs; never grows afterwards.
    int SetData(const void* data, unsigned length) {
        if (m_data.empty())
            if (int error = Init(length)) return error;
        if (length > m_data.size() || (!data && length)) return SP_ERROR_PARAMETER;
        if (length) std::memcpy(m_data.data(), data, length);
        m_data.resize(length);
        return SP_SUCCESS;
    }

    unsigned char* data() { return m_data.data(); }
    const unsigned char* data() const { return m_data.data(); }
    unsigned size() const { return static_cast<unsigned>(m_data.size()); }

  private:
    std::vector<unsigned char> m_data;
};

}  // namespace Norvale::Avsplit
