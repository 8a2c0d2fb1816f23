#include "engine/effects/tools/Metronome.h"

#include <algorithm>
#include <cmath>

#include "engine/blocks/modulators/SongTime.h"
#include "engine/instance/H3Instance.h"
#include "engine/parameters/SharedTypes.h"
#include "engine/patch/H3Patch.h"
#include "engine/patch/H3StreamManager.h"

namespace Zel::H3M {

namespace {

constexpr float audible = 1e-4f;

const kxParameterTypeExp pitchType{250.0f, 4000.0f, "Hz"};
const kxParameterTypeOff123 outputType{"Patch", 0, 16};

}  // namespace

const kxParameterInfo Metronome::parameters[] = {
    {On, "On", 0, 0.0f, "On", &SharedTypes::onOff},
    {Level, "Level", 0, 0.5f, "Level", &SharedTypes::level},
    {Decay, "Decay", 0, 0.5f, "Decay", &SharedTypes::percent},
    {Pitch, "Pitch", 0, 0.5f, "Pitch", &pitchType},
    {Accent, "Accent", 0, 0.2f, "Accent Level", &SharedTypes::percent},
    {AccentPitch, "AccentPitch", 0, 0.5f, "Accent Pitch", &SharedTypes::percent},
    {OutputBus, "OutputBus", 0, 0.0f, "Output Bus", &outputType},
};

Metronome::Metronome(kxDSP_Parent* owner, H3ProcessContext* context) : H3Effect(owner, context) {
    registerParameters(parameters, parameterCount, parameterCount);
    if (const H3Patch* patch = H3Patch::fromOwner(owner)) {
        streams = patch->getStreamManager();
        instance = patch->getInstance();
    }
}

bool Metronome::prepare(H3ProcessContext* newContext) {
    H3Effect::prepare(newContext);
    announced = false;
    click = 0.0f;
    return true;
}

void Metronome::idle() {
    H3Effect::idle();
    if (announced == isOn()) return;
    announced = !announced;
    if (instance) instance->setProperty(Property::metronome, &announced, 1);
}

bool Metronome::isSounding() const {
    return std::fabs(click) > audible;
}

// Samples from the start of the block to the click that falls into it, or -1. The song is divided into
// eighths: every second one is a beat, but in bars with an odd number of them each is.
int32_t Metronome::findClick(int32_t frames, bool& isAccented) const {
    const double eighths = std::max(std::floor(2.0 * context->beatsPerBar + 0.5), 1.0);
    const double position = 2.0 * (songPosition(*context) - context->beatsPerSample);
    const double next = std::floor(position) + 1.0;
    const double inBar = wrap(next, eighths);
    isAccented = inBar == 0.0;
    const bool isBeat = wrap(eighths, 2.0) != 0.0 || wrap(inBar, 2.0) == 0.0;
    const double distance = (next - position) * 0.5 * context->samplesPerBeat;
    return isBeat && context->samplesPerBeat > 0.0 && distance < frames + 1 ? int32_t(distance) : -1;
}

void Metronome::startClick(bool isAccented) {
    const float level = getParameter(Level) * getParameter(Level), accent = 0.7f * getParameter(Accent);
    click = level * (isAccented ? 1.0f + accent : 1.0f - accent);
    halfPeriod = sampleRate / pitchType.toPlain(getParameter(Pitch));
    if (isAccented) halfPeriod *= std::exp(-1.3863f * getParameter(AccentPitch));  // up to two octaves
    countdown = halfPeriod;
}

void Metronome::renderClick(float** buffers, int32_t frames, int32_t offset) {
    const float decay = std::exp(-std::exp(7.0f - 4.5f * getParameter(Decay)) * inverseSampleRate);
    for (int32_t i = offset; i < offset + frames; ++i) {
        if (--countdown < 0.0f) {
            click = -click;
            countdown += halfPeriod;
        }
        click *= decay;
        buffers[0][i] += click;
        buffers[1][i] += click;
    }
}

void Metronome::render(float**, float** out, int32_t frames, int32_t* flags, int32_t offset) {
    if (!isOn() || getParameter(Level) * getParameter(Level) < audible) {
        click = 0.0f;
        return;
    }
    const int32_t bus = outputType.toStep(getParameter(OutputBus));
    const bool hasOwnOutput = bus > 0 && streams;
    float** buffers = hasOwnOutput ? streams->getBusBuffers(bus - 1, 2) : out;

    bool isAccented = false;
    const int32_t start = findClick(frames, isAccented);
    const int32_t before = start < 0 ? frames : start;
    bool sounds = isSounding();
    if (sounds) renderClick(buffers, before, offset);
    if (start >= 0) {
        startClick(isAccented);
        renderClick(buffers, frames - before, offset + before);
        sounds = true;
    }
    if (sounds && !hasOwnOutput) *flags &= ~ProcessFlag::outputSilent;
}

}  // namespace Zel::H3M
