#include "storage/protocol/wire/DebugText.h"

#include <cstdlib>
#include <cstring>

namespace Norvale::ZELK {

void printText(std::ostringstream& out, const char* text, std::span<const TextValue> values) {
    size_t next = 0;
    while (const char* brace = strchr(text, '{')) {
        out.write(text, brace - text);
        char* end = const_cast<char*>(brace) + 1;
        if (isdigit(static_cast<unsigned char>(*end))) next = strtoul(end, &end, 10);
        if (next < values.size()) values[next].print(out, *end == 'u');
        if (*end == '-') out.seekp(-1, std::ios_base::end);
        ++next;
        text = strchr(end, '}') + 1;
    }
    out << text;
}

}  // namespace Norvale::ZELK
