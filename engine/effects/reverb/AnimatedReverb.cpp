/*
 * Plays a modulated tank whose tail can be doubled an octave up and down. The input passes both
 * cut filters, the pre-delay and a diffuser before it reaches the tank; the octaves are then made
 * from the tail and added to it, and the compressor takes the sum. Each Octave skips its shifter
 * while it is silent and waits for the shifter's old contents to run out before it fades in.
 * Parameters mostly set targets, which settle() jumps to and makeWet() glides to.
 */
#include "engine/effects/reverb/AnimatedReverb.h"

#include "engine/parameters/SharedTypes.h"

namespace Zel::H3M {

namespace {
const kxParameterTypeString modeType{
    "1 Wall|2 Walls|3 Walls|4 Walls|5 Walls|6 Walls|7 Walls|8 Walls|Opposed"};
const kxParameterTypeExp rateType{0.05f, 5, "Hz", "%.2f"};
const kxParameterTypeStyleMix octavesType{"Down", "Up"};
}  // namespace

const kxParameterInfo AnimatedReverb::parameters[] = {
    {PreDelay, "PreDelay", 0, 0.2f, "Pre-Delay", &preDelayType},
    {RTimeMain, "RTimeMain", 0, 0.65f, "Time", &timeType},
    {RoomSize, "RoomSize", 0, 0.7f, "Size", &SharedTypes::percent},
    {RTimeHigh, "RTimeHigh", 0, 0.45f, "High Time", &bandTimeType, "How long the highs last"},
    {Mix, "Mix", 0, 0.4f, "Mix", &SharedTypes::percent},
    {Mode, "Mode", 0, 7 / 8.0f, "Mode", &modeType, "Which walls move", ParameterFlags::character},
    {ModRate, "ModRate", 0, 0.6f, "Mod Rate", &rateType},
    {ModDepth, "ModDepth", 0, 0.7f, "Mod Depth", &SharedTypes::percent, "How far the walls move"},
    {LowCut, "LowCut", 0, 0.4f, "Low Cut", &SharedTypes::lowFrequency},
    {HighCut, "HighCut", 0, 0.8f, "High Cut", &SharedTypes::highFrequency},
    {Octaves, "Octaves", 0, 0.0f, "Octaves", &SharedTypes::percent, "Level of the tail's octaves"},
    {OctavesMix, "OctavesMix", 0, 1.0f, "Octaves Mix", &octavesType},
    {Threshold, "Threshold", 0, 0.85f, "Threshold", &SharedTypes::threshold, "Of the tail's compressor"},
    {Attack, "Attack", 0, 0.6f, "Attack", &SharedTypes::shortTime},
    {Release, "Release", 0, 0.5f, "Release", &SharedTypes::longTime},
};

AnimatedReverb::AnimatedReverb(kxDSP_Parent* owner, H3ProcessContext* context)
    : TankReverb(owner, context, parameters, parameterCount, TankTunings::animated, 0.6f),
      up{{this, context}},
      down{{this, context}},
      compressor(this, context) {
    up.shifter.setParameter(PitchShifter::Shift, 0.75f);
    down.shifter.setParameter(PitchShifter::Shift, 0.25f);
    for (Octave* octave : {&up, &down}) octave->shifter.setProperty(code("revb"), nullptr, 0);
}

void AnimatedReverb::build() {
    TankReverb::build();
    room.tank.setDensity(0.6f);  // unmodulated delays would ring
    denseStart.prepare(sampleRate);
    for (Octave* octave : {&up, &down}) {
        octave->shifter.prepare(context);
        // Taken from the longest delay the shifter can have, in whole frames at the current sample
        // rate, so it is worked out anew with each build.
        octave->delay = int32_t(PitchShifter::longestSeconds * sampleRate);
    }
    compressor.prepare(context);
    compressor.setParameter(Compressor::Ratio, 0.6f);
}

void AnimatedReverb::settle() {
    TankReverb::settle();
    snapSmoothers(up.gain, down.gain);
    // Sets both filters from the stored values with true as the last argument, where
    // setParameter() passes false while sound may be running.
    lowCut.setHighpass(plain(LowCut), 0.7f, 1.0f, sampleRate, true);
    highCut.setLowpass(plain(HighCut), 0.7f, 1.0f, sampleRate, true);
}

void AnimatedReverb::idle() {
    TankReverb::idle();
    for (Octave* octave : {&up, &down}) octave->shifter.idle();
}

void AnimatedReverb::setParameter(int32_t index, float value) {
    TankReverb::setParameter(index, value);
    switch (index) {
        case Mode:
            room.tank.setMode(modeType.toStep(value));
            updateRoom();
            break;
        case ModRate:
        // Either knob sends both values, as the tank takes them in one call. The depth is squared
        // for fine control at the low end: 0.7 gives 0.0049 of at most 0.01.
        case ModDepth: {
            const float depth = getParameter(ModDepth);
            room.tank.setModulation(plain(ModRate), 0.01f * depth * depth);
            updateRoom();
            break;
        }
        case LowCut:
            lowCut.setHighpass(plain(index), 0.7f, 1.0f, sampleRate, false);
            break;
        case HighCut:
            highCut.setLowpass(plain(index), 0.7f, 1.0f, sampleRate, false);
            break;
        case Octaves:
        case OctavesMix: {
            // In the middle of the mix both octaves play at full level, and towards an end only
            // the other one fades: at 0.25 the upper has half the level and the lower all of it,
            // at 0 the upper is gone.
            const float level = getParameter(Octaves), mix = getParameter(OctavesMix);
            up.gain.set(level * std::min(2.0f * mix, 1.0f));
            down.gain.set(level * std::min(2.0f - 2.0f * mix, 1.0f));
            break;
        }
        case Threshold:
            compressor.setParameter(Compressor::Threshold, value);
            break;
        case Attack:
            compressor.setParameter(Compressor::Attack, value);
            break;
        case Release:
            compressor.setParameter(Compressor::Release, value);
            break;
    }
}

void AnimatedReverb::Octave::add(float* const* channels, int32_t frames, float smoothingSpeed) {
    // Saves the work of the shifter while nothing is heard or about to be. The shifter then still
    // holds sound from before the pause, so the wait is set to its full delay each time.
    if (gain.get() == 0.0f && gain.getTarget() == 0.0f) {
        silentFrames = delay;
        return;
    }
    // The shifter works in place, so it gets a copy; the channels keep the tail that the octave is
    // added to.
    float shifted[2][longestRun];
    for (int side = 0; side < 2; ++side) std::copy_n(channels[side], frames, shifted[side]);
    float* buffers[] = {shifted[0], shifted[1]};
    int32_t flags = 0;
    shifter.process(buffers, buffers, frames, &flags, 0);
    // Feeds the shifter but drops its output until the old sound is out, and holds the gain at 0
    // so that the fade starts after the wait. With a delay of 1000 frames and runs of 64, 16 runs
    // stay silent; the counter may end below 0, which counts as done.
    if (silentFrames > 0) {
        silentFrames -= frames;
        gain.startFrom(0.0f);
        return;
    }
    // at() reads the ramp without moving it, so both sides get the same gains; advance() moves on
    // once, after both.
    gain.begin(smoothingSpeed);
    for (int side = 0; side < 2; ++side)
        for (int32_t i = 0; i < frames; ++i) channels[side][i] += gain.at(i) * shifted[side][i];
    gain.advance(frames);
}

void AnimatedReverb::makeWet(float* const* channels, int32_t frames) {
    for (int32_t i = 0; i < frames; ++i) {
        float &left = channels[0][i], &right = channels[1][i];
        lowCut.processStereoSmoothed(left, right, left, right);
        highCut.processStereoSmoothed(left, right, left, right);
    }
    preDelay.process(channels, frames);
    denseStart.process(channels, frames);
    // The room may split the run, so the tank gets pointers moved on by start.
    room.process(frames, smoothingSpeed(), [&](int32_t start, int32_t count) {
        room.tank.process(channels[0] + start, channels[1] + start, count);
    });
    // Order matters: the second call shifts a tail that already contains the first octave.
    up.add(channels, frames, smoothingSpeed());
    down.add(channels, frames, smoothingSpeed());
    // Last, so that the octaves drive the compressor as well as the tail.
    for (int32_t i = 0; i < frames; ++i) compressor.processStereoSample(channels[0][i], channels[1][i]);
}

}  // namespace Zel::H3M
