#include "platform/infra/Function.h"

#include <cstdio>

namespace Norvale::Infra::Detail {

static thread_local uint32_t s_functionReuse = 0;

void setCurrentFunctionReuse(uint32_t id) {
    s_functionReuse = id;
}
uint32_t getCurrentFunctionReuse() {
    return s_functionReuse;
}

void reportInvalidFunction(uint32_t type, const char* objectType) {
    printf("FUNCTION_FUNCTION::operator() invalid function type : %u, typeid : %s\n", type,
           objectType ? objectType : "(null)");
}

}  // namespace Norvale::Infra::Detail
