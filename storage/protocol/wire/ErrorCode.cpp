#include "storage/protocol/wire/ErrorCode.h"

namespace Norvale::ZELK {
namespace {

struct ErrorText {
    int code;
    const char* text;
};

// clang-format off
constexpr ErrorText kErrorTexts[] = {
    // Client library
    {-10000, "ZELK is failed"},
    {-10001, "File is end"},
    {-10002, "File is invalid"},
    {-10003, "parameter is error"},
    {-10004, "Mode is error"},
    {-10005, "operation is unsupported"},
    {-10006, "Offset is invalid"},
    {-10007, "The number of client exceeds the limit"},
    {-10008, "ZELK is not empty"},
    {-10009, "bucket is not invalid"},
    {-10010, "Network error, client communicate with mds exception"},
    {-10011, "Client internal error"},
    {-10012, "dn error limit"},
    {-10013, "client not ready"},
    {-10014, "erasure code error"},
    {-10015, "metadata error"},
    {-10016, "communicate catalogserver error"},
    {-10017, "small file size limited"},
    {-10018, "file have been truncated"},
    {-10019, "outof file range"},
    {-10020, "containers limited"},
    {-10021, "Network error, client communicate with datanode exception"},
    {-10022, "local system fd limited"},
    // Network
    {-20000, "address error"},
    {-20001, "network error"},
    {-20002, "bind failed"},
    {-20003, "accept error"},
    {-20004, "connect error"},
    {-20005, "connect time out"},
    {-20006, "message parse error"},
    {-20007, "wait response time out"},
    {-20008, "message not support"},
    // Local files
    {-30000, "open file error"},
    {-30001, "read file error"},
    {-30002, "write file error"},
    {-30003, "file already used"},
    {-30004, "link file error"},
    {-30005, "unlink file error"},
    {-30006, "close file error"},
    {-30007, "file system error"},
    {-30008, "stat file error"},
    {-30009, "make dir error"},
    {-30010, "access dir error"},
    {-30011, "mount error"},
    {-30012, "invalid fd"},
    {-30013, "seek file error"},
    {-30014, "sync file error"},
    {-30015, "Too many open files"},
    // Object collections, objects and buckets
    {-40000, "object collections num limited"},
    {-40001, "The size of ObjectCollection is too large"},
    {-40002, "object collection type not support"},
    {-40003, "ECRlue is not supported"},
    {-40004, "object collection mode not support"},
    {-40005, "object collection busy"},
    {-40006, "object collection not writing"},
    {-40007, "object collection exists"},
    {-40008, "object collection not exists"},
    {-40009, "object collection lease not exists"},
    {-40010, "object number limited"},
    {-40011, "handling objects limited"},
    {-40012, "object construction timeout"},
    {-40013, "File doesn't exist"},
    {-40014, "The resource of datanode is poor"},
    {-40015, "object bucket not exists"},
    {-40016, "object bucket not empty"},
    {-40017, "Bucket is busy"},
    {-40018, "The number of zelkFiles exceeds the limit"},
    {-40019, "system capacity poor"},
    {-40020, "object bucket exists"},
    {-40021, "DN resource not ready"},
    {-40022, "DN iptable is not set"},
    {-40023, "Too many open files"},
    {-40024, "Too many zero length files"},
    // Metadata server
    {-50000, "version not support"},
    {-50001, "parse image error"},
    {-50002, "parse editlog error"},
    {-50003, "session exists"},
    {-50004, "cluster id error"},
    {-50005, "datanode id error"},
    {-50006, "system info broken"},
    {-50007, "exec shell error"},
    {-50008, "parse shell error"},
    {-50009, "parse system resource error"},
    {-50010, "pointer null"},
    {-50011, "HAX id error"},
    {-50012, "HA open file error"},
    {-50013, "HA offset error"},
    {-50014, "HA read error"},
    {-50015, "HA write error"},
    {-50016, "HA get file error"},
    {-50017, "HA rename error"},
    {-50018, "HA subscibe editlog error"},
    {-50019, "HA resubscibe editlog error"},
    {-50020, "Parse config error"},
    {-50021, "Config item not exist"},
    {-50022, "Config item invalid"},
    {-50023, "Datanode deleting"},
    // Users, permissions and limits
    {-60000, "The user is not exists"},
    {-60001, "The password is wrong"},
    {-60002, "DN permission denied"},
    {-60003, "Client name invalid"},
    {-60006, "Mds state unallowed"},
    {-60007, "The user is exists already"},
    {-60008, "The user name is not correct"},
    {-60009, "The permission is denied"},
    {-60010, "The bucket num is limited"},
    {-60011, "The bucket num is more than quota"},
    {-60012, "The bucket capacity is more than quota"},
    {-60013, "Can not remove the user before clear user bucket"},
    {-60014, "Net Band width limited"},
    {-60015, "Disk IO Band width limited"},
    // Data nodes and blocks
    {-70000, "block already prepared"},
    {-70001, "block not prepared"},
    {-70002, "block index exists"},
    {-70003, "block index not exists"},
    {-70004, "block size limited"},
    {-70005, "write offset error"},
    {-70006, "read offset error"},
    {-70007, "alloc block error"},
    {-70008, "block index invalid"},
    {-70009, "volume list empty"},
    {-70010, "all volume space poor"},
    {-70011, "datanode is exiting"},
    {-70012, "update block stat error"},
    {-70013, "block size not allowed"},
    {-70014, "block exception closed"},
    {-70015, "attribute key not exists"},
    {-70016, "blocks num limited"},
    {-70017, "volume is initializing"},
    {-70018, "Block recovery error"},
    {-70019, "Block checksum error"},
    // Catalog service
    {-80001, "file name is invalid"},
    {-80002, "file does not exist"},
    {-80003, "file exists"},
    {-80004, "bucket does not exist"},
    {-80005, "bucket exists"},
    {-80006, "Bucket is not empty"},
    {-80007, "bucket name invalid"},
    {-80008, "file does not exist"},
    {-80009, "catalogServer is error"},
    {-80010, "meta service not matching"},
    {-80011, "file num limited"},
};
// clang-format on

thread_local int t_lastError = 0;

}  // namespace

zelk_error_map_t::zelk_error_map_t() {
    for (const ErrorText& error : kErrorTexts) insert_pair(error.code, error.text);
}

void zelk_error_map_t::insert_pair(int code, std::string text) {
    m_texts.emplace(code, std::move(text));
}

const char* zelk_error_map_t::find(int code) const {
    auto found = m_texts.find(code);
    return found == m_texts.end() ? "" : found->second.c_str();
}

const char* errorcode2msg(int code) {
    static const zelk_error_map_t table;
    return table.find(code);
}

void CError::setLastError(int code) {
    t_lastError = code;
}
int CError::getLastError() {
    return t_lastError;
}

}  // namespace Norvale::ZELK
