#pragma once

#include <cstdint>

namespace Norvale::Component {

// Bytes that a media component hands out. They stay the component's, which tells how long they
// are good.
class IComponentData {
  public:
    virtual ~IComponentData() = default;
    virtual const char* getBuffer() = 0;
    virtual uint32_t getLen() = 0;
};

class CComponentData final : public IComponentData {
  public:
    CComponentData() = default;
    CComponentData(const void* bytes, uint32_t length) { setBuffer(bytes, length); }

    const char* getBuffer() override { return m_pBuffer; }
    uint32_t getLen() override { return m_nLen; }

    void setBuffer(const void* bytes, uint32_t length) {
        setPointer(bytes);
        setLen(length);
    }
    void setPointer(const void* bytes) { m_pBuffer = static_cast<const char*>(bytes); }
    void setLen(uint32_t length) { m_nLen = length; }

  private:
    const char* m_pBuffer = nullptr;
    uint32_t m_nLen = 0;
};

}  // namespace Norvale::Component
