#include "media/avremux/components/FileToFile.h"
#include "media/avremux/components/StreamToFile.h"
#include "media/avremux/components/StreamToStream.h"

void initAvremuxComponentLibrary() {
    using namespace Norvale;
    static Avremux::CStreamToStream::CFactory streamToStream;
    static Avremux::CStreamToFile::CFactory streamToFile;
    static Avremux::CFileToFile::CFactory fileToFile;
    // The apostrophe is that of GBK, in which all texts of the table are.
    Infra::setErrorMessage(SCERR_InvalidHandle, "Can\xA1\xAFt Create Handle, seriously");
    Infra::setErrorMessage(SCERR_FileOpen, "Can\xA1\xAFt Open File, seriously");
    Infra::setErrorMessage(SCERR_Param, "Input Param Error, normal");
    Infra::setErrorMessage(SCERR_NoOutPut, "Can\xA1\xAFt Get Packet, skip");
}
