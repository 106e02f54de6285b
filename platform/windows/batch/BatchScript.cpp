#include "platform/windows/batch/BatchScript.h"

#include <ctype.h>

#include <algorithm>
#include <optional>
#include <stdexcept>

#include "platform/windows/ShellOpen.h"

namespace windows {
namespace {

constexpr std::string_view kBlanks = " \t";
constexpr struct {
    std::string_view name;
    BatchVerb verb;
} kVerbs[] = {
    {"cd", BatchVerb::ChangeFolder}, {"del", BatchVerb::Delete},  {"echo", BatchVerb::Echo},
    {"md", BatchVerb::MakeFolders},  {"pause", BatchVerb::Pause}, {"set", BatchVerb::Set},
    {"start", BatchVerb::Start},
};
// To pass over one of these would change what the other lines do.
constexpr std::string_view kUnknown[] = {"call",  "exit",     "for",   "goto", "if",   "popd",
                                         "pushd", "setlocal", "shift", "copy", "move", "ren"};

std::string_view trimmed(std::string_view text) {
    size_t begin = text.find_first_not_of(kBlanks);
    if (begin == text.npos) return {};
    return text.substr(begin, text.find_last_not_of(kBlanks) + 1 - begin);
}

std::string lowerCase(std::string_view text) {
    std::string result(text);
    std::transform(result.begin(), result.end(), result.begin(),
                   [](unsigned char c) { return tolower(c); });
    return result;
}

// "%%" stands for "%". Variables are not known.
std::string withoutPercents(std::string_view line) {
    std::string result;
    for (size_t i = 0; i < line.size(); ++i) {
        result += line[i];
        if (line[i] != '%') continue;
        if (line.substr(i + 1).starts_with('%'))
            ++i;
        else if (line.find('%', i + 1) != line.npos)
            throw std::runtime_error("variables are not supported");
    }
    return result;
}

// The position of the ">" outside quotes, or npos.
size_t findRedirection(std::string_view line) {
    bool quoted = false;
    size_t found = line.npos;
    for (size_t i = 0; i < line.size(); ++i) {
        if (line[i] == '"') quoted = !quoted;
        if (quoted) continue;
        if (std::string_view("&|<^").find(line[i]) != std::string_view::npos ||
            (line[i] == '>' && found != line.npos))
            throw std::runtime_error(std::string("\"") + line[i] + "\" is not supported here");
        if (line[i] == '>') found = i;
    }
    return found;
}

std::optional<BatchCommand> parseLine(std::string_view raw) {
    raw = trimmed(raw);
    while (raw.starts_with('@')) raw = trimmed(raw.substr(1));
    if (raw.empty()) return std::nullopt;
    if (raw[0] == ':' || raw[0] == '(') throw std::runtime_error("this is not supported");

    std::string line = withoutPercents(raw);
    std::string_view rest = line;
    BatchCommand command;
    if (size_t redirection = findRedirection(line); redirection != line.npos) {
        std::vector<std::string> target = splitArguments(rest.substr(redirection + 1));
        if (target.size() != 1 || target[0].empty())
            throw std::runtime_error("one file name must follow \">\"");
        command.output = target[0];
        rest = rest.substr(0, redirection);
        if (trimmed(rest).empty()) throw std::runtime_error("a command must stand before \">\"");
    }

    // "cd\folder" and "cd.." need no blank.
    size_t letters = 0;
    while (letters < rest.size() && isalnum(static_cast<unsigned char>(rest[letters]))) ++letters;
    std::string word = lowerCase(rest.substr(0, letters));
    std::string_view ends = word == "cd" ? " \t\\/.\"" : " \t";
    if (letters == rest.size() || ends.find(rest[letters]) != ends.npos) {
        if (std::find(std::begin(kUnknown), std::end(kUnknown), word) != std::end(kUnknown))
            throw std::runtime_error("\"" + word + "\" is not supported");
        for (const auto& known : kVerbs) {
            if (known.name != word) continue;
            command.verb = known.verb;
            rest.remove_prefix(letters);
        }
    }
    command.text = rest;
    return command;
}

}  // namespace

std::vector<BatchCommand> parseBatch(std::string_view script) {
    std::vector<BatchCommand> commands;
    for (int number = 1; !script.empty(); ++number) {
        std::string_view line = script.substr(0, script.find('\n'));
        script.remove_prefix(std::min(line.size() + 1, script.size()));
        if (line.ends_with('\r')) line.remove_suffix(1);
        try {
            if (auto command = parseLine(line)) commands.push_back(std::move(*command));
        } catch (const std::runtime_error& error) {
            throw std::runtime_error("line " + std::to_string(number) + ": " + error.what());
        }
    }
    return commands;
}

}  // namespace windows
