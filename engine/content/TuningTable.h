#pragma once

#include <cstdint>
#include <string_view>
#include <type_traits>

namespace Zel::H3M {

// How far each step of a tuning lies from equal temperament: step k sounds at k + offsets[k] semitones. The
// data of an item loaded from a ".scl" or ".tun" file.
struct TuningTable {
    // Of a scale: its degrees, offsets[1] being the first. Of a note table: after how many notes it repeats.
    int32_t count = 0;
    int32_t unused = 0;
    float offsets[128] = {};
    char description[128] = {};
};
static_assert(sizeof(TuningTable) == 648 && std::is_trivially_copyable_v<TuningTable>);

// Both read whole lines only: what follows the last line feed is ignored.
TuningTable readScalaScale(std::string_view text);  // ".scl"
TuningTable readTuningText(std::string_view text);  // ".tun"

}  // namespace Zel::H3M
