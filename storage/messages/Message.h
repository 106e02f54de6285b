#pragma once

#include "storage/messages/BodyField.h"
#include "storage/protocol/transport/PacketBase.h"

namespace Norvale::ZELK {

// The two fields with which a response begins: -1 and a storage error code when the server
// failed, else zeros.
class ErrorStatus {
  public:
    void setErrorType(int code);
    int8_t isError() const { return m_isError; }
    int getErrorType() const { return m_errorType; }

    static auto fields(auto& s, auto&& visit) { return visit(s.m_isError, s.m_errorType); }

  private:
    int8_t m_isError = 0;
    int m_errorType = 0;
};

// How a message shows itself in the debug log: a first line with its name and header, the
// error line of a response, then the details. Without flags the error line stands in the
// place of the details, when isError is -1.
struct MessageText {
    enum Flag {
        kErrorAlways = 1,   // the error line comes always, and before the details
        kErrorInLine = 2,   // a negative isError begins the line of the details
        kNoTypeComma = 4,   // the first line has no comma behind the type
        kNoErrorComma = 8,  // the error line has no comma
        kLineEntries = 16,  // each line of the details is a log entry of its own
        kOneLine = 32,      // the first line also holds the details, or the error of a response
        kBaseLog = 64,      // goes to the log of the base runtime
    };

    const char* name;
    const char* details = "";  // printText fills it with the fields of the body
    int flags = 0;
};

// The half that all messages share: collects received bytes, makes the bytes of a packet,
// prints. The body is known to the classes below.
class MessageBase : public CPacketBase {
  public:
    bool append(const char* data, unsigned int len) override;
    char* getSpace() override { return m_received.get() + m_receivedLength; }
    char* getData() override;
    unsigned int getDataLen() override;
    void printPacket() const override;

  protected:
    MessageBase(PacketType type, uint16_t cmd, uint32_t bodyLength, uint32_t sequence);

    virtual long bodySize() const = 0;
    virtual bool writeBody(Serialization& out) = 0;
    virtual bool readBody(Serialization& in) = 0;
    virtual void printBody(std::ostringstream& out, const char* details) const = 0;

    virtual MessageText text() const = 0;
    virtual const ErrorStatus* errorStatus() const = 0;  // null in messages without one

    // True where a body carries bulk data: the first getData() makes the bytes for good.
    virtual bool isSerializedOnce() const { return false; }

  private:
    bool startPacket(const char* data, unsigned int len);
    void printDetails() const;

    Serialization m_serialization;
    PacketBuffer m_received;  // the whole packet, header included
    uint32_t m_receivedLength = 0;
    uint32_t m_expectedLength = 0;
    bool m_isFinal = false;
};

// Wraps a last field that older peers leave out.
template <class Field>
struct Optional : Field {
    static constexpr bool kOptional = true;
};

// A message with its body. Fields are the classes of Fields.h, or others like them, in wire
// order; the message has the accessors of all of them. A field is a `value`, or lists several
// in fields(). kBodyLength is what the header says until the message is first serialised.
template <PacketType kType, uint16_t kCmd, uint32_t kBodyLength, class... Fields>
class Message : public MessageBase, public Fields... {
  public:
    explicit Message(uint32_t sequence = 1) : MessageBase(kType, kCmd, kBodyLength, sequence) {}

  protected:
    long bodySize() const override { return (0L + ... + visit<const Fields>(*this, BodySize())); }
    bool writeBody(Serialization& out) override {
        return (visit<Fields>(*this, BodyWriter{out}) && ...);
    }
    bool readBody(Serialization& in) override {
        return ((isLeftOut<Fields>(in) || visit<Fields>(*this, BodyReader{in})) && ...);
    }
    void printBody(std::ostringstream& out, const char* details) const override {
        std::vector<TextValue> values;
        (visit<const Fields>(*this, BodyTexts{values}), ...);
        printText(out, details, std::span(values).subspan(kHasError ? 2 : 0));
    }
    const ErrorStatus* errorStatus() const override {
        if constexpr (kHasError) return this;
        return nullptr;
    }

  private:
    static constexpr bool kHasError = (std::is_same_v<Fields, ErrorStatus> || ...);

    template <class Field>
    static auto visit(Field& field, auto&& visitor) {
        if constexpr (requires { field.value; })
            return visitor(field.value);
        else
            return Field::fields(field, visitor);
    }

    template <class Field>
    static bool isLeftOut(const Serialization& in) {
        if constexpr (requires { Field::kOptional; }) return in.isDeserializeComplete();
        return false;
    }
};

template <uint16_t kCmd, uint32_t kBodyLength, class... Fields>
using Request = Message<kRequest, kCmd, kBodyLength, Fields...>;

template <uint16_t kCmd, uint32_t kBodyLength, class... Fields>
using Response = Message<kResponse, kCmd, kBodyLength, ErrorStatus, Fields...>;

}  // namespace Norvale::ZELK
