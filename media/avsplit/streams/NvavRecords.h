#pragma once

#include <cstdint>
#include <optional>
#include <span>

#include "media/avsplit/include/avsplit.h"

namespace Norvale::Avsplit {

// What the extension records of a frame say besides what they put into its description.
struct NvavRecords {
    struct PayloadCheck {
        uint8_t kind;  // Media::Nav::CheckKind
        uint32_t value;
    };
    std::optional<PayloadCheck> check;
    bool isEncrypted = false;        // the whole payload
    bool hasEncryptedRange = false;  // nEncryptLen bytes of it
};

// Reads the records that lie between a frame's head and its payload, up to one that isn't whole.
// Signature and key of the description point into them.
NvavRecords readNvavRecords(std::span<unsigned char> records, SP_FRAME_INFO& frame);

}  // namespace Norvale::Avsplit
