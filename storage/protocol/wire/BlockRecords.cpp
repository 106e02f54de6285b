#include "storage/protocol/wire/BlockRecords.h"

#include <tuple>

namespace Norvale::ZELK {
namespace {

auto key(const BlockIndex& index) {
    return std::tie(index.fileId, index.objectId, index.blockId);
}

template <class T>
void printEach(std::ostringstream& out, const char* title, const std::vector<T>& records) {
    for (const T& record : records) {
        out << title;
        record.print(out);
    }
}

}  // namespace

bool BlockIndex::operator<(const BlockIndex& other) const {
    return key(*this) < key(other);
}
bool BlockIndex::operator==(const BlockIndex& other) const {
    return key(*this) == key(other);
}

void LocatedObject::print(std::ostringstream& out) const {
    printAs(out,
            "file id:{} object id:{} block num:{} offset of file:{} object size:{} object status:{}"
            " file dataNum:{} file parityNum:{} file ECType:{} file pieceSize:{}\n");
    out << (blocks.empty() ? "iblock info:empty\n" : "iblock info:\n");
    printEach(out, "", blocks);
}

void LocatedObjects::print(std::ostringstream& out) const {
    printAs(out, "file length:{} under construction:{}\n");
    printEach(out, "object :\n", objects);
}

void BlockTargetPair::print(std::ostringstream& out) const {
    printEach(out, "block index:\n", blockIndexes);
    printEach(out, "block location:\n", locations);
    out << "object :\n";
    object.print(out);
}

}  // namespace Norvale::ZELK
