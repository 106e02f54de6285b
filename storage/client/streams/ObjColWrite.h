#pragma once

#include <map>
#include <string>
#include <vector>

#include "storage/client/streams/ObjColBase.h"
#include "storage/client/streams/WriteBuffer.h"

namespace Norvale::ZELK {

// Writes a collection from its end on. write() copies what there is room for and never waits for
// the network; full strips go to the current object, and the next object is asked for while the
// current one fills. Only sync and close wait, for the acknowledgements of the data nodes.
class CObjColWrite final : public CObjColBase {
  public:
    explicit CObjColWrite(Setup setup);
    ~CObjColWrite() override { close(); }

    bool isValid() const override;
    // Sent with the next strip. False when the key waits to be sent already; its value stays.
    bool setDataAttr(const char* key, uint16_t keyLength, const char* value,
                     uint16_t valueLength) override;
    // The number of bytes taken: fewer than `length`, also none, when the cache is full.
    int write(const char* buffer, uint32_t length) override;
    bool sync() override;  // until every full strip is stored; a part of one waits for close
    int read_and_try(char*, uint32_t, bool) override { return failed(kErrorMode); }
    int sync_read(char*, uint32_t) override { return failed(kErrorMode); }
    bool seek(int64_t, ObjectCollectionLocation) override { return failed(kErrorMode) == 0; }
    int64_t tell() const override;
    bool close() override;  // what was stored counts, also when this returns false
    bool stat(ObjectCollectionStat& stat) override;

  private:
    enum Progress { kFailed = -1, kGoesOn = 0, kNothingLeft = 1 };

    void setCacheSize(uint32_t slots) override { m_cache.setSize(slots); }
    bool isQuiet() const { return m_ack_strip == 0 && !m_getObjCallBackFlag; }
    void waitForOthers(Lock& lock);

    void writeInside();
    Progress writeStrips();
    void writeLeft();
    bool appendObject(const std::vector<DataPiece*>& strip);
    void sendAllDataAttr();

    Progress queryObjLeftSpace(uint32_t& left);
    int allocObject();
    void allocObjectIfSatisfy();
    bool getObject();
    void getObjectCallback(ObjectPtr object, int result);
    void switchObject(ObjectPtr object);
    void IOCallback(int length);
    void handleError();
    bool reportLastObjectInfo(uint64_t length);

    CWriteBuffer m_cache;
    uint32_t m_ack_strip = 0;      // strips that the object has not acknowledged
    uint32_t m_bytesInObject = 0;  // given to the current object, with what it held before
    uint64_t m_putLength = 0;      // taken from the caller
    uint64_t m_sentLength = 0;     // given to objects
    bool m_isClosing = false;      // close has been called
    bool m_isTailWritten = false;
    std::map<std::string, std::string> m_attributes;  // not given to an object yet
};

}  // namespace Norvale::ZELK
