// How the voices of the FM instruments sound.
#include "engine/instruments/fm/FmInstrument.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "engine/patch/H3Patch.h"

namespace Zel::H3M {

namespace {

// Operators fall silent before they would pass Nyquist and alias.
Float4 bandGains(Float4 cyclesPerSample) {
    constexpr float last = 0.48f, width = 0.06f;
    return clampLanes((last - cyclesPerSample) / width, 0.0f, 1.0f);
}

// The largest modulation index, in radians, that gives no more than this many audible sidebands on either
// side of the carrier. One at -52 dB counts.
float indexOfPartials(float partials) {
    if (partials < 1.0f) return 0.005f * std::max(partials, 0.0f);
    if (partials < 3.0f) return 0.005f + 0.5f * (partials - 1.0f);
    return 1.005f + 0.8f * (partials - 3.0f);
}

// The inverse of indexOfPartials.
float partialsOfIndex(float index) {
    if (index < 0.005f) return 200.0f * index;
    if (index < 1.005f) return 1.0f + 2.0f * (index - 0.005f);
    return 3.0f + 1.25f * (index - 1.005f);
}

// An operator that is modulated deeply gets high partials. This takes depth from the modulators until the
// partials of the carriers stay below a frequency, in cycles per frame like the others. The modulators next
// to the carriers make most of the timbre, so they keep their depth as long as they can. Those behind them
// get what room is left. Returns whether it had to take anything.
bool limitModulation(const FmAlgorithm& algorithm, float highest, Float4 frequencies, Float4& gains) {
    constexpr int32_t count = OperatorBank::operatorCount;
    constexpr float radians = 4.0f * std::numbers::pi_v<float>;  // modulation index at a gain of 1
    bool hadTo = false;
    float rooms[count];  // above each operator's frequency, for its partials
    for (int32_t index = 0; index < count; ++index) {
        rooms[index] = highest - frequencies[index];
        hadTo |= rooms[index] < 0.0f && algorithm.carriers >> index & 1 && gains[index] > 0.0f;
    }
    for (const int32_t index : algorithm.order) {
        const float wanted = radians * gains[index], frequency = frequencies[index];
        if (wanted <= 0.0f || algorithm.carriers >> index & 1) continue;
        float depth = wanted, top = highest;
        for (int32_t target = 0; target < index; ++target) {
            if (!(algorithm.modulators[target] >> index & 1)) continue;
            const bool isCarrier = algorithm.carriers >> target & 1;
            const float room = std::max(rooms[target], 0.0f);
            const float partials = isCarrier ? partialsOfIndex(depth) : depth;
            if (room > partials * highest) continue;  // as with most notes; saves the division
            if (room < partials * frequency) {
                depth = std::min(depth, isCarrier ? indexOfPartials(room / frequency) : room / frequency);
                top = frequency;
            } else {
                top = std::min(top, room / partials);
            }
        }
        for (int32_t target = 0; target < index; ++target)
            if (algorithm.modulators[target] >> index & 1) rooms[target] -= depth * frequency;
        rooms[index] = top - frequency;
        hadTo |= depth < wanted;
        gains[index] = std::min(gains[index], depth / radians);
    }
    return hadTo;
}

// The gains of key scaling are cached, since they change only while the note glides or a knob moves.
void updateKeyGains(FmVoice& voice, Float4 octaves) {
    for (int32_t index = 0; index < OperatorBank::operatorCount; ++index)
        if (octaves[index] != voice.keyOctaves[index]) voice.keyGains[index] = std::exp2(octaves[index]);
    voice.keyOctaves = octaves;
}

}  // namespace

FmInstrument::FmInstrument(kxDSP_Parent* owner, H3ProcessContext* context, int32_t parameterCount)
    : DREXVoiceManagedDSP(owner, context), patch(H3Patch::fromOwner(owner)), parameters(parameterCount) {
    if (patch) setPatch(&patch->getVoices());
    controllers.jump(Expression, 1.0f);
}

bool FmInstrument::prepare(H3ProcessContext* newContext) {
    releaseVoices();
    Instrument::prepare(newContext);
    settings.setTickRate(ticksPerSecond());
    steps = OperatorBank::stepsAt(context->sampleRate);
    parameters.setTickRate(ticksPerSecond());
    controllers.setTickRate(ticksPerSecond());
    pressureFollow = perTick(0.0063f);
    shortestGlideTicks = std::max(0.0027f * ticksPerSecond(), 1.0f);
    switchTicks = std::max(int32_t(std::lround(0.0053f * ticksPerSecond())), 1);
    for (auto& sides : dcBlockers) {
        for (DcBlocker& blocker : sides) {
            blocker.setFrequency(5.0f * context->inverseSampleRate);
            blocker.clear();
        }
    }
    controllers.finish([](int32_t, float) {});
    applyParameters();
    framesToTick = 0;
    heldNotes.clear();
    pedal = false;
    lastPitch = -1.0f;
    return true;
}

bool FmInstrument::setProperty(uint32_t code, const void* data, int32_t) {
    if (code != Property::patchSettings) return false;
    patchSettings = static_cast<const H3PatchSettings*>(data);
    return true;
}

void FmInstrument::setParameter(int32_t index, float value) {
    kxDSP::setParameter(index, value);
    if (index < 0 || index >= getParameterCount(true)) return;
    const kxParameterInfo& info = infoTable[index];
    const bool isContinuous = info.type && info.type->getStepCount() == 0;
    // A ratio of a new program would sound harsh with the levels of the old one.
    const bool waitsWithOthers = info.type == &FmTypes::ratio && waitingSwitches.any();
    if (voices && isContinuous) {
        parameters.set(index, value);
    } else if (voices && (info.flags != ParameterFlags::none || waitsWithOthers)) {
        waitingSwitches.set(size_t(index));
    } else {
        parameters.jump(index, value);
        applyParameter(index, value);
    }
}

void FmInstrument::resetParametersToDefaults() {
    kxDSP::resetParametersToDefaults();
    applyParameters();
}

void FmInstrument::applyParameters() {
    waitingSwitches.reset();
    switchFade = 0;
    switchGain = 1.0f;
    for (int32_t index = 0; index < getParameterCount(true); ++index) {
        parameters.jump(index, getParameter(index));
        applyParameter(index, getParameter(index));
    }
}

void FmInstrument::render(const AudioSlice& slice) {
    for (int32_t done = 0; done < slice.frames;) {
        if (framesToTick == 0) {
            tick();
            framesToTick = tickFrames;
        }
        const int32_t count = std::min(slice.frames - done, framesToTick);
        if (renderChunk(slice.outputs, count, slice.offset + done)) slice.setSounding();
        framesToTick -= count;
        done += count;
    }
    applyDeclick(slice);
}

// Returns whether anything sounds.
bool FmInstrument::renderChunk(float** outputs, int32_t frames, int32_t offset) {
    alignas(32) float sums[2 * mostBuses][tickFrames] = {};
    float* buses[2 * mostBuses];
    for (int32_t channel = 0; channel < 2 * mostBuses; ++channel) buses[channel] = sums[channel];
    uint32_t playedBuses = 0;
    FmVoice* group[groupSize];
    OperatorBank* banks[groupSize];
    alignas(32) OperatorBank::Sound sounds[groupSize];
    size_t count = 0;
    forEachVoice<FmVoice>([&](FmVoice& voice) {
        group[count] = &voice;
        banks[count++] = &voice.operators;
        if (count < groupSize && voice.userNext) return;
        OperatorBank::render({banks, count}, *settings.algorithm, steps, frames, sounds);
        playedBuses |= mix({group, count}, sounds, frames, buses);
        count = 0;
    });
    return addWithoutDc(playedBuses, buses, outputs, frames, offset);
}

// Operators with strong feedback have a DC offset, and so do those that are modulated by another of nearly
// their own pitch.
bool FmInstrument::addWithoutDc(uint32_t playedBuses, float* const* buses, float** outputs, int32_t frames,
                                int32_t offset) {
    bool sounds = false;
    for (int32_t bus = 0; bus < mostBuses; ++bus) {
        DcBlocker left = dcBlockers[bus][0], right = dcBlockers[bus][1];
        if (!(playedBuses >> bus & 1) && left.isAtRest() && right.isAtRest()) {
            for (DcBlocker& blocker : dcBlockers[bus]) blocker.clear();
            continue;
        }
        sounds = true;
        soundingBuses |= 1u << bus;
        float* const* const own = buses + 2 * bus;
        float* const* const output = outputs + 2 * bus;
        for (int32_t i = 0; i < frames; ++i) {
            output[0][offset + i] += left.process(own[0][i]);
            output[1][offset + i] += right.process(own[1][i]);
        }
        dcBlockers[bus][0] = left;
        dcBlockers[bus][1] = right;
    }
    return sounds;
}

void FmInstrument::tick() {
    const auto apply = [this](int32_t index, float value) { applyParameter(index, value); };
    if (!voices) {
        controllers.finish([](int32_t, float) {});
        parameters.finish(apply);
    } else {
        controllers.tick([](int32_t, float) {});
        parameters.tick(apply);
    }
    moveSwitches();
    updatePedalGain();
    tickModulation();
    // A voice's update is one long dependency chain. Cut into several passes over all voices, the pieces are
    // short enough for the processor to overlap those of neighbouring voices.
    forEachVoice<FmVoice>([this](FmVoice& voice) {
        if (isSounding(voice))
            advanceVoice(voice);
        else
            endVoice(&voice);
    });
    forEachVoice<FmVoice>([this](FmVoice& voice) { modulate(voice, tickFrames); });
    forEachVoice<FmVoice>([this](FmVoice& voice) { updatePitch(voice); });
    forEachVoice<FmVoice>([this](FmVoice& voice) { updateOperators(voice, tickFrames); });
}

void FmInstrument::updatePedalGain() {
    const float pedal = getController(Expression);
    pedalGain = isPedalForVolume() ? pedal * pedal : 1.0f;
}

// Fades the voices out, changes what has been waiting for that, and fades them in again. What is still on its
// way arrives there too: another program under held notes would otherwise begin with levels of the old one.
void FmInstrument::moveSwitches() {
    if (switchFade == 0 && waitingSwitches.none()) return;
    if (!voices || switchFade == switchTicks) {
        parameters.finish([this](int32_t index, float value) { applyParameter(index, value); });
        bool isNewRatio = false;
        for (int32_t index = 0; index < getParameterCount(true); ++index) {
            if (!waitingSwitches[size_t(index)]) continue;
            applyParameter(index, getParameter(index));
            isNewRatio |= infoTable[index].type == &FmTypes::ratio;
        }
        if (isNewRatio) forEachVoice<FmVoice>([](FmVoice& voice) { voice.operators.align(); });
        waitingSwitches.reset();
    }
    switchFade = !voices ? 0 : switchFade + (waitingSwitches.any() ? 1 : -1);
    switchGain = 0.5f + 0.5f * std::cos(std::numbers::pi_v<float> * float(switchFade) / float(switchTicks));
    if (switchFade == switchTicks) switchGain = 0.0f;
}

bool FmInstrument::isSounding(const FmVoice& voice) const {
    for (int32_t index = 0; index < OperatorBank::operatorCount; ++index)
        if (settings.algorithm->carriers >> index & 1 && !voice.envelopes[index].hasEnded()) return true;
    return false;
}

// Advances a voice's envelopes, glide and modulators by one control tick.
void FmInstrument::advanceVoice(FmVoice& voice) {
    for (int32_t index = 0; index < OperatorBank::operatorCount; ++index) {
        voice.envelopes[index].refresh();
        voice.envelopeLevels[index] = voice.envelopes[index].tick();
    }
    voice.glide = std::fabs(voice.glide) > std::fabs(voice.glideStep) ? voice.glide - voice.glideStep : 0.0f;
    voice.keyPressure += pressureFollow * (voice.keyPressureTarget - voice.keyPressure);
    advanceModulation(voice);
}

void FmInstrument::updateVoice(FmVoice& voice, int32_t frames) {
    modulate(voice, frames);
    updatePitch(voice);
    updateOperators(voice, frames);
}

void FmInstrument::updatePitch(FmVoice& voice) {
    const float pitch = voice.pitch + voice.glide + getController(Bend) + voice.modulation.semitones;
    voice.cyclesPerSample = std::exp2((pitch - 69.0f) / 12.0f) * 440.0f * context->inverseSampleRate;
}

void FmInstrument::updateOperators(FmVoice& voice, int32_t frames) {
    const FmModulation& modulation = voice.modulation;
    const float pitch = voice.pitch + voice.glide;
    const float softness = 1.0f - voice.velocity * voice.velocity;

    const float most = 0.499f * float(steps);
    const Float4 frequencies = atMost(voice.cyclesPerSample * settings.ratios * settings.fines, most);
    const Float4 levels = clampLanes(settings.levels + modulation.levels, 0.0f, 1.0f);
    updateKeyGains(voice, settings.keyScales * (pitch - 60.0f));
    const Float4 scaled = levels * levels * (1.0f - settings.velocities * softness) * voice.keyGains;
    const Float4 peaks = atMost(scaled, 1.0f) * bandGains(frequencies / float(steps));
    Float4 gains = peaks * voice.envelopeLevels;

    voice.loudness = 0.0f;
    for (int32_t index = 0; index < OperatorBank::operatorCount; ++index) {
        if (!(settings.algorithm->carriers >> index & 1)) continue;
        const bool rises = voice.envelopes[index].getStage() == EnvelopeStage::Attack;
        voice.loudness = std::max(voice.loudness, rises ? peaks[index] : gains[index]);
    }
    const float feedback = std::clamp(settings.feedback + modulation.feedback, 0.0f, 1.0f);
    voice.operators.setFeedback(limitPartials(voice, frequencies, gains, feedback * feedback), frames);
    for (int32_t index = 0; index < OperatorBank::operatorCount; ++index) {
        voice.operators.setFrequency(index, frequencies[index] / float(steps));
        voice.operators.setGain(index, gains[index], frames);
    }
    voice.level = voice.loudness;
    if (voice.state == VoiceState::ended) voice.loudness = 1.0f;  // nothing is gained by stopping it again
}

// Partials beyond the sample rate are computed in steps. Modulation that is too deep even for these is
// reduced, by the same amount at every sample rate. Returns the feedback that is left.
float FmInstrument::limitPartials(FmVoice& voice, Float4 frequencies, Float4& gains, float feedback) {
    constexpr int32_t top = OperatorBank::topOperator;
    constexpr float fullIndex = 1.76f;  // of the modulation by full feedback, in radians
    constexpr float partials = 55.0f;   // that full feedback gives
    const FmAlgorithm& algorithm = *settings.algorithm;
    const float highest = highestPartial(steps);
    feedback = std::min(feedback, highest / (partials * frequencies[top]));
    // Feedback turns a sine into a saw, whose edge modulates others like a much higher tone.
    if (!(algorithm.carriers >> top & 1)) feedback = std::min(feedback, 0.85f / std::max(gains[top], 0.85f));
    const float sharpness = fullIndex * feedback * gains[top];
    frequencies[top] /= 1.0f - std::min(sharpness, 0.6f);

    Float4 fitting = gains;
    const bool needsSteps =
        limitModulation(algorithm, highestPartial(1), frequencies, fitting) || sharpness > 0.3f;
    if (needsSteps) limitModulation(algorithm, highest, frequencies, gains);
    voice.operators.setNeedsSteps(needsSteps || voice.neededSteps);  // gains are still on their way
    voice.neededSteps = needsSteps;
    return feedback;
}

// Where partials may end, in cycles per frame: aliases stay above 20 kHz, but for faint ones.
float FmInstrument::highestPartial(int32_t steps) const {
    constexpr float most = 125000.0f;  // fits into the steps of all usual sample rates
    const float hertz = 0.8f * (float(steps) * context->sampleRate - 20000.0f);
    return std::min(hertz, most) * context->inverseSampleRate;
}

}  // namespace Zel::H3M
