#pragma once

#include <cstdint>
#include <deque>
#include <string_view>

namespace Zel::H3M {

class kxDSP;
class kxDSP_Parent;
struct H3ProcessContext;

// How a patch routes events to a part.
enum class DspKind : int32_t {
    MidiPart = 1,     // takes events and passes them on to the parts below it
    Instrument = 2,   // takes events
    EventEffect = 3,  // takes events
    Effect = 4,       // takes none
};

using DspFactory = kxDSP* (*)(kxDSP_Parent* owner, H3ProcessContext* context);

struct DspTypeEntry {
    const char* name;
    DspFactory factory;
    DspKind kind;
};

// The factory of a class that is built from (owner, context).
template <class Dsp>
kxDSP* create(kxDSP_Parent* owner, H3ProcessContext* context) {
    return new Dsp(owner, context);
}

// Adds a type; the first one of a name stays.
const DspTypeEntry* addDspType(const char* name, DspFactory factory, DspKind kind);
// Every type of the engine, in the order in which they were added.
const std::deque<DspTypeEntry>& dspTypeList();
const DspTypeEntry* findDspType(std::string_view name);  // null for an unknown name

}  // namespace Zel::H3M
