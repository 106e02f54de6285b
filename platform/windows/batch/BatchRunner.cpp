#include "platform/windows/batch/BatchRunner.h"

#include <stdio.h>
#include <stdlib.h>
#include <string.h>
#include <strings.h>
#include <unistd.h>

#include <algorithm>
#include <charconv>
#include <chrono>
#include <filesystem>
#include <memory>
#include <stdexcept>
#include <thread>

#include "platform/windows/Paths.h"
#include "platform/windows/ShellOpen.h"
#include "platform/windows/batch/BatchScript.h"

namespace fs = std::filesystem;

namespace windows {
namespace {

using Words = std::vector<std::string>;

[[noreturn]] void failWithErrno(const std::string& what) {
    throw std::runtime_error(what + ": " + strerror(errno));
}

void print(int file, std::string_view text) {
    if (::write(file, text.data(), text.size()) != static_cast<ssize_t>(text.size()))
        failWithErrno("echo");
}

// Programs of this system read their arguments as its paths. An argument is taken for a
// written path when it begins like one and its folder is there; anything else, such as a
// password, passes as it is.
std::string localArgument(const std::string& argument) {
    bool drive = argument.size() > 2 && argument[1] == ':' &&
                 isalpha(static_cast<unsigned char>(argument[0]));
    if (argument.find_first_of("\\/") != (drive ? 2 : 0)) return argument;
    std::string local = localPath(argument);
    fs::path folder = fs::path(local).parent_path();
    std::error_code error;
    return folder.has_relative_path() && fs::is_directory(folder, error) ? local : argument;
}

// The script host, as far as scripts need it: a file with the line "Wscript.Sleep(n)".
int runScriptHost(const Words& words) {
    constexpr std::string_view kSleep = "wscript.sleep(";
    std::string text;
    if (words.size() != 2 || !readFileWhole(words[1], text))
        throw std::runtime_error("wscript: one readable script is needed");
    unsigned milliseconds = 0;
    const char* end = text.data() + text.size();
    if (strncasecmp(text.c_str(), kSleep.data(), kSleep.size()) != 0 ||
        *std::from_chars(text.data() + std::min(kSleep.size(), text.size()), end, milliseconds)
                .ptr != ')')
        throw std::runtime_error("wscript: only Wscript.Sleep(n) is supported");
    std::this_thread::sleep_for(std::chrono::milliseconds(milliseconds));
    return 0;
}

// `words` are the program and its arguments.
int runProgram(const Words& words, const std::string& folder, bool wait, int output) {
    if (strcasecmp(words[0].c_str(), "wscript.exe") == 0) return runScriptHost(words);
    Launch launch;
    launch.program = findProgram(words[0], ".");
    if (launch.program.empty()) throw std::runtime_error("there is no program " + words[0]);
    std::transform(words.begin() + 1, words.end(), std::back_inserter(launch.arguments),
                   localArgument);
    launch.folder = folder;
    launch.output = output;
    useBatchRunner(launch);
    std::optional<ChildProcess> child = ChildProcess::start(launch);
    if (!child) failWithErrno(launch.program);
    return wait ? child->wait() : 0;
}

// start ["title"] [/w] [/d folder] program argument...
int start(const std::string& text, int output) {
    Words words = splitArguments(text);
    size_t next = text.find_first_not_of(" \t");
    auto word = words.begin();
    if (next != text.npos && text[next] == '"') ++word;
    bool wait = false;
    std::string folder;
    for (; word != words.end() && word->starts_with('/'); ++word) {
        if (strcasecmp(word->c_str(), "/w") == 0) {
            wait = true;
        } else if (strncasecmp(word->c_str(), "/d", 2) == 0) {
            folder = word->substr(2);
            if (folder.empty() && word + 1 != words.end()) folder = *++word;
        } else {
            throw std::runtime_error("start: " + *word + " is not supported");
        }
    }
    if (word == words.end()) throw std::runtime_error("start: a program is needed");
    return runProgram(Words(word, words.end()), localPath(folder), wait, output);
}

// The rest of the line is one path, blanks included.
void changeFolder(std::string folder) {
    std::erase(folder, '"');
    folder.erase(0, folder.find_first_not_of(" \t"));
    folder.erase(folder.find_last_not_of(" \t") + 1);
    if (chdir(localPath(folder).c_str()) != 0) failWithErrno("cd " + folder);
}

void deleteFiles(const std::string& text) {
    for (const std::string& word : splitArguments(text)) {
        if (strcasecmp(word.c_str(), "/q") == 0) continue;
        if (unlink(localPath(word).c_str()) != 0) failWithErrno("del " + word);
    }
}

void makeFolders(const std::string& text) {
    for (const std::string& word : splitArguments(text))
        if (!createFolders(word)) throw std::runtime_error("md " + word + ": not possible");
}

void echo(const std::string& text, int output) {
    std::string line = text.empty() ? text : text.substr(1);
    if (strcasecmp(line.c_str(), "off") == 0) return;
    print(output < 0 ? STDOUT_FILENO : output, line + (output < 0 ? "\n" : "\r\n"));
}

void setVariable(const std::string& text) {
    size_t begin = text.find_first_not_of(" \t");
    size_t equals = text.find('=');
    if (begin == text.npos || equals == text.npos || equals <= begin)
        throw std::runtime_error("set: NAME=value is needed");
    std::string name = text.substr(begin, equals - begin);
    // Names have no letter case there; programs of this system look for capitals.
    std::transform(name.begin(), name.end(), name.begin(), ::toupper);
    setenv(name.c_str(), text.c_str() + equals + 1, 1);
}

void pause() {
    if (!isatty(STDIN_FILENO)) return;
    print(STDOUT_FILENO, "Press Enter to continue . . . ");
    for (char key = 0; key != '\n' && read(STDIN_FILENO, &key, 1) == 1;) continue;
}

int run(const BatchCommand& command, int output) {
    switch (command.verb) {
        case BatchVerb::Run:
            return runProgram(splitArguments(command.text), {}, true, output);
        case BatchVerb::Start:
            return start(command.text, output);
        case BatchVerb::ChangeFolder:
            changeFolder(command.text);
            break;
        case BatchVerb::Delete:
            deleteFiles(command.text);
            break;
        case BatchVerb::Echo:
            echo(command.text, output);
            break;
        case BatchVerb::MakeFolders:
            makeFolders(command.text);
            break;
        case BatchVerb::Pause:
            pause();
            break;
        case BatchVerb::Set:
            setVariable(command.text);
            break;
    }
    return 0;
}

struct CloseFile {
    void operator()(FILE* file) const { fclose(file); }
};

int runLine(const BatchCommand& command) {
    if (command.output.empty()) return run(command, -1);
    std::unique_ptr<FILE, CloseFile> file(fopen(localPath(command.output).c_str(), "we"));
    if (!file) failWithErrno(command.output);
    return run(command, fileno(file.get()));
}

}  // namespace

int runBatch(std::string_view script) {
    std::vector<BatchCommand> commands;
    try {
        commands = parseBatch(script);
    } catch (const std::runtime_error& error) {
        fprintf(stderr, "%s\n", error.what());
        return 1;
    }
    int result = 0;
    for (const BatchCommand& command : commands) {
        int code = 1;
        try {
            code = runLine(command);
        } catch (const std::runtime_error& error) {
            fprintf(stderr, "%s\n", error.what());
        }
        if (code != 0) result = code;
    }
    return result;
}

}  // namespace windows
