#include "media/avsplit/components/AvsplitImpl.h"

#include <climits>
#include <string_view>

#include "media/avsplit/components/Answer.h"
#include "media/avsplit/components/ParamsAdapter.h"

namespace Norvale::Avsplit {

CAvsplitImpl::CAvsplitImpl(int streamType) : m_spParserImpl(512000) {
    m_spParserImpl.InitEx(streamType);
}

IAvsplit* CAvsplitImpl::CFactory::create(const Infra::CString& type) {
    return new CAvsplitImpl(CParamsAdapter::RevTransStringStreamType(type));
}

Infra::CVersion CAvsplitImpl::getVersion() {
    return componentVersion();
}

bool CAvsplitImpl::put(const void* data, unsigned length) {
    if (length > INT_MAX) return answer(SP_ERROR_PARAMETER);
    auto* bytes = static_cast<unsigned char*>(const_cast<void*>(data));
    return answer(m_spParserImpl.ParseData(bytes, static_cast<int>(length)));
}

bool CAvsplitImpl::get(AttrMap& map, Memory::TSharedPtr<IAvsplitData>& data) {
    SP_FRAME_INFO frame;
    if (int error = m_spParserImpl.GetOneFrame(&frame)) return answer(error);
    data.reset(new CAvsplitDataImpl(CParamsAdapter::TransDataStruct(frame, nullptr, map)));
    return true;
}

bool CAvsplitImpl::clearBuffer() {
    return answer(m_spParserImpl.ClearBuffer());
}

bool CAvsplitImpl::setParam(const char* key, long value) {
    return key && m_spParserImpl.SetParam(key, value) == 1;
}

bool CAvsplitImpl::getParam(const char* key, long& value) {
    if (!key) return false;
    if (std::string_view(key) != "streamtype") return m_spParserImpl.GetParam(key, value) == 1;
    value = CParamsAdapter::TransStreamType(m_spParserImpl.GetStreamType());
    return true;
}

bool CAvsplitImpl::setExtInfo(const char* type, const void* data, unsigned length) {
    return forwardKey(m_spParserImpl, type, data, length);
}

}  // namespace Norvale::Avsplit
