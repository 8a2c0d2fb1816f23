#include "engine/effects/tools/AudioRecorder.h"
#include "engine/effects/tools/ChordDisplay.h"
#include "engine/effects/tools/Metronome.h"
#include "engine/effects/tools/Oscilloscope.h"
#include "engine/effects/tools/TuningReference.h"
#include "engine/registry/DspRegistry.h"
#include "engine/registry/Registration.h"

namespace Zel::H3M {

void registerToolEffects() {
    addDspType("AudioRecorder", create<AudioRecorder>, DspKind::Effect);
    addDspType("Metronome", create<Metronome>, DspKind::Effect);
    addDspType("TuningReference", create<TuningReference>, DspKind::Instrument);
    addDspType("Oscilloscope", create<Oscilloscope>, DspKind::Effect);
    addDspType("ChordDisplay", create<ChordDisplay>, DspKind::Effect);
}

}  // namespace Zel::H3M
