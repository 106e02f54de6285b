#include "media/avsplit/frontends/StreamAnalyzer.h"

#include <new>

namespace Norvale::Avsplit {
namespace {
constexpr int kLongestUndecided = 20 << 20;  // one frame of the longest
constexpr int kMarkSize = 4;
}  // namespace

int CStreamAnalyzer::Init() {
    int error = m_logicData.Init(m_nBufferSize);
    return error ? error : m_checkData.Init(m_nBufferSize);
}

int CStreamAnalyzer::InitEx(int streamType) {
    m_nStreamType = streamType;
    return Init();
}

void CStreamAnalyzer::Uninit() {
    ClearBuffer();
    m_pStreamAnalyzer.reset();
}

int CStreamAnalyzer::ParseData(unsigned char* data, int length) try {
    m_lsFrame.clear();
    if (int error = m_logicData.JoinData(data, length)) return fail(error);
    if (!m_bChoosedClass) {
        if (int error = m_checkData.JoinData(data, length)) return fail(error);
        if (int error = ChooseAnalyzer()) return fail(error);
    }
    if (!m_pStreamAnalyzer) return SP_SUCCESS;
    m_pStreamAnalyzer->SetExtInfo(m_nEncryptType, m_aesKey.data(),
                                  static_cast<int>(m_aesKey.size()));
    int result = m_pStreamAnalyzer->ParseData(&m_logicData, this);
    return result ? fail(result) : result;
} catch (const std::bad_alloc&) {
    return fail(SP_ERROR_SYSTEM_OUT_OF_MEMORY);
}

int CStreamAnalyzer::FlushBuffer() try {
    if (!m_nStreamType) {
        m_checkData.JoinSaved();
        m_nStreamType = m_creator.GetAnalyType(&m_checkData);
        if (m_nStreamType)
            if (int error = ChooseAnalyzer()) return fail(error);
    }
    if (!m_pStreamAnalyzer) return SP_ERROR_UNGET_STREAM_TYPE;
    return m_pStreamAnalyzer->FlushBuffer(&m_logicData, this);
} catch (const std::bad_alloc&) {
    return fail(SP_ERROR_SYSTEM_OUT_OF_MEMORY);
}

int CStreamAnalyzer::ChooseAnalyzer() {
    if (int error = AnalyzeStreamType()) return error;
    m_bChoosedClass = true;
    m_checkData = {};
    return SP_SUCCESS;
}

int CStreamAnalyzer::AnalyzeStreamType() {
    if (!m_nStreamType) m_nStreamType = m_creator.GetAnalyType(&m_checkData);
    if (!m_nStreamType) return KeepUndecided();

    auto analyzer = CParserCreator::CreateStreamAnalyzer(static_cast<unsigned>(m_nStreamType));
    if (analyzer && analyzer->Init() != 0) return SP_ERROR_SYSTEM_OUT_OF_MEMORY;
    m_pStreamAnalyzer = std::move(analyzer);
    return SP_SUCCESS;
}

// The analyzer will read the input from its beginning, unless that lies too far back or is empty.
int CStreamAnalyzer::KeepUndecided() {
    if (m_logicData.Size() <= kLongestUndecided) {
        m_logicData.SetCurParseIndex(behindLeadingZeros(m_logicData));
    } else {
        m_logicData.SetCurParseIndex(m_logicData.Size() - kMarkSize);
        m_checkData.ClearBuffer();
    }
    return SP_ERROR_UNGET_STREAM_TYPE;
}

int CStreamAnalyzer::OnToldFrame(SP_FRAME_INFO* frame, const Told& told) {
    m_lsFrame.emplace_back(*frame, told);
    return SP_SUCCESS;
}

int CStreamAnalyzer::GetOneFrame(SP_FRAME_INFO* frame, Told* told) {
    if (!frame) return SP_ERROR_PARAMETER;
    if (m_lsFrame.empty()) return SP_ERROR_LIST_EMPTY;
    *frame = m_lsFrame.front().first;
    if (told) *told = m_lsFrame.front().second;
    m_lsFrame.pop_front();
    return SP_SUCCESS;
}

int CStreamAnalyzer::GetRemainData(unsigned char** data, int* size) {
    int result = m_logicData.GetRemainData(data, size);
    return result ? fail(result) : result;
}

int CStreamAnalyzer::ClearBuffer() {
    m_lsFrame.clear();
    m_logicData.ClearBuffer();
    if (m_pStreamAnalyzer) m_pStreamAnalyzer->ClearInsideMemory();
    return SP_SUCCESS;
}

// Parameters live in the analyzer. A given type has one before any data has come.
bool CStreamAnalyzer::HaveAnalyzer() {
    if (!m_bChoosedClass) {
        int error = m_nStreamType ? ChooseAnalyzer() : SP_ERROR_UNGET_STREAM_TYPE;
        if (error) {
            fail(error);
            return false;
        }
    }
    return m_pStreamAnalyzer != nullptr;
}

int CStreamAnalyzer::GetParam(const char* key, long& value) {
    return HaveAnalyzer() ? m_pStreamAnalyzer->GetParam(key, value) : 0;
}

int CStreamAnalyzer::SetParam(const char* key, long value) {
    return HaveAnalyzer() ? m_pStreamAnalyzer->SetParam(key, value) : 0;
}

int CStreamAnalyzer::SetExtInfo(unsigned type, const unsigned char* key, int length) {
    if (length < 0 || (!key && length)) return SP_ERROR_PARAMETER;
    if (int error = m_aesKey.Init(static_cast<unsigned>(length))) return error;
    m_aesKey.SetData(key, static_cast<unsigned>(length));
    m_nEncryptType = type;
    return SP_SUCCESS;
}

}  // namespace Norvale::Avsplit
