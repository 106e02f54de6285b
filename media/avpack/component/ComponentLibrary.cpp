#include "media/avpack/component/Avpack.h"
#include "media/avpack/component/FilePackage.h"

void initAvpackComponentLibrary() {
    static Norvale::Avpack::CAvpack::CFactory streams;
    static Norvale::Avpack::CFilePackage::CFactory files;
}
