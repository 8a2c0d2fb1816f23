#include "engine/blocks/maths/WideSimd.h"

namespace Zel::H3M {

namespace {
bool processorHasAvx2() {
#if defined(__x86_64__)
    __builtin_cpu_init();  // static initialisers may run before the runtime has done this
    return __builtin_cpu_supports("avx2");
#else
    return false;
#endif
}
}  // namespace

std::atomic<bool> usesAvx2{processorHasAvx2()};

}  // namespace Zel::H3M
