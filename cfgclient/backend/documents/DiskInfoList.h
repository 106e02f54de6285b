#pragma once

#include <map>
#include <string>

#include "platform/kbl/Mutex.h"

namespace zunp_client {

// One disk of the server, as the virtual-disk tool lists it.
class CDiskInfo {
  public:
    enum Section { kNone, kDiskList, kTxvdList };
    static constexpr int kTxvdState = 100;

    virtual ~CDiskInfo() = default;
    CDiskInfo() = default;
    CDiskInfo(const CDiskInfo&) = default;
    CDiskInfo& operator=(const CDiskInfo&) = default;

    bool IsTxvdDisk() const { return m_state == kTxvdState; }  // holds the TXVD file system
    const std::string& GetName() const { return m_name; }
    const std::string& GetPath() const { return m_path; }
    std::string GetSize() const { return m_size; }  // such as "009.00GB"; may be empty
    const int& GetSection() const { return m_section; }

    int SetState(int state) { return m_state = state, 0; }
    int SetName(const char* name) { return m_name = name, 0; }
    int SetPath(const char* path) { return m_path = path, 0; }
    int SetSize(const char* size) { return m_size = size, 0; }
    int SetSection(int section) { return m_section = section, 0; }

  private:
    int m_state = 0;
    std::string m_name;
    std::string m_path;
    std::string m_size;
    int m_section = kNone;
};

// The server's disks by name. Every operation holds the list's lock.
class CDiskInfoList {
  public:
    virtual ~CDiskInfoList() = default;

    // Takes in a listing of the virtual-disk tool; disks that it does not name stay. -1 when
    // the file cannot be read.
    virtual int Load(const char* path);

    int AddDisk(const char* name, const CDiskInfo& disk);  // -1 when the name is taken
    int RemoveDisk(const char* name);
    bool IsTxvdDisk(const char* name);
    int GetDiskList(std::map<std::string, CDiskInfo>& disks);

  private:
    void addLine(std::string line, int section);

    std::map<std::string, CDiskInfo> m_disks;
    kbl::DMutex m_lock;
};

// The percentage that a running format has reached by the tool's output, -1 without that file.
int ParseFormatProgress(const char* path);

}  // namespace zunp_client
