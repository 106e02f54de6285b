#include "storage/messages/Message.h"

#include "platform/infra/Log.h"
#include "storage/protocol/runtime/Log.h"

namespace Norvale::ZELK {

void ErrorStatus::setErrorType(int code) {
    m_isError = -1;
    m_errorType = code;
}

MessageBase::MessageBase(PacketType type, uint16_t cmd, uint32_t bodyLength, uint32_t sequence) {
    m_header.type = type;
    m_header.cmd = cmd;
    m_header.seq = sequence;
    m_header.bodyLength = bodyLength;
}

bool MessageBase::append(const char* data, unsigned int len) {
    if (!data || len == 0) return false;
    if (m_receivedLength == 0 && !startPacket(data, len)) return false;
    if (len > m_expectedLength - m_receivedLength) return false;
    if (data != getSpace()) memcpy(getSpace(), data, len);
    m_receivedLength += len;
    if (m_receivedLength < m_expectedLength) return true;

    m_serialization.setDeserialize(m_received.get(), m_expectedLength);
    return m_header.Deserialize(m_serialization) && readBody(m_serialization);
}

bool MessageBase::startPacket(const char* data, unsigned int len) {
    ProtoHeader header;
    if (len < sizeof header) return false;
    memcpy(&header, data, sizeof header);
    if (header.type != m_header.type || header.cmd != m_header.cmd) return false;
    m_expectedLength = header.bodyLength + sizeof header;
    m_received = newPacketBuffer(m_expectedLength);
    return true;
}

char* MessageBase::getData() {
    int length = 0;
    if (m_isFinal) return m_serialization.getSerialize(length);
    // Tested before anything is written: a data block refers to the write buffer from then on.
    long size = bodySize();
    if (size > ProtoHeader::kMaxBodyLength) return nullptr;
    m_header.bodyLength = static_cast<uint32_t>(size);
    m_serialization.setSerialize(m_header.length() + size);
    if (!m_header.Serialize(m_serialization) || !writeBody(m_serialization)) return nullptr;
    m_isFinal = isSerializedOnce();
    return m_serialization.getSerialize(length);
}

unsigned int MessageBase::getDataLen() {
    int length = 0;
    m_serialization.getSerialize(length);
    return static_cast<unsigned int>(length);
}

void MessageBase::printPacket() const {
    const MessageText form = text();
    const ErrorStatus* error = errorStatus();
    const unsigned type = m_header.type, cmd = m_header.cmd, bodyLength = m_header.bodyLength;

    if (form.flags & MessageText::kOneLine) {
        if (!isZelkLogPrinted(Infra::logLevelDebug)) return;
        std::ostringstream rest;
        if (!error) printBody(rest, form.details);
        if (error && error->isError())
            rest << "is error:" << +error->isError() << " error type:" << error->getErrorType();
        if (error) rest << '\n';
        int printed = zelkLogDebug("#0, %s: type:%u, cmd:%u seq:%u bodyLength:%u %s", form.name,
                                   type, cmd, m_header.seq, bodyLength, rest.str().c_str());
        if (printed != 0 && error) printDetails();
        return;
    }

    auto log = form.flags & MessageText::kBaseLog ? Infra::logDebug : zelkLogDebug;
    int printed =
        log("%s: type:%u%s cmd:%u seq:%u bodyLength:%u\n", form.name, type,
            form.flags & MessageText::kNoTypeComma ? "" : ",", cmd, m_header.seq, bodyLength);
    if (printed == 0) return;  // the level hides the rest as well

    if (error && !(form.flags & MessageText::kErrorInLine)) {
        const bool always = form.flags & MessageText::kErrorAlways;
        if (always || error->isError() == -1)
            log("is error:%d%serror type:%d\n", error->isError(),
                form.flags & MessageText::kNoErrorComma ? " " : ",", error->getErrorType());
        if (!always && error->isError() == -1) return;
    }
    printDetails();
}

void MessageBase::printDetails() const {
    if (!isZelkLogPrinted(Infra::logLevelDebug)) return;
    const MessageText form = text();
    for (std::string_view rest = form.details; !rest.empty();) {
        size_t end = form.flags & MessageText::kLineEntries ? rest.find('\n') : rest.npos;
        std::string entry(rest.substr(0, end == rest.npos ? end : end + 1));
        rest.remove_prefix(entry.size());

        std::ostringstream out;
        if (form.flags & MessageText::kErrorInLine && errorStatus()->isError() < 0)
            out << "is error:" << +errorStatus()->isError()
                << " error type:" << errorStatus()->getErrorType() << " ";
        printBody(out, entry.c_str());
        zelkLogDebug("%s", out.str().c_str());
    }
}

}  // namespace Norvale::ZELK
