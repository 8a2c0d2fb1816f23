/*
 * Keeps the state shared by the synthesizer's voices in step with its parameters, the patch, the
 * tempo and the sample rate. A changed parameter is stored first and then translated, by its
 * index, into envelope, LFO, matrix, zone, pitch, filter or level values; pan, cutoff, filter
 * envelope depth and level become targets that are smoothed. Preparing translates the public
 * parameters afresh and then snaps the smoothed values. Pitch and cutoff are computed as
 * logarithms, which turns transposition and key tracking into sums.
 */
#include "engine/instruments/classic/h3synth/H3Synth.h"

#include "engine/modulation/EnvelopeTypes.h"
#include "engine/modulation/ModulationAmounts.h"
#include "engine/patch/H3Patch.h"
#include "engine/util/StringProperty.h"

// The life cycle, parameters and properties of an H3Synth.
namespace Zel::H3M {

namespace P = H3SynthParameter;
using namespace VoiceLaws;

H3Synth::H3Synth(kxDSP_Parent* owner, H3ProcessContext* context, const GeneratedTable& table,
                 int32_t channels)
    : Instrument(owner, context), table(table), channels(channels) {
    registerParameters(table.data(), P::publicCount, P::count);
    if (H3Patch* patch = H3Patch::fromOwner(owner)) {
        setPatch(&patch->getVoices());
        state.lfos[0] = &patch->getModulatorParams(false);
        state.lfos[1] = &patch->getModulatorParams(true);
    }
    // The state points into this object, which therefore has to stay where it was built.
    state.lfos[2] = &lfo3;
    state.lfos[3] = &lfo4;
    H3Synth::prepare(context);
}

void H3Synth::releaseVoices() {
    Instrument::releaseVoices();
    freeAllVoices();
    noteStack.clear();
}

bool H3Synth::prepare(H3ProcessContext* newContext) {
    releaseVoices();
    declick = {};
    sostenutoKeys.clear();
    sustainDown = sostenutoDown = false;
    state.sustain = 0.0f;
    // Without a context the reset is done, and there is no sample rate to go on with.
    if (!newContext) return true;

    Instrument::prepare(newContext);
    const float controlRate = context->sampleRate / controlPeriod;
    state.context = context;
    state.pitchBase = std::log(twiceMiddleCHz / context->sampleRate);
    state.matrix.setControlRate(controlRate);
    state.filterEnvelope.setSampleRate(controlRate);
    state.ampEnvelope.setSampleRate(controlRate);
    lfo3.prepare(controlRate, context);
    lfo4.prepare(controlRate, context);
    updateTempo();
    for (int32_t index = 0; index < P::publicCount; ++index) applyParameter(index);
    // Comes after the targets are set: the other way round, the values would slide in from their
    // old places.
    state.smoothed.snap();
    return true;
}

void H3Synth::notify(uint32_t flags, double) {
    if (flags & Transport::tempoChanged) updateTempo();
    lfo3.notify(flags);
    lfo4.notify(flags);
}

void H3Synth::updateTempo() {
    // The scale is 1 at 120 beats per minute and 2 at 60. A tempo of 0 or less counts as 120,
    // which avoids a division by zero.
    const auto twoBeatsInSeconds = float(120.0 / (context->tempo > 0.0 ? context->tempo : 120.0));
    state.filterEnvelope.setTempoScale(twoBeatsInSeconds);
    state.ampEnvelope.setTempoScale(twoBeatsInSeconds);
}

// Parameters

const kxParameterInfo* H3Synth::getParameterInfo(int32_t index) const {
    if (!table.hasVariants(index)) return kxDSP::getParameterInfo(index);
    // Which variant applies depends on other parameters, such as a sync switch, so the answer can
    // change between calls.
    return table.find(index, P::presentType(*this, state.matrix, index));
}

void H3Synth::setParameter(int32_t index, float value) {
    kxDSP::setParameter(index, value);
    if (index >= 0 && index < P::publicCount) applyParameter(index);
}

void H3Synth::applyParameter(int32_t index) {
    const float value = getParameter(index);
    // The tests run from the highest range down and so depend on the order of the enumeration.
    // Level, pan and the re-damper lie in gaps between the ranges and end up in applyVoicing().
    if (index >= P::Matrix) {
        state.matrix.setParameter(index - P::Matrix, value, stepOf(index));
        ++state.routingChanges;
    } else if (index >= P::Lfo4) {
        lfo4.setParameter(index - P::Lfo4, value);
    } else if (index >= P::Lfo3) {
        lfo3.setParameter(index - P::Lfo3, value);
    } else if (index >= P::AmpEnv && index < P::Redamper) {
        state.ampEnvelope.setParameter(index - P::AmpEnv, value);
    } else if (index >= P::FiltEnv && index < P::Level) {
        state.filterEnvelope.setParameter(index - P::FiltEnv, value);
    } else if (index >= P::Cutoff && index <= P::FiltEnvOn) {
        updateFilter();
    } else if (index >= P::Octave && index <= P::PitchBend) {
        updatePitch();
    } else {
        applyVoicing(index);
    }
}

// Parameters without a case are read where they are used, or do nothing.
void H3Synth::applyVoicing(int32_t index) {
    const float value = getParameter(index);
    const int32_t step = stepOf(index);
    // clang-format off
    switch (index) {
        case P::Detune: state.detune = value; break;
        case P::KeyLow: keyZone.setLow(step); break;
        case P::KeyLowFade: keyZone.setLowFade(step); break;
        case P::KeyHigh: keyZone.setHigh(step); break;
        case P::KeyHighFade: keyZone.setHighFade(step); break;
        case P::VelLow: velocityZone.setLow(step); break;
        case P::VelLowFade: velocityZone.setLowFade(step); break;
        case P::VelHigh: velocityZone.setHigh(step); break;
        case P::VelHighFade: velocityZone.setHighFade(step); break;
        case P::MonoMode: noteStack.setMode(step); break;
        case P::MaxPoly: setMaxVoices(step); break;
        case P::Priority: setVoiceNumberOffset(step); break;
        case P::DelaySync: state.delaySync = step != 0; break;
        case P::Delay: state.delay = value; break;
        case P::Level: updateLevel(); break;
        case P::Overlap: state.ampEnvelope.setParameter(EnvelopeParams::Overlap, value); break;
        case P::Mono: case P::GlideMode: case P::GlideTime: case P::Pan: applyPatchSettings(); break;
        case P::OneShot: case P::OneShotAbove:
            // Either parameter recomputes the limit from both, so it does not matter which of them
            // arrives first.
            state.oneShotAbove = stepOf(P::OneShot) ? stepOf(P::OneShotAbove) : H3SynthState::noOneShot;
            break;
    }
    // clang-format on
}

void H3Synth::followPatchSettings() {
    if (seenPatchChanges == state.patchSettings->changes) return;
    seenPatchChanges = state.patchSettings->changes;
    applyPatchSettings();
    ++state.routingChanges;
}

// The parameters that the patch can override or offset.
void H3Synth::applyPatchSettings() {
    const H3PatchSettings& patch = *state.patchSettings;
    // The patch's 0 leaves the choice to the parameter, 1 forces polyphony and other values force
    // mono.
    mono = patch.monoMode == 0 ? stepOf(P::Mono) != 0 : patch.monoMode != 1;
    // A patch value is one above the step it stands for: 1 is off, 2 legato and 3 on.
    glideMode = patch.glideMode == 0 ? stepOf(P::GlideMode) : patch.glideMode - 1;
    const float glideSeconds = H3EnvelopeTime().toPlain(getParameter(P::GlideTime)) * patch.glideFactor;
    const float glideUpdates = glideSeconds * context->sampleRate / controlPeriod;
    // After the glide time exp(-3.5), about 3 %, of the distance is left. 100 updates give a
    // coefficient of about 0.034; a time of 0 gives 1, which arrives in one update.
    state.glideCoefficient = glideUpdates > 0.0f ? 1.0f - std::exp(-3.5f / glideUpdates) : 1.0f;
    state.smoothed.targets[H3SynthState::Pan] = getParameter(P::Pan) - 0.5f;
}

void H3Synth::updatePitch() {
    state.pitchKeytrack = std::floor(40000.0f * getParameter(P::PitchKeytrack) + 1.0f) / 10000.0f - 1.0f;
    const auto transpose = float(12 * stepOf(P::Octave) + stepOf(P::Semitones));
    const float fine = 0.01f * infoTable[P::Cents].type->toPlain(getParameter(P::Cents));
    // With the switch off the bend is left out, but the patch's detuning below still counts.
    const float bend = stepOf(P::PitchBend) ? bendSemitones : 0.0f;
    state.pitchOffset = semitone * (transpose + fine + patchSemitones * state.pitchKeytrack + bend);
}

void H3Synth::updateFilter() {
    state.resonance = getParameter(P::Resonance);
    state.filterKeytrack = 2.0f * getParameter(P::FilterKeytrack);
    const float lowest = std::log(125.66371f / context->sampleRate);  // 20 Hz in radians per sample
    // Moves the pivot of the tracking: root key 60 adds nothing, 48 adds 12 semitones times the
    // tracking.
    const float root = float(60 - stepOf(P::FilterRootKey)) * semitone;
    // 7.6 is close to the natural logarithm of 2000, so the knob spans 20 Hz to about 40 kHz.
    state.smoothed.targets[H3SynthState::Cutoff] =
        lowest + 7.6f * getParameter(P::Cutoff) + state.filterKeytrack * root;

    const float sensitivity = 2.0f * getParameter(P::FilterVelSens) - 1.0f;
    // Squared with the sign kept, which makes it gentle around the middle: 0.5 gives 0, 0.75 gives
    // 0.25 * 7.6009 = 1.9 and 0.25 gives -1.9.
    state.filterVelocityDepth = std::abs(sensitivity) * sensitivity * 7.6009f;
    const float depth = stepOf(P::FiltEnvOn) ? getParameter(P::FilterEnvDepth) : 0.0f;
    state.smoothed.targets[H3SynthState::FilterEnvelopeDepth] =
        cutoffRangeOf(stepOf(P::FilterEnvInvert) ? -depth : depth);
}

void H3Synth::updateLevel() {
    const float level = getParameter(P::Level) * expression;
    // Expression is squared along with the level: halving either one quarters the result.
    state.smoothed.targets[H3SynthState::Level] = level * level;
}

// Properties

std::string* H3Synth::findText(uint32_t code) {
    // The order here is the order of texts[], as a code's place serves as the index there.
    constexpr uint32_t codes[] = {P::Mod3Name, P::Mod4Name, P::FiltEnvName, P::AmpEnvName};
    const auto found = std::ranges::find(codes, code);
    return found != std::end(codes) ? &texts[found - codes] : nullptr;
}

bool H3Synth::setProperty(uint32_t code, const void* data, int32_t size) {
    if (std::string* text = findText(code)) {
        setStringProperty(*text, data, size);
    } else if (code == P::Mod3Data || code == P::Mod4Data) {
        (code == P::Mod3Data ? lfo3 : lfo4).setData(data, size);
    } else if (code == Property::patchSettings && data) {
        // The patch may be playing, so its settings are first read on the audio thread.
        state.patchSettings = static_cast<const H3PatchSettings*>(data);
        // Makes followPatchSettings() apply the new settings even if their count of changes equals
        // the one last seen. The settings are kept by pointer and must outlive their use here.
        seenPatchChanges = -1;
    } else {
        return false;
    }
    return true;
}

const void* H3Synth::getProperty(uint32_t code, int32_t* size) {
    if (const std::string* text = findText(code)) return getStringProperty(*text, size);
    if (code == P::Mod3Data || code == P::Mod4Data) return (code == P::Mod3Data ? lfo3 : lfo4).getData(size);
    return kxDSP::getProperty(code, size);
}

}  // namespace Zel::H3M
