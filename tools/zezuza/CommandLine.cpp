#include "tools/zezuza/CommandLine.h"

#include <string_view>

const char kSwitches[] =
    R"(zezuza keeps the programs of its config.ini running. It needs one of these switches:
  -d  run in the terminal
  -f  run without a terminal and a tray icon, and go on when the user logs off
  -i  install the service; with -l USER: to run as that user
  -u  stop and remove the service
  -s  start the service
  -e  end the service
)";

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
