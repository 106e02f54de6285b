#pragma once

#include "media/avremux/Conversion.h"
#include "media/avremux/include/AvremuxComponents.h"

namespace Norvale::Avremux {

using CAvremuxDataImpl = Component::CComponentData;

inline Infra::CVersion componentVersion() {
    return {"Application", 1, 0, 0, "$Rev: 23572 $", "Nov 10 2015"};
}

// What the components that write files have in common.
template <class Interface>
class FileTarget : public Interface {
  public:
    explicit FileTarget(const Infra::CString& target) : m_dstType(fileTarget(target)) {}

    Infra::CVersion getVersion() override { return componentVersion(); }

    bool setParam(const char* key, long value) override {
        if (!key) return false;
        if (key == std::string_view("preheaderlen")) m_nPreHeaderLen = static_cast<uint32_t>(value);
        if (key == std::string_view("convertmode") && m_scHandle) m_scHandle->SetConvertMode(value);
        return true;
    }
    bool getParam(const char* key, long& value) override {
        if (!key) return false;
        value = key == std::string_view("filecount") ? m_fileCount.load() : 0;
        return true;
    }
    bool setExtInfo(const char* key, const void* data, unsigned length) override {
        if (!key || !data) return false;
        if (key == std::string_view("encryptkey_aes") && m_scHandle)
            m_scHandle->SetEncryptKey(SP_ENCRYPT_AES, data, static_cast<int>(length));
        return true;
    }
    bool getbackup(Memory::TSharedPtr<IAvremuxData>& data, AttrMap& place) override {
        Avpack::SGOutputData backup{};
        if (!m_scHandle || !m_scHandle->GetBackup(backup)) return false;
        data.reset(
            new CAvremuxDataImpl(backup.data_pointer, static_cast<uint32_t>(backup.data_size)));
        place["seekpos"] = backup.offset_pos64;
        place["seektype"] = backup.offset_type;
        return true;
    }

  protected:
    bool openFile(const char* path) {
        return Conversion::OpenFile(m_dstType, path, m_nPreHeaderLen, m_scHandle) == SCERR_NoError;
    }
    bool openProc(Proc proc) {
        m_proc = proc;
        return Conversion::OpenProc(m_dstType, fileProc, this, m_nPreHeaderLen, m_scHandle) ==
               SCERR_NoError;
    }
    // Completes the output. Returns an SCERR_ code.
    int end() {
        const int result = m_scHandle->EndPut();
        m_fileCount = m_scHandle->GetFileCount();
        return result;
    }

    Conversion::Ptr m_scHandle;  // null while nothing is open

  private:
    static void fileProc(unsigned char* data, int length, int64_t offset, int64_t offsetType,
                         void* user) {
        AttrMap place{{"fileoffset", offset}, {"offsettype", offsetType}};
        CAvremuxDataImpl piece(data, static_cast<uint32_t>(length));
        static_cast<FileTarget*>(user)->m_proc(place, piece);
    }

    const SC_TYPE m_dstType;
    Proc m_proc;
    uint32_t m_nPreHeaderLen = 0;
    std::atomic<int> m_fileCount = 0;
};

}  // namespace Norvale::Avremux
