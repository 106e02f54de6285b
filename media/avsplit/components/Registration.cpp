#include "media/avsplit/components/AvsplitImpl.h"
#include "media/avsplit/components/FileParserImpl.h"
#include "platform/component/ComponentTypes.h"
#include "platform/infra/LastError.h"

namespace {

using namespace Norvale;

// In GBK, like all texts of that table; by FuncResult from errorNoError on.
constexpr const char* kErrorTexts[] = {
    // "成功"
    "\xB3\xC9\xB9\xA6",
    // "无效句柄"
    "\xCE\xDE\xD0\xA7\xBE\xE4\xB1\xFA",
    // "码流类型不支持解析"
    "\xC2\xEB\xC1\xF7\xC0\xE0\xD0\xCD\xB2\xBB\xD6\xA7\xB3\xD6\xBD\xE2\xCE\xF6",
    // "内部线程出错"
    "\xC4\xDA\xB2\xBF\xCF\xDF\xB3\xCC\xB3\xF6\xB4\xED",
    // "参数有误"
    "\xB2\xCE\xCA\xFD\xD3\xD0\xCE\xF3",
    // "文件打开出错，可能已被互斥打开"
    "\xCE\xC4\xBC\xFE\xB4\xF2\xBF\xAA\xB3\xF6\xB4\xED\xA3\xAC"
    "\xBF\xC9\xC4\xDC\xD2\xD1\xB1\xBB\xBB\xA5\xB3\xE2\xB4\xF2\xBF\xAA",
    // "文件读取出错"
    "\xCE\xC4\xBC\xFE\xB6\xC1\xC8\xA1\xB3\xF6\xB4\xED",
    // "码流格式有误，无法继续解析"
    "\xC2\xEB\xC1\xF7\xB8\xF1\xCA\xBD\xD3\xD0\xCE\xF3\xA3\xAC"
    "\xCE\xDE\xB7\xA8\xBC\xCC\xD0\xF8\xBD\xE2\xCE\xF6",
    // "内部缓冲溢出"
    "\xC4\xDA\xB2\xBF\xBB\xBA\xB3\xE5\xD2\xE7\xB3\xF6",
    // "系统内存不足"
    "\xCF\xB5\xCD\xB3\xC4\xDA\xB4\xE6\xB2\xBB\xD7\xE3",
};

}  // namespace

void initAvsplitComponentLibrary() {
    static Avsplit::CAvsplitImpl::CFactory streams;
    static Avsplit::CFileParserImpl::CFactory files;
    int code = Component::errorNoError;
    for (const char* text : kErrorTexts) Infra::setErrorMessage(code++, text);
}
