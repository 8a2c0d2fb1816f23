#include "engine/instruments/classic/TestSynth.h"
#include "engine/instruments/fm/FMSynth.h"
#include "engine/instruments/fm/VO6.h"
#include "engine/registry/DspRegistry.h"
#include "engine/registry/Registration.h"

namespace Zel::H3M {

void registerInstruments() {
    addDspType("FMSynth", create<FMSynth>, DspKind::Instrument);
    addDspType("VO6", create<VO6::VO6>, DspKind::Instrument);
    addDspType("TestSynth", create<TestSynth>, DspKind::Instrument);
}

}  // namespace Zel::H3M
