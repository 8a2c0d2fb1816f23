/*
 * Sets up and ends a voice; advance in the header moves it and calls handleEnd when it reaches the
 * end. start copies what advance needs from the sample, then sets the pitch, which setStep splits
 * into whole frames and a fraction. setPitch and setLooping can also change a voice that is
 * playing.
 */
#include "engine/samples/SamplePlayer.h"

#include <algorithm>
#include <cmath>

namespace Zel::H3M {

namespace {

constexpr float semitoneToLog = 0.057762265f;  // ln 2 / 12

// A file may ask for any root key and tuning. NaN becomes 0, too.
float limitSpeed(float frames) {
    // The upper limit keeps the step's conversion to int32_t defined.
    return frames > 0.0f ? std::min(frames, 8192.0f) : 0.0f;
}

}  // namespace

bool SamplePlayer::start(Sample* newSample, float semitones, float factor) {
    if (!newSample->getData()) return false;
    if (ownsReference) newSample->addRef();
    sample = newSample;
    // One frame before the start with a full fraction: the first advance carries over onto the
    // sample whatever the step.
    position = -1;
    fraction = 1.0f;
    end = sample->loopLength != 0 ? sample->loopEnd : sample->frames;
    loopLength = sample->loopLength;
    integers = sample->getIntegers();
    floats = sample->getFloats();
    channels = sample->channels;
    second = channels > 1 ? 1 : 0;
    inverseEnd = end != 0 ? 1.0f / float(end) : 1.0f;
    setPitch(semitones, factor);
    readFrame(0, left0, right0);
    readFrame(0, left1, right1);
    return true;
}

void SamplePlayer::setPitch(float semitones, float factor) {
    if (!sample) return;
    rate = limitSpeed(std::exp(semitones * semitoneToLog) * sample->sampleRate * factor);
    setStep(limitSpeed(rate * rateFactor));
}

void SamplePlayer::setStep(float newStep) {
    step = newStep;
    wholeStep = int32_t(step);
    partStep = step - float(wholeStep);
}

void SamplePlayer::setLooping(bool on) {
    if (sample && on)
        loopLength = sample->loopLength != 0 ? sample->loopLength : end;
    else
        loopLength = 0;
}

bool SamplePlayer::handleEnd() {
    // With end 100, a loop of 10 and position 125, it goes back 25 / 10 + 1 = 3 loops, to 95.
    if (loopLength > 0) {
        // A fast player may be whole loops ahead.
        position -= ((position - end) / loopLength + 1) * loopLength;
        return true;
    }
    position = 0;
    fraction = rate = 0.0f;
    setStep(0.0f);
    left0 = left1 = right0 = right1 = 0.0f;
    return false;
}

void SamplePlayer::stop() {
    if (ownsReference && sample) {
        sample->release();
        sample = nullptr;
    }
    rate = 0.0f;
    setStep(0.0f);
}

}  // namespace Zel::H3M
