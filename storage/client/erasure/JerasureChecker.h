#pragma once

#include <string>
#include <vector>

namespace Norvale::ZELK {

// Tells from the system's list of processors whether all of them have the vector instructions of
// the fast field arithmetic.
class CJerasureChecker {
  public:
    explicit CJerasureChecker(std::string file) : m_file(std::move(file)) {}

    // False also when the file cannot be read. `message` gets what the first processor that fails
    // lacks. A file without flags passes.
    bool checkSupportAll(std::string& message) const;

  private:
    using Flags = std::vector<std::string>;  // of one processor

    bool readCpuInfo(std::vector<Flags>& cpus) const;

    std::string m_file;
};

}  // namespace Norvale::ZELK
