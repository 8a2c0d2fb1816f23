#include "engine/instruments/fm/SlotEffects.h"

#include <algorithm>
#include <memory>
#include <string>

#include "engine/effects/delay/Delay.h"
#include "engine/effects/delay/MultiTapDelay.h"
#include "engine/effects/delay/TapeDelay.h"
#include "engine/effects/distortion/AmpSimulator.h"
#include "engine/effects/distortion/Decimator.h"
#include "engine/effects/distortion/Distortion.h"
#include "engine/effects/distortion/FuzzWah.h"
#include "engine/effects/distortion/TubeDrive.h"
#include "engine/effects/dynamics/Compressor.h"
#include "engine/effects/dynamics/Expander.h"
#include "engine/effects/dynamics/Maximizer.h"
#include "engine/effects/eq/Enhancer.h"
#include "engine/effects/eq/HighpassFilter.h"
#include "engine/effects/eq/ParametricEQ.h"
#include "engine/effects/eq/ThreeBandEQ.h"
#include "engine/effects/modulation/Chorus.h"
#include "engine/effects/modulation/Ensemble.h"
#include "engine/effects/modulation/Flanger.h"
#include "engine/effects/modulation/MultiChorus.h"
#include "engine/effects/modulation/Phaser.h"
#include "engine/effects/modulation/TalkBox.h"
#include "engine/effects/modulation/VintageFlanger.h"
#include "engine/effects/modulation/VintagePhaser.h"
#include "engine/effects/modulation/VintageTremolo.h"
#include "engine/effects/reverb/DattorroReverb.h"
#include "engine/effects/reverb/SpringReverb.h"
#include "engine/effects/reverb/StereoReverb.h"
#include "engine/patch/H3PartSlot.h"

namespace Zel::H3M::SlotEffects {

namespace {

// Of effects that come in two variants, the slots have the first.
template <class Effect>
kxDSP* createFirstVariant(kxDSP_Parent* owner, H3ProcessContext* context) {
    return new Effect(owner, context, false);
}

const std::string choiceText = [] {
    std::string text;
    for (const Type& type : types) text.append(text.empty() ? "" : "|").append(type.name);
    return text;
}();

}  // namespace

constinit const Type types[typeCount] = {
    {"Off", "Off", nullptr},
    {"Chorus", "Chorus", create<Chorus>},
    {"MultiChorus", "Multi Chorus", create<MultiChorus>},
    {"Ensemble", "Ensemble", create<Ensemble>},
    {"VintageTremolo", "Vintage Tremolo", create<VintageTremolo>},
    {"Delay", "Delay", create<Delay>},
    {"TapeDelay", "Tape Delay", createFirstVariant<TapeDelay>},
    {"MultiTapDelay", "Multi-Tap Delay", createFirstVariant<MultiTapDelay>},
    {"HighpassFilter", "Highpass Filter", create<HighpassFilter>},
    {"ParametricEQ", "Parametric EQ", create<ParametricEQ>},
    {"ThreeBandEQ", "Three-Band EQ", create<ThreeBandEQ>},
    {"Phaser", "Phaser", create<Phaser>},
    {"VintagePhaser", "Vintage Phaser", create<VintagePhaser>},
    {"Flanger", "Flanger", create<Flanger>},
    {"VintageFlanger", "Vintage Flanger", createFirstVariant<VintageFlanger>},
    {"AmpSimulator", "Amp Simulator", create<AmpSimulator>},
    {"TalkBox", "Talk Box", create<TalkBox>},
    {"FuzzWah", "Fuzz Wah", create<FuzzWah>},
    {"TubeDrive", "Tube Drive", create<TubeDrive>},
    {"Distortion", "Distortion", create<Distortion>},
    {"Decimator", "Decimator", create<Decimator>},
    {"Compressor", "Compressor", create<Compressor>},
    {"Maximizer", "Maximizer", create<Maximizer>},
    {"Expander", "Expander", create<Expander>},
    {"Enhancer", "Enhancer", create<Enhancer>},
    {"StereoReverb", "Stereo Reverb", create<StereoReverb>},
    {"DattorroReverb", "Plate Reverb", create<DattorroReverb>},
    {"SpringReverb", "Spring Reverb", create<SpringReverb>},
};

const Choices choices{choiceText};

float Choices::parseText(std::string_view text, float current) const {
    text = text.substr(0, text.find_last_not_of(' ') + 1);
    for (int32_t step = 0; step < typeCount; ++step)
        if (text == types[step].shownName) return fromStep(step);
    return kxParameterTypeString::parseText(text, current);
}

const std::vector<Parameters>& describe() {
    // Some of the types that the parameters have belong to an effect, which therefore stays.
    static kxDSP_Parent owner;
    static H3ProcessContext context;
    static std::vector<std::unique_ptr<kxDSP, ReleaseDsp>> effects;
    static const std::vector<Parameters> descriptions = [] {
        std::vector<Parameters> all;
        context.setSampleRate(44100.0f);
        for (const Type& type : types) {
            Parameters& parameters = all.emplace_back();
            if (!type.create) continue;
            std::unique_ptr<kxDSP, ReleaseDsp> effect(type.create(&owner, &context));
            for (int32_t index = 0; index < effect->getParameterCount(false); ++index)
                parameters.push_back(
                    {*effect->getParameterInfo(index), effect->hasDynamicParameterInfo(index)});
            if (std::ranges::any_of(parameters, &Parameter::isDynamic)) effects.push_back(std::move(effect));
        }
        return all;
    }();
    return descriptions;
}

}  // namespace Zel::H3M::SlotEffects
