#pragma once

#include <string>
#include <string_view>

namespace zunp_client {

// The leading decimal number of a text, 0 without one; cut to the range of an int.
int toInteger(const char* text);

constexpr int kInteger = 0;     // width of a field that holds a number
constexpr int kUnlimited = -1;  // width of a text of any length

// One value of a document, held as text. It goes to the file only when a caller has changed it:
// whatever else the file holds, or lacks, stays as it is. A text has to be shorter than the
// field's width; one that is not leaves the field empty and the file alone.
class Field {
  public:
    explicit Field(int width) : m_width(width) { beginLoad(); }

    void load(std::string_view text);  // from the file
    void set(std::string_view text);   // from a caller
    void refuse();                     // empties the field for a text that it cannot hold
    void beginLoad();                  // forgets the text: the file may be another server's

    const std::string& text() const { return m_text; }
    int width() const { return m_width; }
    bool isInteger() const { return m_width == kInteger; }
    bool isChanged() const { return m_isChanged; }  // by a caller, since the file was read

  private:
    bool store(std::string_view text);

    int m_width;
    std::string m_text;
    bool m_isChanged = false;
};

}  // namespace zunp_client
