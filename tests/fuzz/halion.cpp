#include "engine/samples/SampleMap.h"
#include "tests/fuzz/LoadAs.h"

// Any bytes give a map that can be queried, or none.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    Zel::H3M::content manager;
    if (const auto item = loadAs("kit/a.fxp", data, size, manager))
        if (auto* const map = item->asSampleMap()) map->findZone(60, 100);
    return 0;
}
