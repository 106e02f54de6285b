#pragma once

#include <algorithm>
#include <cstdint>
#include <memory>
#include <span>
#include <vector>

namespace Norvale::Avsplit {

// The input of a stream analyzer as one array: the bytes kept from earlier blocks, then the
// caller's current block, which is never copied as a whole.
//
// A pass begins with JoinData and reads by index, from 0. SetCurParseIndex keeps the unread rest
// for the next pass; what isn't kept is consumed. Whatever GetData hands out stays where it is,
// readable and unchanged, until the next JoinData or ClearBuffer: storage that grew out of its
// place is kept that long. So frames may be queued while the pass goes on, also across a flush.
class CLogicData {
  public:
    int Init(int size);  // the argument is a caller's wish; storage grows as needed

    int Size() const { return m_kept.size + m_blockSize; }
    // A frame head that claims more than this is not to be believed.
    int MaxSize() const { return 2 << 20; }
    bool IsIndexValid(int index) const { return index >= 0 && index < Size(); }
    bool IsLengthValid(int length) const { return length >= 0 && length <= Size(); }
    bool IsParameterValid(int index, int length) const {
        return IsIndexValid(index) && IsLengthValid(length) && length <= Size() - index;
    }

    // 0 outside the window.
    unsigned char GetByte(int index) const {
        if (!IsIndexValid(index)) return 0;
        return index < m_kept.size ? m_kept.data()[index] : m_block[index - m_kept.size];
    }
    unsigned char operator[](int index) const { return GetByte(index); }
    // `length` bytes in one piece; null when they aren't all in the window.
    unsigned char* GetData(int index, int length);
    // The same for bytes that are to be changed in place: they no longer lie in the caller's block.
    unsigned char* GetOwnData(int index, int length);
    // Big-endian.
    bool GetShortValue(int index, unsigned short& value) const;
    uint32_t GetIntValue(int index) const {  // bytes outside the window are 0
        uint32_t value = 0;
        for (int i = 0; i < 4; ++i) value = value << 8 | GetByte(index + i);
        return value;
    }
    // The bytes from `index` on that lie in one piece as they are, for searches.
    std::span<const unsigned char> GetRun(int index) const;

    // Begins a pass over the saved bytes and the caller's next block.
    int JoinData(unsigned char* block, int length);
    // Begins a pass over the saved bytes alone, behind which no more will come (AtEnd). Unlike
    // JoinData it leaves alone what the pass before handed out.
    void JoinSaved();
    bool AtEnd() const { return m_atEnd; }

    // Keeps everything from `index` on for the next pass; a later call replaces an earlier one.
    int SetCurParseIndex(int index);
    int SaveRemainData(int index) { return SetCurParseIndex(index); }
    // The same where nothing may be left to keep.
    int KeepFrom(int index) {
        if (index < Size()) return SetCurParseIndex(index);
        DropSaved();
        return 0;
    }
    void DropSaved();
    int GetRemainData(unsigned char** data, int* size);

    // Where the current frame and its payload begin; read back as positions in the whole input.
    void SetKeyPos(int64_t streamStart, int64_t frameStart);
    void GetKeyPos(int64_t& streamStart, int64_t& frameStart) const;

    // Notes for the next pass, which move along with the saved bytes; 0 when there are none.
    // Delivered: no frame begins before this index. Searched: the end of the frame that begins
    // the window doesn't lie before this index, so the search goes on here.
    void SetDelivered(int index) { m_delivered = index; }
    int Delivered() const { return m_delivered; }
    void SetSearched(int index) { m_searched = index; }
    int Searched() const { return m_searched; }

    void ClearBuffer();

  private:
    using Storage = std::unique_ptr<unsigned char[]>;
    struct Bytes {
        Storage storage;
        int capacity = 0;
        int head = 0;  // what lies before it is consumed
        int size = 0;

        unsigned char* data() const { return storage.get() + head; }
        void dropFront(int count) { head += count, size -= count; }
        void clear() { head = size = 0; }
    };

    bool append(Bytes& to, const unsigned char* data, int length);
    bool takeFromBlock(int length);
    void freeReplaced();
    void beginPass();

    Bytes m_kept;   // window indices from 0 on
    Bytes m_saved;  // the next pass's kept bytes, unless those lie in m_kept already
    std::vector<Bytes> m_replaced;  // pointers handed out in this pass may lead here
    Bytes m_spare;                  // the largest of them from earlier passes, for the next growth

    unsigned char* m_block = nullptr;  // the caller's; what GetData moved into m_kept is taken off
    int m_blockSize = 0;
    bool m_attached = false;
    bool m_atEnd = false;

    int m_savedFrom = -1;  // -1: nothing is saved
    bool m_savedInPlace = false;
    int m_delivered = 0;
    int m_searched = 0;

    int64_t m_nHasDeletedDataLen = 0;  // input before window index 0
    int64_t m_nFrameStartPos = 0;
    int64_t m_nStreamStartPos = 0;
};

// The first 00 00 01 at or behind `from`; Size() when there is none.
int findStartCode(const CLogicData& window, int from);
// The same for a byte, and for any but 0.
int findByte(const CLogicData& window, int from, unsigned char byte);
int findNonZero(const CLogicData& window, int from);
// Behind the zeros that the window begins with, but for those that may belong to a mark.
inline int behindLeadingZeros(const CLogicData& window) {
    return std::max(0, findNonZero(window, 0) - 3);
}

}  // namespace Norvale::Avsplit
