#include <cmath>
#include <cstdlib>
#include <cstring>

#include "engine/modulation/ModulatorParams.h"
#include "engine/modulation/ModulatorState.h"

using namespace Zel::H3M;

// Whatever a patch stores as a shape plays at any rate, stays in bounds and is stored alike again. The first
// bytes choose the rate factors.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    float factors[4] = {};
    if (size < sizeof factors) return 0;
    std::memcpy(factors, data, sizeof factors);
    data += sizeof factors;
    size -= sizeof factors;

    H3ProcessContext context;
    ModulatorParams params;
    params.prepare(1000.0f, &context);
    params.setParameter(ModulatorParams::On, 1.0f);
    params.setParameter(ModulatorParams::Rate, 0.9f);
    params.setParameter(ModulatorParams::Mode, size % 2 ? 1.0f : 0.0f);
    params.setParameter(ModulatorParams::RandomStart, size % 3 ? 1.0f : 0.0f);
    ModulatorState earlier;  // plays on through the change of shape
    earlier.start(params, true);
    params.setData(data, int32_t(size));

    int32_t storedSize = 0;
    const void* stored = params.getData(&storedSize);
    const ModulatorShape again = ModulatorShape::fromData(stored, storedSize);
    if (again.getSize() != storedSize || std::memcmp(&again, stored, size_t(storedSize)) != 0) std::abort();

    ModulatorState state;
    state.start(params, true);
    for (int i = 0; i < 200; ++i) {
        if (!std::isfinite(state.tick(std::abs(factors[i % 4]))) ||
            !std::isfinite(earlier.tick(std::abs(factors[i % 3]))))
            std::abort();
        if (i == 150) state.release();
        earlier.refresh();
    }
    return 0;
}
