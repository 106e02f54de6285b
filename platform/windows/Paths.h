#pragma once

#include <string>
#include <string_view>

// Paths keep their written form, with backslashes, everywhere inside the programs.
// They become paths of this system only where a file, folder or program is opened.
namespace windows {

// "\" to "/"; a leading "X:" is dropped; each component that does not exist as it is
// written is replaced by one that differs only in letter case, when there is one.
std::string localPath(std::string_view path);

// The same for a program: without the ".exe" when only that file exists.
std::string localProgram(std::string_view path);

// The position of the last "\" or "/", or npos.
size_t lastSeparator(std::string_view path);

// The folder of the running program, without a separator at its end.
std::string programFolder();

// Creates the folder and its parents; true when it exists afterwards.
bool createFolders(std::string_view path);

// Replaces a file's content as a whole: readers see the old bytes or the new ones, never
// a part. Keeps the access rights. A file that may not be written is left alone: false.
bool writeFileWhole(std::string_view path, std::string_view content);

// The file's bytes; false when it cannot be read to its end.
bool readFileWhole(std::string_view path, std::string& content);

}  // namespace windows
