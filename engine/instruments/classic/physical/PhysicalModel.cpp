/*
 * Plays each note as a sample that excites a tuned string loop, with a gain that decays per
 * sample. A note-on only prepares a voice; render lends it a delay line, tunes the string and
 * mixes it. Releasing a voice just changes its state and decay, and render frees it once it has
 * faded. The delay lines are borrowed from a cache, so a voice must give its buffer back before it
 * is freed or reclaimed.
 */
#include "engine/instruments/classic/physical/PhysicalModel.h"

#include <numbers>

#include "engine/blocks/filters/DcBlocker.h"
#include "engine/core/Noise.h"
#include "engine/instruments/classic/SampledVoice.h"
#include "engine/instruments/common/Pitch.h"
#include "engine/parameters/SharedTypes.h"
#include "engine/patch/H3Patch.h"

namespace Zel::H3M {

namespace {

enum Parameter : int32_t { Formant, Damping, Inharmonic, Content, parameterCount };

const kxParameterInfo parameters[parameterCount] = {
    {Formant, "Formant", 0, 0.5f, "Formant", &SharedTypes::percent, "e.g. Body size"},
    {Damping, "Damping", 0, 0.95f, "Damping", &SharedTypes::percent, "e.g. String thickness"},
    {Inharmonic, "Inharmonic", 0, 0.0f, "Inharmonic", &SharedTypes::percent, "Harmonic stretch amount"},
    {Content, "Content", ParameterGroup::text},
};

// Of the gain, per sample.
constexpr float heldDecay = 0.99999f, releaseDecay = 0.999f, fastDecay = 0.99f;

// A delay line, an all-pass for the rest of the period and a low-pass for the losses, in a loop.
class String {
public:
    // Must come before tune and process, which use the size of the line.
    void setLine(std::span<float> newLine) { line = newLine; }

    // Delay that moves from the line into the all-pass stretches the partials.
    void tune(float cyclesPerSample, float newDamping, float inharmonicity) {
        damping = newDamping;
        rumble.setFrequency(0.1f * cyclesPerSample);
        const float period = 1.0f / cyclesPerSample;
        // At low frequencies the low-pass delays by 1 / damping - 1 samples: 0.25 for a damping of
        // 0.8.
        const float delay = period - (1.0f / damping - 1.0f);  // without that of the low-pass
        // The all-pass is stable for delays between 0 and half a period.
        const float shortestLine = std::floor(delay - 0.5f * period) + 1.0f;
        // For a period of 100, a delay of 99.95 and no inharmonicity, the line takes 99 samples
        // and the all-pass 0.95. With 0.25, the line takes 74 and the all-pass 25.95. With 0.5,
        // the result of 49 is raised to the shortest line, 50.
        const float lineDelay =
            std::max({std::trunc(delay - 0.5f - std::floor(period * inharmonicity)), shortestLine, 1.0f});
        const float rest = std::max(delay - lineDelay, 0.1f);
        const float angle = std::numbers::pi_v<float> * cyclesPerSample;
        // This coefficient gives the all-pass a phase delay of rest samples exactly at the
        // fundamental, so the note stays in tune while higher partials are delayed less and turn
        // sharp.
        allpass = std::sin((1.0f - rest) * angle) / std::sin((1.0f + rest) * angle);
        // The inner remainder keeps the unsigned subtraction from going below zero when the period
        // is longer than the line.
        readIndex = (writeIndex + line.size() - size_t(lineDelay) % line.size()) % line.size();
    }

