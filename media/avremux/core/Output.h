#pragma once

#include <atomic>
#include <string>

#include "media/avpack/include/sg_api.h"
#include "media/avremux/include/avremux.h"
#include "platform/infra/File.h"

namespace Norvale::Avremux {

// Where the bytes of a conversion go.
class IOutput {
  public:
    virtual ~IOutput() = default;

    // A piece that could not be written has no size afterwards.
    void write(Avpack::SGOutputData& piece) {
        ++m_pieces;
        put(piece);
    }
    int64_t pieces() const { return m_pieces; }
    // What follows begins another file. False when that can't be opened.
    virtual bool beginNext() { return true; }
    virtual void close() {}

    // Something could not be written. No more frames are to come, only what ends the output.
    bool isBroken() const { return m_isBroken; }
    // A frame had no more place in the file's format. What follows may have.
    void tellLoss() { m_hasLoss = true; }
    bool isComplete() const { return !m_isBroken && !m_hasLoss; }

  protected:
    virtual void put(Avpack::SGOutputData& piece) = 0;

    std::atomic<bool> m_isBroken = false;  // atomic for who asks for the index meanwhile

  private:
    int64_t m_pieces = 0;
    bool m_hasLoss = false;
};

class PacketOutput final : public IOutput {
  public:
    PacketOutput(pfSCPacketsCallback callback, void* user) : m_cbPacket(callback), m_pUser(user) {}
    void close() override { m_cbPacket = nullptr; }

  private:
    void put(Avpack::SGOutputData& piece) override;

    pfSCPacketsCallback m_cbPacket;
    void* const m_pUser;
};

using pFileDataCallback = void (*)(unsigned char* data, int length, int64_t offset,
                                   int64_t offsetType, void* user);

// Gives the pieces of a file, with their places, to a procedure. The places of a next file begin at
// 0 again.
class ProcOutput final : public IOutput {
  public:
    ProcOutput(pFileDataCallback callback, void* user) : m_cbFile(callback), m_pUser(user) {}

  private:
    void put(Avpack::SGOutputData& piece) override;

    const pFileDataCallback m_cbFile;
    void* const m_pUser;
};

class FileOutput final : public IOutput {
  public:
    explicit FileOutput(const std::string& path);
    bool isOpen() { return m_fWrite.isOpen(); }
    bool beginNext() override;  // behind clip.mp4 come clip_1.mp4, clip_2.mp4 and so on
    void close() override { m_fWrite.close(); }

  private:
    void put(Avpack::SGOutputData& piece) override;

    std::string m_saveFile;  // without the extension
    std::string m_extName;   // with its dot
    int m_nFileCount = 0;
    Infra::CLfsFile m_fWrite;
    uint64_t m_end = 0;  // of what was written whole
};

}  // namespace Norvale::Avremux
