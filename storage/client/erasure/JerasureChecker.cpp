#include "storage/client/erasure/JerasureChecker.h"

#include <algorithm>
#include <cerrno>
#include <fstream>
#include <iterator>
#include <sstream>

#include "storage/protocol/runtime/Log.h"

namespace Norvale::ZELK {
namespace {

constexpr const char* jerasure_need_caps[] = {"mmx",    "sse",    "sse2",   "ssse3",
                                              "sse4_1", "sse4_2", "pclmul", "avx"};

// Also part of a flag is enough: "pclmulqdq" tells of "pclmul".
bool checkCpuSupportAll(const std::vector<std::string>& flags, size_t number,
                        std::string& message) {
    bool supported = true;
    for (const char* cap : jerasure_need_caps) {
        if (std::any_of(flags.begin(), flags.end(),
                        [cap](const std::string& flag) { return flag.find(cap) != flag.npos; }))
            continue;
        supported = false;
        message += "cpu " + std::to_string(number) + " :";
        for (const std::string& flag : flags) message += flag + " ";
        message += std::string(" not support ") + cap + "\n";
    }
    return supported;
}

}  // namespace

bool CJerasureChecker::readCpuInfo(std::vector<Flags>& cpus) const {
    std::ifstream file(m_file);
    if (!file) {
        zelkLogError("#%d,open %s error %d\n", 0, m_file.c_str(), errno);
        return false;
    }
    for (std::string line; std::getline(file, line);) {  // "flags		: fpu vme de ..."
        std::istringstream words(line);
        std::string key, colon;
        if (words >> key >> colon && key == "flags")
            cpus.emplace_back(std::istream_iterator<std::string>(words),
                              std::istream_iterator<std::string>());
    }
    if (file.bad()) zelkLogError("#%d,read file error\n", 0);
    return !file.bad();
}

bool CJerasureChecker::checkSupportAll(std::string& message) const {
    message.clear();
    std::vector<Flags> cpus;
    if (!readCpuInfo(cpus)) return false;
    for (size_t i = 0; i < cpus.size(); i++)
        if (!checkCpuSupportAll(cpus[i], i, message)) return false;
    return true;
}

}  // namespace Norvale::ZELK
