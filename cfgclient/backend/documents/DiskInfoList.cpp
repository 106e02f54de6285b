#include "cfgclient/backend/documents/DiskInfoList.h"

#include <cstdlib>
#include <sstream>

#include "platform/windows/Paths.h"

namespace zunp_client {
namespace {

// The size at the end of a raw disk's line, "name<tab>path (9.00GB)". False for a disk that
// is not offered: one without a size, or of less than 9 GB.
bool readSize(const std::string& line, std::string& size) {
    size_t unit = line.rfind('B');
    if (unit == std::string::npos) return false;
    char letter = unit > 0 ? line[unit - 1] : '\0';
    if (letter == 'M') return false;
    if (letter != 'G') return true;  // terabytes
    size_t bracket = line.find('(');
    if (bracket == std::string::npos || bracket + 1 == line.size()) return false;
    size = line.substr(bracket + 1, line.size() - bracket - 2);
    if (size.size() == 6) size = "00" + size;
    return size >= "009.00GB";
}

}  // namespace

int CDiskInfoList::Load(const char* path) {
    std::string text;
    if (!windows::readFileWhole(path, text)) return -1;
    int section = CDiskInfo::kNone;
    std::istringstream stream(text);
    for (std::string line; std::getline(stream, line);) {
        if (line.ends_with('\r')) line.pop_back();
        if (line.find("[[Disk List]]") != std::string::npos)
            section = CDiskInfo::kDiskList;
        else if (line.find("[[TXVD List]]") != std::string::npos)
            section = CDiskInfo::kTxvdList;
        else if (line.find("[Disk Path]") == std::string::npos && section != CDiskInfo::kNone)
            addLine(line, section);
    }
    return 0;
}

void CDiskInfoList::addLine(std::string line, int section) {
    std::string size;
    if (section == CDiskInfo::kDiskList && !readSize(line, size)) return;

    line = line.substr(0, line.find(' '));
    size_t begin = line.find_first_not_of('\t');
    if (begin == std::string::npos) return;
    size_t tab = line.find('\t', begin);
    std::string name = line.substr(begin, tab - begin);

    kbl::DMutexGuard guard(m_lock);
    CDiskInfo& disk = m_disks[name];
    disk.SetName(name.c_str());
    disk.SetPath(tab == std::string::npos ? "" : line.c_str() + tab + 1);
    disk.SetSection(section);
    disk.SetState(section == CDiskInfo::kTxvdList ? CDiskInfo::kTxvdState : 0);
    if (section == CDiskInfo::kDiskList) disk.SetSize(size.c_str());
}

int CDiskInfoList::AddDisk(const char* name, const CDiskInfo& disk) {
    kbl::DMutexGuard guard(m_lock);
    return m_disks.emplace(name, disk).second ? 0 : -1;
}

int CDiskInfoList::RemoveDisk(const char* name) {
    kbl::DMutexGuard guard(m_lock);
    m_disks.erase(name);
    return 0;
}

bool CDiskInfoList::IsTxvdDisk(const char* name) {
    kbl::DMutexGuard guard(m_lock);
    auto disk = m_disks.find(name);
    return disk != m_disks.end() && disk->second.IsTxvdDisk();
}

int CDiskInfoList::GetDiskList(std::map<std::string, CDiskInfo>& disks) {
    kbl::DMutexGuard guard(m_lock);
    disks = m_disks;
    return 0;
}

int ParseFormatProgress(const char* path) {
    std::string text;
    if (!windows::readFileWhole(path, text)) return -1;
    struct {
        const char* title;
        int percent;
    } phases[] = {
        {"Writing block info", 0}, {"Writing block description", 0}, {"Writing header", 0}};

    // The tool writes each update over the last one, so that they end in a carriage return.
    std::istringstream stream(text);
    for (std::string update; std::getline(stream, update, '\r');) {
        for (auto& phase : phases) {
            size_t title = update.rfind(phase.title);
            if (title == std::string::npos) continue;
            size_t bracket = update.find('(', title);
            if (update.find('%', bracket) == std::string::npos) continue;  // not written yet
            phase.percent = atoi(update.c_str() + bracket + 1);
        }
    }
    return (phases[0].percent + phases[2].percent) / 2;
}

}  // namespace zunp_client
