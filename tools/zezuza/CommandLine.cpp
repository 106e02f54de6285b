#include "tools/zezuza/CommandLine.h"

#include <string_view>

CommandLine CommandLine::parse(int count, const char* const* arguments) {
    CommandLine line;
    for (int index = 1; index < count; ++index) {
        std::string_view word = arguments[index];
        if (word.size() < 2 || std::string_view("-/\\").find(word[0]) == word.npos) continue;
        auto manage = [&](Action action) {
            line.action = action;
            line.managesService = true;
        };
        switch (word[1]) {
            case 'd':
                line.action = Action::Console;
                return line;
            case 'f':
                line.action = Action::Faceless;
                return line;
            case 'i':
                manage(Action::Install);
                break;
            case 'u':
                manage(Action::Uninstall);
                break;
            case 's':
                manage(Action::Start);
                break;
            case 'e':
                manage(Action::Stop);
                break;
            case 'l':
            case 'p': {
                // The value is the rest of the word, or the next one. Services need no password
                // here, so it is passed over.
                std::string_view value = word.substr(2);
                if (value.empty() && index + 1 < count) value = arguments[++index];
                if (word[1] == 'l' && !value.empty()) line.account = value;
                break;
            }
            default:
                break;
        }
    }
    return line;
}
