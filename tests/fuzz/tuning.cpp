/*
 * Hands the same text to both tuning readers and holds the two tables to the same limits.
 */
#include <cmath>
#include <cstdlib>

#include "engine/content/TuningTable.h"

using namespace Zel::H3M;

// Any text gives a tuning with usable numbers.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    const std::string_view text(reinterpret_cast<const char*>(data), size);
    for (const TuningTable& table : {readScalaScale(text), readTuningText(text)}) {
        // A zero at index 127 ends the description there at the latest.
        if (table.count < 0 || table.count > 127 || table.description[127] != 0) std::abort();
        for (const float offset : table.offsets)
            if (!std::isfinite(offset)) std::abort();
    }
    return 0;
}
