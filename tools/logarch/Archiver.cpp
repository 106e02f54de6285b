#include "tools/logarch/Archiver.h"

#include "platform/windows/ChildProcess.h"
#include "platform/windows/ShellOpen.h"
#include "tools/logarch/ArchiveUpdate.h"

using windows::ChildProcess;

namespace {

constexpr char kNoWildcards[] = "-spd";

}  // namespace

std::string Archiver::program() const {
    std::string found = windows::findProgram("7z.exe", m_folder);
    return found.empty() ? windows::findProgram("7zz", m_folder) : found;
}

// True as well when the archive can't be read.
bool Archiver::mayHold(const std::string& archive, const std::string& name) const {
    std::string listing;
    auto code = ChildProcess::run(
        {program(), {"l", "-ba", "-slt", kNoWildcards, archive}, m_folder}, &listing);
    return code != 0 || ("\n" + listing).find("\nPath = " + name + "\n") != listing.npos;
}

bool Archiver::add(const std::string& archive, const std::string& name, const LogFile& log) const {
    // 7-Zip would replace an entry of the same name, and its log is gone by now.
    if (name.find('\n') != name.npos) return false;  // listed as another name
    ArchiveUpdate update(archive);
    if (!update.mayWrite() || (update.hasOld() && mayHold(archive, name))) return false;
    // Leaves the old archive as it is, and writes a new one with all that it holds.
    windows::Launch launch{program(),
                           {"a", kNoWildcards, "-u-", "-u!" + update.path(), "-si" + name, archive},
                           m_folder};
    launch.silent = true;
    launch.input = log.descriptor();
    return ChildProcess::run(launch) == 0 && update.commit(log.status());
}
