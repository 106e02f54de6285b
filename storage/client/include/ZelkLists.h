#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "ZelkTypes.h"

namespace Norvale::ZELK {

// What listings fill. Copies are deep; an index lies below size(). Used by one thread at a time.

class ZELK_API CFileList {
  public:
    CFileList();
    CFileList(const CFileList& other);
    CFileList& operator=(const CFileList& other);
    ~CFileList();

    int size() const;
    const char* getName(int i) const;  // inside the bucket, or the directory listed
    uint64_t getFileSize(int i) const;
    uint32_t getCTime(int i) const;
    uint32_t getMTime(int i) const;

    void addFile(const std::string& name, uint64_t size, uint32_t ctime, uint32_t mtime);
    void clear();

  private:
    struct FileInfo;
    std::unique_ptr<std::vector<FileInfo>> m_internal;
};

class ZELK_API CNameList {
  public:
    CNameList();
    CNameList(const CNameList& other);
    CNameList& operator=(const CNameList& other);
    ~CNameList();

    int size() const;
    const char* getName(int i) const;
    void addName(const std::string& name);
    void clear();

  private:
    std::unique_ptr<std::vector<std::string>> m_internal;
};

// Where a listing of buckets goes on: the number of its next page, from 1.
class ZELK_API CToken {
  public:
    CToken();
    CToken(const CToken& other);
    CToken& operator=(const CToken& other);
    ~CToken();

    uint32_t beginBucketIndex() const;
    void setBeginBucketIndex(uint32_t index);
    std::string beginBucketName() const;
    void setBeginBucketName(const std::string& name);

  private:
    struct Internal;
    std::unique_ptr<Internal> m_internal;
};

// The erasure layouts that a new file may have.
class ZELK_API CRedundanceCaps {
  public:
    CRedundanceCaps();
    CRedundanceCaps(const CRedundanceCaps& other);
    CRedundanceCaps& operator=(const CRedundanceCaps& other);
    ~CRedundanceCaps();

    int size() const;
    uint32_t getDataNum(int i) const;
    uint32_t getParityNum(int i) const;
    bool setMap(const std::vector<uint32_t>& map);  // each dataNum << 16 | parityNum

  private:
    std::unique_ptr<std::vector<uint32_t>> m_internal;
};

// The regions of an installation. A region is complete when all four of its values were added.
class ZELK_API CRegionList {
  public:
    CRegionList();
    CRegionList(const CRegionList& other);
    CRegionList& operator=(const CRegionList& other);
    ~CRegionList();

    uint32_t size() const;
    std::string getName(uint32_t i) const;
    std::string getNickName(uint32_t i) const;
    std::string getVip(uint32_t i) const;  // the address of the region's catalog
    uint32_t getPort(uint32_t i) const;

    void setName(const std::string& name);
    void setNickName(const std::string& nickName);
    void setVip(const std::string& vip);
    void setPort(uint32_t port);
    void clear();

  private:
    struct Internal;
    std::unique_ptr<Internal> m_internal;
};

}  // namespace Norvale::ZELK
