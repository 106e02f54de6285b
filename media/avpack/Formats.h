#pragma once

#include <memory>
#include <string_view>

#include "media/avpack/core/Package.h"

namespace Norvale::Avpack {

// Which of the ways to a writer a name belongs to.
enum class NameKind { Stream, File };

// The writer for a type of the C interface; null for one that it does not offer.
std::unique_ptr<CPackage> makeWriter(unsigned type, const SGCreateParam* param);

// The writer that a component knows by a name, given all in capitals or all in small letters:
// "TS" of the per-frame packager, "MP4" of the file packager. Null for any other.
std::unique_ptr<CPackage> makeWriter(NameKind kind, std::string_view name);

}  // namespace Norvale::Avpack