    float process(float excitation) {
        // What an earlier note left in the line stays unheard.
        const float x =
            rumble.process(excitation) + (isFull || readIndex < writeIndex ? line[readIndex] : 0.0f);
        // First-order all-pass. It needs the previous input and output, so allpassInput may change
        // only afterwards.
        allpassOutput = allpass * (x - allpassOutput) + allpassInput;
        allpassInput = x;
        // One-pole low-pass: a damping of 1 passes everything, and smaller values lose more treble
        // on each round.
        output += damping * (allpassOutput - output);
        line[writeIndex] = output;
        if (++readIndex == line.size()) readIndex = 0;
        if (++writeIndex == line.size()) {
            writeIndex = 0;
            isFull = true;
        }
        return output;
    }

private:
    DcBlocker rumble;  // far below the note, where the loop would gather it and hardly lose any
    std::span<float> line;
    size_t readIndex = 0, writeIndex = 0;
    // Set when the write index first wraps. From then on this note has written the whole line, and
    // until then only the part before writeIndex.
    bool isFull = false;
    float allpass = 0.0f, allpassInput = 0.0f, allpassOutput = 0.0f;
    float damping = 1.0f, output = 0.0f;
};

}  // namespace

struct PhysicalModel::Voice : SampledVoice<H3Voice> {
    // At 48 kHz, releaseDecay lowers the gain to a thousandth in about 144 ms and fastDecay in
    // about 14 ms.
    void release(int32_t newState, float newDecay) {
        state = newState;
        decay = newDecay;
    }

    // Retunes only when a parameter has changed, which spares the sines in most blocks. The
    // initial values of -1 force the first tuning. The scaling keeps the string's damping at 0.1
    // or more, so its reciprocal stays finite.
    void follow(float damping, float inharmonic) {
        if (damping == tunedDamping && inharmonic == tunedInharmonic) return;
        tunedDamping = damping;
        tunedInharmonic = inharmonic;
        string.tune(cyclesPerSample, 0.9f * damping + 0.1f, 0.5f * inharmonic);
    }

    // The sample's first channel plucks the string, and its second is heard beside it.
    void render(float* left, float* right, int32_t frames) {
        String loop = string;  // copies can stay in registers
        float fading = gain, sample = 0.0f;
        for (int32_t i = 0; i < frames; ++i) {
            float pluck = 0.0f, direct = 0.0f;
            if (player.rate != 0.0f) {
                player.advance();
                pluck = player.left() * (2.0f + whiteNoiseUnipolar());
                direct = player.right();
            }
            // The gain acts on the loop's output and not on what circulates, so a release fades
            // the string whatever its own losses. The direct sound gets the gain twice and fades
            // twice as fast in decibels.
            sample = fading * (fading * direct + loop.process(pluck));
            fading *= decay;
            left[i] += sample;
            right[i] += sample;
        }
        string = loop;
        gain = fading;
        lastLeft = lastRight = sample;
    }

