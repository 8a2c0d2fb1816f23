/*
 * Mixes a patch's block into the shared buses. The setters only compute gain targets; process()
 * moves the current gains towards them while it adds the input to the sends, then to the output
 * that is fading out, then to the present one. A new output waits in chosenBus until process() can
 * start a crossfade between formerSides and sides. The targets in formerSides stay 0, so whatever
 * gain is moved there fades away.
 */
#include "engine/patch/H3SendAndOutput.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/core/Codes.h"
#include "engine/patch/H3StreamManager.h"

namespace Zel::H3M {

void H3SendAndOutput::prepare(H3StreamManager* newStreams, float newRampRate) {
    streams = newStreams;
    rampRate = newRampRate;
    masterAux = streams && streams->getMasterAux();
    outputBus = chosenBus;
    updateMainGains();
    finishRamps();
    sounds = false;
}

void H3SendAndOutput::setLevel(float newLevel) {
    level = newLevel;
    updateMainGains();
}

void H3SendAndOutput::setPan(float newPan) {
    pan = newPan;
    updateMainGains();
}

void H3SendAndOutput::setMasterGain(float gain) {
    masterGain = gain;
    updateMainGains();
}

void H3SendAndOutput::setSend(int32_t index, bool on, bool beforeLevel, float sendLevel) {
    Send& send = sends[index];
    send.on = on;
    send.beforeLevel = beforeLevel;
    send.level = sendLevel;
    updateSend(send);
}

// A sounding patch crossfades, to one output after the other. A silent one starts at its full level.
void H3SendAndOutput::changeOutput(bool sounded) {
    // True when the patch goes back to the output that it is just leaving, which can turn both
    // ramps around at once. Any other choice waits for the fade to end: outputBus still differs,
    // so process() asks again in the next block.
    const bool returns = chosenBus == formerBus;
    if (isFormerAudible() && !returns) return;
    formerBus = std::exchange(outputBus, chosenBus);
    updateMainGains();
    if (outputLocked) return;
    // From output 1 at gain 0.6 to output 2, the former gains start at 0.6 and the new ones at 0.
    // If the patch returns when both stand at 0.3, both go on from 0.3.
    for (int32_t side = 0; side < sideCount; ++side) {
        std::swap(sides[side].current, formerSides[side].current);
        if (!returns) sides[side].current = 0.0f;
    }
    if (!sounded) finishRamps();
}

bool H3SendAndOutput::isFormerAudible() const {
    return formerBus != 0 && formerSides[left].current + formerSides[right].current != 0.0f;
}

void H3SendAndOutput::finishRamps() {
    for (Gain& gain : sides) gain.current = gain.target;
    for (Gain& gain : formerSides) gain.current = 0.0f;
    for (Send& send : sends) send.gain.current = send.gain.target;
}

void H3SendAndOutput::lockOutput(bool locked) {
    outputLocked = locked;
    updateMainGains();
}

void H3SendAndOutput::updateMainGains() {
    const bool reachesMasterAux = masterAux && outputBus == 1 && !outputLocked;
    const float gain = reachesMasterAux ? level : level * masterGain;
    const float middle = (pan - pan * pan) * 0.8284f;  // lifts the centre to the same loudness as the sides
    // With pan 0.5 middle is 0.2071, so both sides get 1.4142 x 0.7071 = 1 times the gain. With
    // pan 0 the left gets 1.4142 and the right 0. The squares add up to 2 either way.
    sides[left].target = gain * 1.4142137f * (1.0f - pan + middle);
    sides[right].target = gain * 1.4142137f * (pan + middle);
    sides[centre].target = gain;
    for (Send& send : sends) updateSend(send);
}

void H3SendAndOutput::updateSend(Send& send) {
    send.gain.target = !send.on ? 0.0f : send.beforeLevel ? send.level : send.level * level;
}

void H3SendAndOutput::process(float** inputs, int32_t frames, int32_t offset, int32_t channels) {
    const bool sounded = std::exchange(sounds, channels > 0 && streams);
    if (chosenBus != outputBus) changeOutput(sounded);
    if (!sounds) {
        finishRamps();
        return;
    }
    for (int32_t index = 0; index < sendCount; ++index) {
        Gain& gain = sends[index].gain;
        // Leaves a silent send unopened, so that its usage doesn't count channels that this patch
        // never filled.
        if (gain.current == 0.0f && gain.target == 0.0f) continue;
        float** bus = streams->getSendBus(index, channels);
        for (int32_t channel = 0; channel < channels; ++channel)
            mix(inputs[channel] + offset, bus[channel] + offset, frames, gain);
        advance(gain, frames);
    }

    if (masterAux != streams->getMasterAux()) {
        masterAux = !masterAux;
        updateMainGains();
    }
    if (isFormerAudible()) playTo(formerBus - 1, formerSides, inputs, frames, offset, channels);
    if (outputBus != 0 || outputLocked)
        playTo(outputLocked ? -1 : outputBus - 1, sides, inputs, frames, offset, channels);
}

void H3SendAndOutput::playTo(int32_t bus, Gain* gains, float** inputs, int32_t frames, int32_t offset,
                             int32_t channels) {
    constexpr Side sideOf[Channel::count] = {left, right, left, right, centre, centre, left, right};
    float** outputs = streams->getBusBuffers(bus, channels);
    for (int32_t channel = 0; channel < channels; ++channel)
        mix(inputs[channel] + offset, outputs[channel] + offset, frames, gains[sideOf[channel]]);
    // Comes after all channels, because several of them share a side and must ramp alike.
    for (int32_t side = 0; side < sideCount; ++side) advance(gains[side], frames);
}

void H3SendAndOutput::mix(const float* input, float* output, int32_t frames, const Gain& gain) const {
    const float start = gain.current;
    // With a rampRate of 0.01, going from 0 to 1 gives 32 samples the gains 0 to 0.31, and
    // advance() then stores 0.32. frames x rampRate mustn't exceed 1, or the gain overshoots.
    const float step = (gain.target - gain.current) * rampRate;
    if (step != 0.0f) {
        for (int32_t i = 0; i < frames; ++i) output[i] += input[i] * (start + step * float(i));
    } else if (start != 0.0f) {
        for (int32_t i = 0; i < frames; ++i) output[i] += input[i] * start;
    }
}

void H3SendAndOutput::advance(Gain& gain, int32_t frames) const {
    gain.current += (gain.target - gain.current) * rampRate * float(frames);
    // Each block covers a share of what is left, so the gain would only creep towards its target.
    // A fade has to reach exactly 0 before isFormerAudible() lets the next output start.
    if (std::abs(gain.target - gain.current) < 0.0001f) gain.current = gain.target;
}

void updatePeak(const float* samples, int32_t frames, float* peak) {
    // A block of 64 is judged by samples 2, 4, 8, 16 and 32; one of up to two samples leaves the
    // peak unchanged.
    for (int32_t i = 2; i < frames; i *= 2) *peak = std::max(*peak, std::abs(samples[i]));
}

}  // namespace Zel::H3M
