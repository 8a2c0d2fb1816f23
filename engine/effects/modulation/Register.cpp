/*
 * Enters the modulation effects in the registry of DSP types, pairing a text name with a function
 * that creates the effect. Nothing here runs by itself at program start: registerModulationEffects
 * has to be called before these types can be found by name.
 */
#include "engine/effects/modulation/Chorus.h"
#include "engine/effects/modulation/ConvolutionLeslie.h"
#include "engine/effects/modulation/DimensionChorus.h"
#include "engine/effects/modulation/Ensemble.h"
#include "engine/effects/modulation/Flanger.h"
#include "engine/effects/modulation/FrequencyShifter.h"
#include "engine/effects/modulation/JunoChorus.h"
#include "engine/effects/modulation/MultiChorus.h"
#include "engine/effects/modulation/Phaser.h"
#include "engine/effects/modulation/RotarySpeaker.h"
#include "engine/effects/modulation/TalkBox.h"
#include "engine/effects/modulation/VintageChorus.h"
#include "engine/effects/modulation/VintageFilter.h"
#include "engine/effects/modulation/VintageFlanger.h"
#include "engine/effects/modulation/VintagePhaser.h"
#include "engine/effects/modulation/VintageTremolo.h"
#include "engine/registry/DspRegistry.h"
#include "engine/registry/Registration.h"

namespace Zel::H3M {

// To add an effect, include its header above and add a line here, with a name that no other entry
// uses. The name is a separate string, so renaming a class does not change it.
void registerModulationEffects() {
    // create is passed on without being called, so registering builds no effect. The template
    // still needs the full class, hence the includes.
    addDspType("Chorus", create<Chorus>, DspKind::Effect);
    addDspType("MultiChorus", create<MultiChorus>, DspKind::Effect);
    addDspType("Ensemble", create<Ensemble>, DspKind::Effect);
    addDspType("VintageTremolo", create<VintageTremolo>, DspKind::Effect);
    addDspType("Phaser", create<Phaser>, DspKind::Effect);
    addDspType("VintagePhaser", create<VintagePhaser>, DspKind::Effect);
    addDspType("Flanger", create<Flanger>, DspKind::Effect);
    addDspType("VintageFlanger", create<VintageFlanger>, DspKind::Effect);
    addDspType("TalkBox", create<TalkBox>, DspKind::Effect);
    addDspType("DimensionChorus", create<DimensionChorus>, DspKind::Effect);
    addDspType("VintageChorus", create<VintageChorus>, DspKind::Effect);
    addDspType("JunoChorus", create<JunoChorus>, DspKind::Effect);
    addDspType("RotarySpeaker", create<RotarySpeaker>, DspKind::Effect);
    addDspType("ConvolutionLeslie", create<ConvolutionLeslie>, DspKind::Effect);
    addDspType("VintageFilter", create<VintageFilter>, DspKind::Effect);
    addDspType("FrequencyShifter", create<FrequencyShifter>, DspKind::Effect);
}

}  // namespace Zel::H3M
