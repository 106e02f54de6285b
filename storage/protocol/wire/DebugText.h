#pragma once

#include <cstdint>
#include <initializer_list>
#include <span>
#include <sstream>
#include <string>
#include <type_traits>
#include <vector>

namespace Norvale::ZELK {

// A field as a debug text shows it: numbers in decimal (one byte is a number too), strings
// as they are, records by their own print, lists element by element (strings one to a line).
class TextValue {
  public:
    template <class T>
    explicit TextValue(const T& field) : m_field(&field), m_print(&printField<T>) {}

    void print(std::ostringstream& out, bool asUnsigned) const {
        m_print(out, m_field, asUnsigned);
    }

  private:
    template <class T>
    static void printField(std::ostringstream& out, const void* field, bool asUnsigned) {
        const T& value = *static_cast<const T*>(field);
        if constexpr (std::is_integral_v<T>) {
            if (asUnsigned)
                out << static_cast<uint32_t>(value);
            else
                out << +value;
        } else if constexpr (std::is_same_v<T, std::string>) {
            out << value;
        } else if constexpr (requires { value.begin(); }) {
            for (const auto& element : value) {
                TextValue(element).print(out, false);
                if constexpr (std::is_convertible_v<decltype(element), std::string>) out << '\n';
            }
        } else {
            value.print(out);
        }
    }

    const void* m_field;
    void (*m_print)(std::ostringstream&, const void*, bool);
};

// Writes `text` with the values in the place of its braces: "{}" is the next value, "{2}"
// the one with that index (the next "{}" goes on from there). A "u" before the closing brace
// shows a number widened to 32 bits and without its sign; a "-" lets the text that follows
// replace the value's last character, the line end of a record.
void printText(std::ostringstream& out, const char* text, std::span<const TextValue> values);

// What a record prints.
template <class Record>
std::string textOf(const Record& record) {
    std::ostringstream text;
    record.print(text);
    return text.str();
}

}  // namespace Norvale::ZELK