    RealtimeBufferCache::Buffer* buffer = nullptr;  // null until one is free
    String string;
    float cyclesPerSample = 0.0f;
    float gain = 0.0f;
    float decay = heldDecay;
    float tunedDamping = -1.0f, tunedInharmonic = -1.0f;  // parameter values
};

PhysicalModel::PhysicalModel(kxDSP_Parent* owner, H3ProcessContext* context)
    : Instrument(owner, context), map(owner, isSampleMap) {
    registerParameters(parameters, Content, parameterCount);
    // Without a patch around it, the instrument is given no voices here.
    if (H3Patch* patch = H3Patch::fromOwner(owner)) setPatch(&patch->getVoices());
}

bool PhysicalModel::setProperty(uint32_t code, const void* data, int32_t size) {
    return code == Content && map.load(data, size);
}

const void* PhysicalModel::getProperty(uint32_t code, int32_t* size) {
    return code == Content ? map.getPath(size) : kxDSP::getProperty(code, size);
}

bool PhysicalModel::prepare(H3ProcessContext* newContext) {
    // Voices return their buffers before the cache is configured for a new size.
    releaseVoices();
    declick = {};
    Instrument::prepare(newContext);
    delayLines.configure(int32_t(0.05f * context->sampleRate), 8);  // keys below 20 Hz wrap around
    return true;
}

void PhysicalModel::idle() {
    kxDSP::idle();
    delayLines.refill();
}

bool PhysicalModel::play(const H3Event& event) {
    // Only events whose low status bits are zero are played; the others are reported as not
    // handled.
    const EventKind kind = event.status & 0x0F ? EventKind::None : event.kind();
    if (kind == EventKind::NoteOn) {
        startVoice(event);
    } else if (kind == EventKind::NoteOff) {
        const float decay = isHardNoteOff(event) ? fastDecay : releaseDecay;
        forEachVoice<Voice>([&](Voice& voice) {
            // Voices already released are passed over, so a repeated note-off can't slow a fast
            // fade.
            if (voice.key == event.key && voice.state == VoiceState::playing)
                voice.release(VoiceState::releasing, decay);
        });
    } else if (kind == EventKind::Controller &&
               (event.key == Controller::allSoundOff || event.key == Controller::allNotesOff)) {
        // The patch sends these when note-offs can no longer come.
        const float decay = event.key == Controller::allSoundOff ? fastDecay : releaseDecay;
        // The smaller factor wins, so a voice that already fades faster keeps its pace.
        forEachVoice<Voice>(
            [&](Voice& voice) { voice.release(VoiceState::releasing, std::min(voice.decay, decay)); });
    } else {
        return false;
    }
    return true;
}

void PhysicalModel::startVoice(const H3Event& note) {
    H3ContentItem* const item = map.current();
    const SampleZone* zone = item ? item->asSampleMap()->findZone(note.key, note.velocity) : nullptr;
    const float cyclesPerSample = hzOfKey(note.key) * context->inverseSampleRate;
    // A fundamental at or above half the sample rate can't be represented.
    if (!zone || cyclesPerSample >= 0.5f) return;
    Voice* const voice = allocateVoice<Voice>(0, nullptr);
    if (!voice) return;
    voice->key = note.key;
    voice->map = item;
    // Formant shifts only the sample, from -24 to 24 with 0 at the default of 0.5. The string's
    // pitch comes from the key alone.
    voice->player.start(zone->sample, 48.0f * getParameter(Formant) - 24.0f + zone->tune,
                        context->inverseSampleRate);
    voice->cyclesPerSample = cyclesPerSample;
    // Roughly quadratic in velocity, with a floor from the added 127: velocity 127 gives 0.325 and
    // velocity 1 gives 0.00256, before the zone's gain.
    voice->gain = float(note.velocity * note.velocity + 127) * zone->gain * 0.00002f;
}

void PhysicalModel::render(const AudioSlice& slice) {
    // Each voice remembers the map it was started from, so a replaced map is kept as long as one
    // still plays it.
    map.releaseReplaced([this](const H3ContentItem* item) { return Voice::isPlayedBy(voices, item); });
    if (voices) slice.setSounding();
    forEachVoice<Voice>([&](Voice& voice) {
        const bool isHeld = voice.state == VoiceState::playing;
        if (!voice.buffer) {
            voice.buffer = delayLines.acquire();
            // A held voice waits for a later block with its sample and gain untouched, so its
            // attack isn't lost. A released one ends unheard.
            if (!voice.buffer) return isHeld ? void() : endVoice(voice);
            voice.string.setLine({voice.buffer->data.get(), size_t(voice.buffer->size)});
        }
        voice.follow(getParameter(Damping), getParameter(Inharmonic));
        voice.render(slice.left(), slice.right(), slice.frames);
        voice.level = voice.gain;
        // A held voice is kept however quiet it is, since its note-off is still to come.
        if (!isHeld && voice.gain <= 0.000001f) endVoice(voice);
    });
    applyDeclick(slice);
}

void PhysicalModel::returnBuffer(Voice& voice) {
    // The exchange leaves null behind, so a second call can't return the same buffer twice.
    if (voice.buffer) delayLines.release(std::exchange(voice.buffer, nullptr));
}

void PhysicalModel::endVoice(Voice& voice) {
    returnBuffer(voice);
    freeVoice(&voice);
}

void PhysicalModel::releaseVoices() {
    Instrument::releaseVoices();
    forEachVoice<Voice>([this](Voice& voice) { endVoice(voice); });
}

void PhysicalModel::voiceReclaimed(H3Voice* voice, Declick* target) {
    // The buffer goes back first, while the voice still belongs to this instrument.
    returnBuffer(*static_cast<Voice*>(voice));
    H3VoiceUser::voiceReclaimed(voice, target);
}

// Doesn't cut the voice but lets it fade quickly; render then ends it and returns its buffer. The
// state no longer matches a note-off, which would slow the fade.
void PhysicalModel::stealVoice(H3Voice* voice, Declick*) {
    static_cast<Voice*>(voice)->release(VoiceState::ended, fastDecay);
}

}  // namespace Zel::H3M
