/*
 * Makes StepSequencerV2 known to the registry by name, as a MIDI part.
 */
#include "engine/midiparts/StepSequencerV2.h"
#include "engine/registry/DspRegistry.h"
#include "engine/registry/Registration.h"

namespace Zel::H3M {

void registerMidiParts() {
    addDspType("StepSequencerV2", create<StepSequencerV2>, DspKind::MidiPart);
}

}  // namespace Zel::H3M
