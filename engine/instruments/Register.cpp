#include "engine/instruments/classic/TestSynth.h"
#include "engine/instruments/classic/analogue_poly/AnaloguePoly.h"
#include "engine/instruments/classic/bassline/VintageBassline.h"
#include "engine/instruments/classic/h3synth/Sampler.h"
#include "engine/instruments/classic/h3synth/SuperAnalog.h"
#include "engine/instruments/classic/mini/MiniClone.h"
#include "engine/instruments/classic/modern/ModernAnalogV2.h"
#include "engine/instruments/classic/organ/TonewheelOrgan.h"
#include "engine/instruments/classic/physical/PhysicalModel.h"
#include "engine/instruments/classic/piano/ElectricPianoModel.h"
#include "engine/instruments/classic/scratcher/Scratcher.h"
#include "engine/instruments/classic/vocal/Harmonizer.h"
#include "engine/instruments/classic/vocal/VocalCords.h"
#include "engine/instruments/demo/H3DrexSynthDemo.h"
#include "engine/instruments/drums/DrumSynth.h"
#include "engine/instruments/fm/FMSynth.h"
#include "engine/instruments/fm/VO6.h"
#include "engine/instruments/fmbass/FMBass.h"
#include "engine/instruments/granular/GranularSynth.h"
#include "engine/instruments/j106/J106.h"
#include "engine/instruments/obsynth/OBSynth.h"
#include "engine/instruments/sh101/Sh101.h"
#include "engine/registry/DspRegistry.h"
#include "engine/registry/Registration.h"

namespace Zel::H3M {

void registerInstruments() {
    addDspType("FMSynth", create<FMSynth>, DspKind::Instrument);
    addDspType("VO6", create<VO6::VO6>, DspKind::Instrument);
    addDspType("DrexSynthDemo", create<H3DrexSynthDemo>, DspKind::Instrument);
    addDspType("GranularSynth", create<Granular::GranularSynth>, DspKind::Instrument);
    addDspType("J106", create<J106::J106>, DspKind::Instrument);
    addDspType("OBSynth", create<OBSynth::OBSynth>, DspKind::Instrument);
    addDspType("SH101", create<SH101::Sh101>, DspKind::Instrument);
    addDspType("FMBass", create<FMBass::FMBass>, DspKind::Instrument);
    addDspType("VintageBassline", create<VintageBassline>, DspKind::Instrument);
    addDspType("ElectricPianoModel", create<ElectricPianoModel>, DspKind::Instrument);
    addDspType("Scratcher", create<Scratcher>, DspKind::Instrument);
    addDspType("TonewheelOrgan", create<TonewheelOrgan>, DspKind::Instrument);
    addDspType("VocalCords", create<VocalCords>, DspKind::Instrument);
    addDspType("Harmonizer", create<Harmonizer>, DspKind::EventEffect);
    addDspType("AnaloguePoly", create<AnaloguePoly>, DspKind::Instrument);
    addDspType("MiniClone", create<MiniClone>, DspKind::Instrument);
    addDspType("DrumSynth", create<DrumSynth>, DspKind::Instrument);
    addDspType("SuperAnalog", create<SuperAnalog>, DspKind::Instrument);
    addDspType("Sampler", create<Sampler>, DspKind::Instrument);
    addDspType("PhysicalModel", create<PhysicalModel>, DspKind::Instrument);
    addDspType("ModernAnalogV2", create<ModernAnalogV2>, DspKind::Instrument);
    addDspType("TestSynth", create<TestSynth>, DspKind::Instrument);
}

}  // namespace Zel::H3M
