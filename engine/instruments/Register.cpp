#include "engine/instruments/classic/TestSynth.h"
#include "engine/registry/DspRegistry.h"
#include "engine/registry/Registration.h"

namespace Zel::H3M {

void registerInstruments() {
    addDspType("TestSynth", create<TestSynth>, DspKind::Instrument);
}

}  // namespace Zel::H3M
