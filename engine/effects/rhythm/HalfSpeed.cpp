#include "engine/effects/rhythm/HalfSpeed.h"

#include <algorithm>

#include "engine/blocks/modulators/SongTime.h"
#include "engine/effects/common/MixLaw.h"
#include "engine/parameters/NoteValues.h"
#include "engine/parameters/SharedTypes.h"

namespace Zel::H3M {

namespace {
constexpr double lowestTempo = 50.0;  // beats per minute
constexpr float longestFade = 0.2f;   // seconds, between two loops

// A frequency that shows "Off" at one end.
class kxParameterTypeFilter_withOff : public kxParameterTypeExp {
public:
    explicit kxParameterTypeFilter_withOff(float off) : kxParameterTypeExp(20.0f, 20000.0f, "Hz"), off(off) {}
    ShortText formatValue(float x) const override {
        return x == off ? "Off" : kxParameterTypeExp::formatValue(x);
    }
    ShortText formatUnit(float x) const override { return x == off ? "" : kxParameterTypeExp::formatUnit(x); }
    float parseText(std::string_view text, float current) const override {
        return text.starts_with("Off") ? off : kxParameterTypeExp::parseText(text, current);
    }

private:
    float off;
};

constexpr std::string_view loopNotes =
    "1/16|1/8T|1/16D|1/8|1/4T|1/8D|1/4|1/2T|1/4D|1/2|3/4|1 Bar|1.5 Bars|2 Bars|4 Bars";
const kxParameterTypeString loopType{loopNotes};
constexpr auto loopLengths = beatsOfNotes<countOfNotes(loopNotes)>(loopNotes);
const kxParameterTypeString modeType{"*1.5|*2|*4"};
const kxParameterTypeString fadeType{"Hard|Soft|1/16|1/8|1/4|1/2|1 Bar|2 Bars|4 Bars"};
const kxParameterTypeExp smoothType{1.0f, 1000.0f * longestFade, "ms"};
const kxParameterTypeFilter_withOff highpassType{0.0f}, lowpassType{1.0f};
}  // namespace

const kxParameterInfo HalfSpeed::parameters[] = {
    {On, "On", 0, 1.0f, "On", &SharedTypes::onOff},
    {LoopLength, "LoopLength", 0, 0.77f, "LoopLength", &loopType},
    {Mode, "Mode", 0, 0.5f, "Mode", &modeType},
    {FadeInTime, "FadeInTime", 0, 0.0f, "Fade In", &fadeType},
    {FadeOutTime, "FadeOutTime", 0, 0.0f, "Fade Out", &fadeType},
    {Smooth, "Smooth", 0, 0.3f, "Loop Fade", &smoothType},
    {HPF, "HPF", 0, 0.0f, "HPF", &highpassType},
    {LPF, "LPF", 0, 1.0f, "LPF", &lowpassType},
    {Band, "Band", 0, 0.0f, "Band", &SharedTypes::onOff},
    {Mix, "Mix", 0, 1.0f, "Mix", &SharedTypes::percent},
};

HalfSpeed::HalfSpeed(kxDSP_Parent* owner, H3ProcessContext* context) : H3Effect(owner, context) {
    registerParameters(parameters, parameterCount, parameterCount);
}

bool HalfSpeed::prepare(H3ProcessContext* newContext) {
    H3Effect::prepare(newContext);
    // The longest loop at the lowest tempo and speed, and half a second to spare
    const auto length = int32_t((60.0 / lowestTempo * 16.0 * 0.75 + 0.5) * double(sampleRate));
    for (DelayRing& side : recording) side.prepare(length + 1);
    longestDelay = float(length) - longestFade * sampleRate;
    tailLength = length;

    for (SweptFilter* filter : {&highpass, &lowpass, &liveHighpass, &liveLowpass})
        filter->prepare(sampleRate);
    updateTempo();
    reapplyParameters();
    rest(0);
    delay = previousDelay = 0.0f;
    blend = 1.0f;
    blendStep = 0.0f;
    untilRestart = double(sampleRate);
    isDue = hasRestarted = hasJumped = false;
    return true;
}

void HalfSpeed::notify(uint32_t flags, double) {
    updateTempo();
    if (flags & (Transport::started | Transport::jumped)) hasJumped = true;
}

void HalfSpeed::updateTempo() {
    const double tempo = context->tempo > 0.0 ? context->tempo : 120.0;
    tempoFactor = 1.0;
    while (tempo * tempoFactor < lowestTempo) tempoFactor *= 2.0;
    samplesPerBeat = double(sampleRate) * 60.0 / (tempo * tempoFactor);
}

void HalfSpeed::setParameter(int32_t index, float value) {
    H3Effect::setParameter(index, value);
    switch (index) {
        case LoopLength:
            loopBeats = loopLengths[size_t(loopType.toStep(value))];
            return;
        case Mode:
            slowdown = 0.25f * float(modeType.toStep(value) + 1);
            return;
        case HPF:
        case LPF:
        case Band:
            updateBands();
            return;
        case Mix:
            dry.set(dryGain(value));
            wet.set(0.5f * wetGain(value));  // the recording reads with a gain of 2
            return;
        default:
            return;
    }
}

void HalfSpeed::updateBands() {
    const float low = getParameter(HPF), high = getParameter(LPF);
    const float highest = 0.455f * sampleRate;  // 20 kHz at 44.1 kHz
    for (SweptFilter* filter : {&highpass, &liveLowpass})
        filter->setFrequency(std::min(highpassType.toPlain(low), highest));
    for (SweptFilter* filter : {&lowpass, &liveHighpass})
        filter->setFrequency(std::min(lowpassType.toPlain(high), highest));
    const bool isAlone = getParameter(Band) >= 0.5f;
    lowShare.set(low > 0.0f && !isAlone ? 1.0f : 0.0f);
    highShare.set(high < 1.0f && !isAlone ? 1.0f : 0.0f);
}

// Loops start on the grid of the song, but not twice within a quarter of one.
double HalfSpeed::samplesToRestart(int32_t samplesFromBlockStart) {
    const double position = songPosition(*context) + samplesFromBlockStart * context->beatsPerSample;
    const double passed = wrap(position * tempoFactor, loopBeats);
    const double tolerance = hasJumped ? 0.01 : 0.5 / samplesPerBeat;  // beats: the start may be now
    const double left = passed < tolerance ? 0.0 : loopBeats - passed;
    if (left >= 0.25 * loopBeats) hasRestarted = false;
    return (hasRestarted ? left + loopBeats : left) * samplesPerBeat;
}

void HalfSpeed::restart() {
    previousDelay = delay;
    delay = 0.0f;
    blend = 0.0f;
    const float halfLoop = float(0.5 * loopBeats * samplesPerBeat);
    const float fade = smoothType.toPlain(getParameter(Smooth)) * 0.001f * sampleRate;
    blendStep = 1.0f / std::min(halfLoop, fade);
    isDue = false;
    hasRestarted = true;
}

float HalfSpeed::fadeStep(Parameter time) const {
    const int32_t choice = fadeType.toStep(getParameter(time));
    if (choice < 2) return 1.0f / ((choice == 0 ? 0.005f : 0.02f) * sampleRate);
    return 1.0f / float(0.25 * double(1 << (choice - 2)) * samplesPerBeat);
}

float HalfSpeed::readSlowed(int side) const {
    const auto read = [&](float from) {
        return recording[side].readSpread(std::min(from, float(recording[side].getLength() - 1)), slowdown);
    };
    return blend < 1.0f ? read(delay) * blend + read(previousDelay) * (1.0f - blend) : read(delay);
}

void HalfSpeed::playSlowed(float** in, int32_t frames, int32_t offset, int32_t samplesFromBlockStart) {
    for (int32_t i = 0; i < frames; ++i) {
        blend = std::min(blend + blendStep, 1.0f);
        for (int side = 0; side < 2; ++side) {
            const float input = in[side][offset + i];
            lows.samples[side][i] = highs.samples[side][i] = input;
            recording[side].push(input);
            slowed.samples[side][i] = readSlowed(side);
        }
        delay += slowdown;
        previousDelay += slowdown;
        untilRestart -= 1.0;
        if (untilRestart < 0.5 || delay >= longestDelay) isDue = true;
        if (isDue && blend >= 1.0f) {
            restart();
            untilRestart = samplesToRestart(samplesFromBlockStart + i + 1);
        }
    }
}

void HalfSpeed::mixPiece(float** in, float** out, int32_t frames, int32_t offset) {
    for (int32_t i = 0; i < frames; ++i) {
        highpass.process(slowed.samples[0][i], slowed.samples[1][i]);
        lowpass.process(slowed.samples[0][i], slowed.samples[1][i]);
        liveLowpass.process(lows.samples[0][i], lows.samples[1][i]);
        liveHighpass.process(highs.samples[0][i], highs.samples[1][i]);
    }
    const float step = getParameter(On) > 0.5f ? fadeStep(FadeInTime) : -fadeStep(FadeOutTime);
    for (int32_t i = 0; i < frames; ++i) {
        presence = std::clamp(presence + step, 0.0f, 1.0f);
        const float dryLevel = dry.next(), wetLevel = wet.next();
        const float lowLevel = lowShare.next(), highLevel = highShare.next();
        for (int side = 0; side < 2; ++side) {
            const float input = in[side][offset + i];
            const float all = lowLevel * lows.samples[side][i] + highLevel * highs.samples[side][i] +
                              slowed.samples[side][i];
            out[side][offset + i] = input + presence * (dryLevel * input + wetLevel * all - input);
        }
    }
}

void HalfSpeed::rest(int32_t) {
    snapSmoothers(wet, dry, lowShare, highShare);
    for (SweptFilter* filter : {&highpass, &lowpass, &liveHighpass, &liveLowpass}) filter->settle();
    presence = getParameter(On) > 0.5f ? 1.0f : 0.0f;
}

void HalfSpeed::render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) {
    beginSmoothers(smoothingCoefficient, wet, dry, lowShare, highShare);
    // A restart that was about to come stays when the song's position skips it by a few samples.
    const double next = samplesToRestart(0);
    if (hasJumped || untilRestart > frames || next < frames) untilRestart = next;
    hasJumped = false;
    for (int32_t done = 0; done < frames; done += pieceLength) {
        const int32_t count = std::min(pieceLength, frames - done);
        playSlowed(in, count, offset + done, done);
        mixPiece(in, out, count, offset + done);
    }
}

}  // namespace Zel::H3M
