#pragma once

#include <string>

namespace Norvale::ZELK {

// Names that are given anew need whole characters. Those that exist may lack bytes, as they were
// taken once, and have to stay within reach.
enum class NameUse { New, Existing };

// The rules for names of buckets and files.
class CNameChecker {
  public:
    // Splits "bucket/file" at the first slash, or without one at the first backslash.
    static bool parseName(const std::string& path, std::string& bucket, std::string& file);
    static bool checkBucketName(const std::string& bucket, NameUse use);
    static bool checkBucketFileName(const std::string& bucket, const std::string& file,
                                    NameUse use);
    // Of characters that fit in 16 bits.
    static bool isUtf8Encoding(const std::string& name, NameUse use);
};

// Both at once; `path` may be null, and its bucket exists. False leaves a line in the log.
bool parseAndCheckBucketFileName(const char* path, std::string& bucket, std::string& file,
                                 NameUse use);

}  // namespace Norvale::ZELK
