#pragma once

#include <memory>

#include "media/avsplit/framework/AnalyzerInterfaces.h"

namespace Norvale::Avsplit {

// What the library does with one stream type. Types without an analyzer have no makers.
struct Format {
    int streamType;
    SP_PARSE_TYPE parseType;
    std::unique_ptr<IStreamAnalzyer> (*makeStreamAnalyzer)() = nullptr;
    std::unique_ptr<IFileAnalzyer> (*makeFileAnalyzer)() = nullptr;
};

// Null for a type that the library doesn't know.
const Format* findFormat(int streamType);

}  // namespace Norvale::Avsplit
