#pragma once

#include <string>

namespace Norvale::ZELK {

// The rules for names of buckets and files.
class CNameChecker {
  public:
    // Splits "bucket/file" at the first slash, or without one at the first backslash.
    static bool parseName(const std::string& path, std::string& bucket, std::string& file);
    static bool checkBucketName(const std::string& bucket);
    static bool checkBucketFileName(const std::string& bucket, const std::string& file);
    // Of characters that fit in 16 bits.
    static bool isUtf8Encoding(const std::string& name);
};

// Both at once; `path` may be null. False leaves a line in the log.
bool parseAndCheckBucketFileName(const char* path, std::string& bucket, std::string& file);

}  // namespace Norvale::ZELK
