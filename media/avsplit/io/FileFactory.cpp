#include "media/avsplit/io/FileFactory.h"

#include <string_view>

#include "media/avsplit/io/SPFile.h"
#include "media/avsplit/io/ZELKFile.h"

namespace Norvale::Avsplit {

IFileManipPtr CFileFactory::createFileManipObj(const char* name, OPEN_MODE mode) {
    IFileManipPtr file;
    URLInfo url;
    if (name && !std::string_view(name).starts_with(kZelkPrefix))
        file = std::make_shared<CSPFile>();
    else if (name && mode == READ_ONLY && ParseUrl(name, url))
        file = std::make_shared<CZELKFile>(url);
    if (file && file->OpenFile(name, mode)) return file;
    return std::make_shared<CNullFileManip>();
}

}  // namespace Norvale::Avsplit
