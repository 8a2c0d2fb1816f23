#include "engine/instruments/classic/h3synth/H3SynthVoice.h"

#include "engine/core/Noise.h"
#include "engine/modulation/EnvelopeTypes.h"

namespace Zel::H3M {

using namespace VoiceLaws;

namespace {

constexpr float zero = 0.0f, one = 1.0f;
constexpr H3EnvelopeTime delayTime;
constexpr int32_t detuneDestination = ModDestination::count;

// Rows that feed each other can overflow, so NaN counts as the low end.
float limited(float x, float low, float high) {
    return x > low ? std::min(x, high) : low;
}

float& timeOffset(EnvelopeState& envelope, EnvelopeStage stage) {
    return envelope.timeOffsets[int32_t(stage)];
}

}  // namespace

void H3SynthVoice::begin(const H3Event& note, const H3SynthState& newSynth, const Start& start) {
    synth = &newSynth;
    key = note.key;
    const int32_t transposed = note.key + note.transpose;
    random = whiteNoise();
    alternate = start.alternate ? 1.0f : 0.0f;
    legato = start.isOnlyNote ? 0.0f : 1.0f;
    velocity = float(note.velocity - 1) / 126.0f;
    keyPitch = float(transposed - 60) * semitone;
    pitchTarget = (float(transposed - 60) + note.fine) * semitone * synth->pitchKeytrack;
    glidedPitch = start.glideFrom ? *start.glideFrom : pitchTarget;
    velocityCutoff = (velocity - 1.0f) * synth->filterVelocityDepth;
    noteGain = note.gain * sourceGain;

    startEnvelopes();
    for (int32_t i = 0; i < 4; ++i) lfoOutputs[i] = lfos[i].start(*synth->lfos[i], start.isOnlyNote);
    rebuildSlots();
    modulate();
    startEnvelopes();  // again, with the modulated attack times
    if (transposed > synth->oneShotAbove) ampEnvelope.setLatched();
    samplesToControl = delaySamples();
    gain = finishGain();
}

void H3SynthVoice::startEnvelopes() {
    filterEnvelopeOutput = filterEnvelope.start(synth->filterEnvelope, velocity, keyPitch);
    ampEnvelopeOutput = ampEnvelope.start(synth->ampEnvelope, velocity, keyPitch);
}

int32_t H3SynthVoice::delaySamples() const {
    const double unit = synth->delaySync ? 2.0 * synth->context->samplesPerBeat : synth->context->sampleRate;
    return int32_t(std::min(delayTime.toPlain(limited(delay, 0.0f, 1.0f)) * unit, 1e9));
}

void H3SynthVoice::retarget(const H3Event& note, bool glide) {
    const float interval = float(note.key - key) * semitone;
    state = VoiceState::playing;
    key = note.key;
    polyPressure = 0.0f;  // that of the former key
    keyPitch += interval;
    pitchTarget += interval * synth->pitchKeytrack;
    if (!glide) glidedPitch = pitchTarget;
}

void H3SynthVoice::release(int32_t releaseVelocity) {
    if (state == VoiceState::ended) return;  // its short fade must not become a long release
    state = VoiceState::releasing;
    if (offVelocity >= 0.0f) offVelocity = releaseVelocity != 0 ? float(releaseVelocity - 1) / 126.0f : 0.0f;
    ampEnvelope.release(false);
    releaseModulators();
}

void H3SynthVoice::stop() {
    state = VoiceState::ended;
    ampEnvelope.release(true);
    releaseModulators();
}

void H3SynthVoice::releaseModulators() {
    filterEnvelope.release(false);
    for (ModulatorState& lfo : lfos) lfo.release();
}

void H3SynthVoice::refresh() {
    if (seenRoutingChanges != synth->routingChanges) rebuildSlots();
    filterEnvelope.refresh();
    ampEnvelope.refresh();
    for (ModulatorState& lfo : lfos) lfo.refresh();
}

void H3SynthVoice::rebuildSlots() {
    seenRoutingChanges = synth->routingChanges;
    slotCount = 0;
    const auto addSlot = [this](int32_t sourceCode, int32_t via, float viaAmount, int32_t destination,
                                float depth, int32_t evaluation) {
        const float* source = getSource(sourceCode);
        slots[slotCount++].setup(synth->matrix, source ? source : &zero, getSource(via), viaAmount,
                                 getDestination(destination), depth, evaluation);
    };
    for (const H3PatchSettings::LfoRouting& row : synth->patchSettings->lfos)
        addSlot(row.source, row.via, row.viaAmount, row.destination, row.depth, 0);
    for (int32_t i = 0; i < synth->matrix.getActiveRows(); ++i) {
        const ModMatrixRow& row = synth->matrix.getRow(i);
        addSlot(row.source, row.via, row.viaParameter, row.destination, row.shapedAmount, row.evaluationCode);
    }
}

// Gives each destination its own value, and lets the slots move it.
void H3SynthVoice::modulate() {
    const auto& smoothed = synth->smoothed.values;
    pitch = glidedPitch + synth->pitchOffset;
    cutoff = smoothed[H3SynthState::Cutoff] + velocityCutoff +
             filterEnvelopeOutput * smoothed[H3SynthState::FilterEnvelopeDepth];
    resonance = synth->resonance;
    amp = smoothed[H3SynthState::Level] * noteGain;
    pan = smoothed[H3SynthState::Pan] + 0.5f;
    detune = synth->detune;
    delay = synth->delay;
    buses[0] = buses[1] = lfoRates[2] = lfoRates[3] = sink = 0.0f;
    std::ranges::fill(filterEnvelope.timeOffsets, 0.0f);
    std::ranges::fill(ampEnvelope.timeOffsets, 0.0f);
    for (int32_t i = 0; i < slotCount; ++i) slots[i].evaluate();
}

PannedGain H3SynthVoice::finishGain() {
    const PannedGain result =
        panned(std::isfinite(amp) ? ampEnvelopeOutput * amp : 0.0f, limited(pan, 0.0f, 1.0f));
    amp = result.sum();
    return result;
}

void H3SynthVoice::updateControl() {
    samplesToControl = controlPeriod;
    isWaiting = false;
    ampEnvelopeOutput = ampEnvelope.tick();
    filterEnvelopeOutput = filterEnvelope.tick();
    glidedPitch += (pitchTarget - glidedPitch) * synth->glideCoefficient;
    modulate();

    tuning = H3SynthLadder::design(std::exp(limited(pitch * synth->filterKeytrack + cutoff, -30.0f, 2.0f)),
                                   limited(resonance, 0.0f, 1.0f));
    cyclesPerSample = std::exp(limited(pitch + synth->pitchBase, -30.0f, 0.0f));
    const PannedGain target = finishGain();
    gainStep = {(target.left - gain.left) / controlPeriod, (target.right - gain.right) / controlPeriod};
    for (int32_t i = 0; i < 4; ++i)
        lfoOutputs[i] = lfos[i].tick(lfoRates[i] != 0.0f ? std::exp(lfoRates[i]) : 1.0f);
}

const float* H3SynthVoice::getSource(int32_t code) const {
    if (code >= ModSource::lfo1 && code <= ModSource::lfo4) return &lfoOutputs[code - ModSource::lfo1];
    if (code >= ModSource::knob1 && code <= ModSource::knob6)
        return &synth->patchSettings->knobs[code - ModSource::knob1];
    // clang-format off
    switch (code) {
        case ModSource::filterEnvelope: return &filterEnvelopeOutput;
        case ModSource::ampEnvelope: return &ampEnvelopeOutput;
        case ModSource::pitchBend: return &synth->bendWheel;
        case ModSource::aftertouch: return &synth->smoothed.values[H3SynthState::Pressure];
        case ModSource::polyPressure: return &polyPressure;
        case ModSource::modWheel: return &synth->smoothed.values[H3SynthState::ModWheel];
        case ModSource::breath: return &synth->breath;
        case ModSource::wheel3: return &synth->wheel3;
        case ModSource::foot: return &synth->foot;
        case ModSource::sustain: return &synth->sustain;
        case ModSource::softPedal: return &synth->softPedal;
        case ModSource::busA: return &buses[0];
        case ModSource::busB: return &buses[1];
        case ModSource::gate: return &ampEnvelope.gate;
        case ModSource::legato: return &legato;
        case ModSource::velocity: return &velocity;
        case ModSource::offVelocity: return &offVelocity;
        case ModSource::key: return &keyPitch;
        case ModSource::pitch: return &pitch;
        case ModSource::constant: return &one;
        case ModSource::alternate: return &alternate;
        case ModSource::random: return &random;
        default: return nullptr;
    }
    // clang-format on
}

float* H3SynthVoice::getDestination(int32_t code) {
    using enum EnvelopeStage;
    // clang-format off
    switch (code) {
        case ModDestination::delay: return &delay;
        case ModDestination::pitch: return &pitch;
        case ModDestination::cutoff: return &cutoff;
        case ModDestination::resonance: return &resonance;
        case ModDestination::amp: return &amp;
        case ModDestination::pan: return &pan;
        case ModDestination::filterAttack: return &timeOffset(filterEnvelope, Attack);
        case ModDestination::filterHold: return &timeOffset(filterEnvelope, Hold);
        case ModDestination::filterDecay: return &timeOffset(filterEnvelope, Decay);
        case ModDestination::filterRelease: return &timeOffset(filterEnvelope, Release);
        case ModDestination::ampAttack: return &timeOffset(ampEnvelope, Attack);
        case ModDestination::ampHold: return &timeOffset(ampEnvelope, Hold);
        case ModDestination::ampDecay: return &timeOffset(ampEnvelope, Decay);
        case ModDestination::ampRelease: return &timeOffset(ampEnvelope, Release);
        case ModDestination::lfo3Rate: return &lfoRates[2];
        case ModDestination::lfo4Rate: return &lfoRates[3];
        case ModDestination::busA: return &buses[0];
        case ModDestination::busB: return &buses[1];
        case detuneDestination: return &detune;
        default: return &sink;
    }
    // clang-format on
}

}  // namespace Zel::H3M
