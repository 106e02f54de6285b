#pragma once

#include <string>

namespace Norvale::ZELK {

// The field arithmetic under the Jerasure library, one for the whole process. Version "2.0" uses
// vector instructions, any other one only tables; both give the same results.
class JerasureApi {
  public:
    // Whether all processors can do "2.0".
    static bool isSupportJerasure_2_0();

    // No coding may run meanwhile.
    static void configureJerasureVersion(const std::string& version);

    // Before the first use of the library: configures "2.0" unless a version is configured.
    static void init();
};

}  // namespace Norvale::ZELK
