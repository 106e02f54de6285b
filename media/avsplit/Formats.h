#pragma once

#include <array>
#include <memory>
#include <string_view>

#include "media/avsplit/framework/AnalyzerInterfaces.h"

namespace Norvale::Avsplit {

// Makes a format's analyzers; what it has none of is null. An analyzer whose format holds others
// takes what finds them.
struct AnalyzerMakers {
    std::unique_ptr<IStreamAnalyzer> (*stream)(FindAnalyzer) = nullptr;
    std::unique_ptr<IFileAnalyzer> (*file)(FindAnalyzer) = nullptr;
};

// What the library knows of one stream type.
struct Format {
    int streamType;     // SP_STREAM_TYPE
    int componentType;  // the components' number for it
    SP_PARSE_TYPE parseType;
    std::array<std::string_view, 3> names{};  // by which components ask for it
    AnalyzerMakers make{};
};

// Null for a type or name that the library doesn't know.
const Format* findFormat(int streamType);
const Format* findFormat(std::string_view name);

}  // namespace Norvale::Avsplit
