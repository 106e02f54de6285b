#pragma once

#include <bit>

namespace Norvale::Avsplit {

struct CSPMath {
    // The number of binary digits; 1 for 0.
    static int Log2(unsigned n) { return n ? std::bit_width(n) : 1; }
    // Half up; negative values are cut towards zero.
    static int Round(double x) {
        int whole = static_cast<int>(x);
        return x - whole >= 0.5 ? whole + 1 : whole;
    }
};

}  // namespace Norvale::Avsplit
