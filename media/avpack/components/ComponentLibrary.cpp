#include "media/avpack/components/Avpack.h"
#include "media/avpack/components/FilePackage.h"

void initAvpackComponentLibrary() {
    static Norvale::Avpack::CAvpack::CFactory streams;
    static Norvale::Avpack::CFilePackage::CFactory files;
}
