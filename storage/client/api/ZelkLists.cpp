#include "storage/client/include/ZelkLists.h"

namespace Norvale::ZELK {

// Each list holds one private record; copying copies it.
#define COPIES_ITS_INTERNAL(Class, Record)                                                        \
    Class::Class() : m_internal(std::make_unique<Record>()) {}                                    \
    Class::Class(const Class& other) : m_internal(std::make_unique<Record>(*other.m_internal)) {} \
    Class& Class::operator=(const Class& other) {                                                 \
        if (this != &other) m_internal = std::make_unique<Record>(*other.m_internal);             \
        return *this;                                                                             \
    }                                                                                             \
    Class::~Class() = default;

struct CFileList::FileInfo {
    std::string name;
    uint64_t size;
    uint32_t ctime;
    uint32_t mtime;
};
COPIES_ITS_INTERNAL(CFileList, std::vector<FileInfo>)

int CFileList::size() const {
    return static_cast<int>(m_internal->size());
}
const char* CFileList::getName(int i) const {
    return (*m_internal)[i].name.c_str();
}
uint64_t CFileList::getFileSize(int i) const {
    return (*m_internal)[i].size;
}
uint32_t CFileList::getCTime(int i) const {
    return (*m_internal)[i].ctime;
}
uint32_t CFileList::getMTime(int i) const {
    return (*m_internal)[i].mtime;
}
void CFileList::addFile(const std::string& name, uint64_t size, uint32_t ctime, uint32_t mtime) {
    m_internal->push_back({name, size, ctime, mtime});
}
void CFileList::clear() {
    m_internal->clear();
}

COPIES_ITS_INTERNAL(CNameList, std::vector<std::string>)

int CNameList::size() const {
    return static_cast<int>(m_internal->size());
}
const char* CNameList::getName(int i) const {
    return (*m_internal)[i].c_str();
}
void CNameList::addName(const std::string& name) {
    m_internal->push_back(name);
}
void CNameList::clear() {
    m_internal->clear();
}

struct CToken::Internal {
    std::string beginBucketName;
    uint32_t beginBucketIndex = 1;
};
COPIES_ITS_INTERNAL(CToken, Internal)

uint32_t CToken::beginBucketIndex() const {
    return m_internal->beginBucketIndex;
}
void CToken::setBeginBucketIndex(uint32_t index) {
    m_internal->beginBucketIndex = index;
}
std::string CToken::beginBucketName() const {
    return m_internal->beginBucketName;
}
void CToken::setBeginBucketName(const std::string& name) {
    m_internal->beginBucketName = name;
}

COPIES_ITS_INTERNAL(CRedundanceCaps, std::vector<uint32_t>)

int CRedundanceCaps::size() const {
    return static_cast<int>(m_internal->size());
}
uint32_t CRedundanceCaps::getDataNum(int i) const {
    return (*m_internal)[i] >> 16;
}
uint32_t CRedundanceCaps::getParityNum(int i) const {
    return (*m_internal)[i] & 0xFFFF;
}
bool CRedundanceCaps::setMap(const std::vector<uint32_t>& map) {
    *m_internal = map;
    return true;
}

struct CRegionList::Internal {
    std::vector<uint32_t> ports;
    std::vector<std::string> names, nickNames, vips;
};
COPIES_ITS_INTERNAL(CRegionList, Internal)

uint32_t CRegionList::size() const {
    return static_cast<uint32_t>(m_internal->names.size());
}
std::string CRegionList::getName(uint32_t i) const {
    return m_internal->names[i];
}
std::string CRegionList::getNickName(uint32_t i) const {
    return m_internal->nickNames[i];
}
std::string CRegionList::getVip(uint32_t i) const {
    return m_internal->vips[i];
}
uint32_t CRegionList::getPort(uint32_t i) const {
    return m_internal->ports[i];
}
void CRegionList::setName(const std::string& name) {
    m_internal->names.push_back(name);
}
void CRegionList::setNickName(const std::string& nickName) {
    m_internal->nickNames.push_back(nickName);
}
void CRegionList::setVip(const std::string& vip) {
    m_internal->vips.push_back(vip);
}
void CRegionList::setPort(uint32_t port) {
    m_internal->ports.push_back(port);
}
void CRegionList::clear() {
    *m_internal = {};
}

}  // namespace Norvale::ZELK
