#include "storage/client/erasure/JerasureApi.h"

#include <jerasure/galois.h>

#include <mutex>

#include "storage/client/erasure/JerasureChecker.h"
#include "storage/protocol/runtime/Assert.h"
#include "storage/protocol/runtime/Log.h"

namespace Norvale::ZELK {
namespace {

std::mutex s_mutex;
bool s_configured = false;  // guarded by s_mutex

void useTables(int w, gf_mult_type_t multiply) {
    gf_t* field = galois_init_field(w, multiply, GF_REGION_DEFAULT, GF_DIVIDE_DEFAULT, 0, 0, 0);
    ZELK_ASSERT(field);
    galois_change_technique(field, w);
}

// The code's field is the one of 8 bits; the library adds regions up in that of 32.
void configure(bool vectors) {
    for (int w : {8, 32}) {
        galois_uninit_field(w);
        if (vectors) ZELK_ASSERT(galois_init_default_field(w) == 0);
    }
    if (!vectors) {
        useTables(8, GF_MULT_TABLE);
        useTables(32, GF_MULT_SHIFT);
    }
    s_configured = true;
}

}  // namespace

bool JerasureApi::isSupportJerasure_2_0() {
    std::string message;
    if (CJerasureChecker("/proc/cpuinfo").checkSupportAll(message)) return true;
    zelkLogWarn("#%d,check sse %s\n", 0, message.c_str());
    return false;
}

void JerasureApi::configureJerasureVersion(const std::string& version) {
    std::lock_guard lock(s_mutex);
    configure(version == "2.0");
}

void JerasureApi::init() {
    std::lock_guard lock(s_mutex);
    if (!s_configured) configure(true);
}

}  // namespace Norvale::ZELK
