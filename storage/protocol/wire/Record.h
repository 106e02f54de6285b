#pragma once

#include "storage/protocol/wire/DebugText.h"
#include "storage/protocol/wire/Serialization.h"

namespace Norvale::ZELK {

// One field on the wire: an integer of any width, a string, a record or a list of records.
template <class T>
unsigned sizeOfField(const T& field) {
    if constexpr (std::is_integral_v<T>)
        return sizeof(T);
    else if constexpr (std::is_same_v<T, std::string>)
        return sizeOfString(field);
    else if constexpr (requires { field.length(); })
        return field.length();
    else
        return sizeOfVector(field);
}

template <class T>
bool writeField(Serialization& out, const T& field) {
    if constexpr (std::is_integral_v<T>)
        return out.writeInteger(field) == 0;
    else if constexpr (std::is_same_v<T, std::string>)
        return out.writeString(field) == 0;
    else if constexpr (requires { field.Serialize(out); })
        return field.Serialize(out);
    else
        return out.writeVector(field) == 0;
}

template <class T>
bool readField(Serialization& in, T& field) {
    if constexpr (std::is_integral_v<T>)
        return in.readInteger(field) == 0;
    else if constexpr (std::is_same_v<T, std::string>)
        return in.readString(field) == 0;
    else if constexpr (requires { field.Deserialize(in); })
        return field.Deserialize(in);
    else
        return in.readVector(field) == 0;
}

// What all protocol records share. On the wire a record is a 32-bit length that counts
// itself, then the fields; what a newer peer added behind them is skipped.
//
// A record T lists its fields once, in wire order, in `static auto fields(auto& record,
// auto&& visit)`, and names the text that print() fills with them (see printText) in kText.
template <class T>
struct Record {
    unsigned length() const {
        return T::fields(self(),
                         [](const auto&... field) { return (4u + ... + sizeOfField(field)); });
    }

    bool Serialize(Serialization& out) const {
        return out.writeInt32(static_cast<int>(length())) == 0 &&
               T::fields(self(),
                         [&](const auto&... field) { return (writeField(out, field) && ...); });
    }

    bool Deserialize(Serialization& in) {
        const char* start = in.getDeserializeLastPointer();
        int declared = 0;
        if (in.readInt32(&declared) != 0) return false;
        if (!T::fields(self(), [&](auto&... field) { return (readField(in, field) && ...); }))
            return false;
        long consumed = in.getDeserializeLastPointer() - start;
        // A record that claims less than it holds would lead the reader back over its bytes.
        return declared >= consumed && in.skip(static_cast<int>(declared - consumed));
    }

    void print(std::ostringstream& out) const { printAs(out, T::kText); }

  protected:
    void printAs(std::ostringstream& out, const char* text) const {
        T::fields(self(), [&](const auto&... field) {
            printText(out, text, std::initializer_list<TextValue>{TextValue(field)...});
        });
    }

  private:
    const T& self() const { return static_cast<const T&>(*this); }
    T& self() { return static_cast<T&>(*this); }
};

}  // namespace Norvale::ZELK
