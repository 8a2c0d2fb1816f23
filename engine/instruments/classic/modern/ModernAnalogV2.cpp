/*
 * Renders the instrument and keeps its settings in step with the parameters. setParameter writes
 * each value into shared.settings, which the voices' sounds read while they render. Changes that
 * need a new start of a global modulator only set a flag there, and render acts on it before it
 * renders the slice. Each slice then runs the global modulators first, so that the voices find
 * their values ready. At doubled and quadrupled host rates the voices render fewer frames into the
 * upsamplers, which fill in the rest. configure needs registered parameters and a context, and
 * must run again when the host's rate or block size changes.
 */
#include "engine/instruments/classic/modern/ModernAnalogV2.h"

#include <cstring>
#include <utility>

#include "engine/blocks/filters/OnePole.h"
#include "engine/midiparts/StepSequencerV2.h"
#include "engine/patch/H3Patch.h"

// The life cycle, parameters, properties and blocks of a ModernAnalogV2.
namespace Zel::H3M {

using namespace Modern;
namespace P = Modern::Parameter;
using StepField = StepModulatorSettings::Parameter;

namespace {

constexpr int32_t acceptsSequencer = 1;
constexpr float declickDecay = 0.99f;

// The voices' rate for a host's rate.
float internalRateFor(float hostRate) {
    // A host at 96000 Hz gives 48000 and one at 176400 Hz gives 44100. Any other rate, such as
    // 44100 or 32000, comes back unchanged, which later makes the upsampling factor 1.
    for (const float rate : {44100.0f, 48000.0f})
        if (std::abs(hostRate - 2.0f * rate) < 0.1f || std::abs(hostRate - 4.0f * rate) < 0.1f) return rate;
    return hostRate;
}

// Parameters whose display follows another one.
constexpr struct {
    // setParameter goes through this table once and follows no chains, so GlideMode names
    // GlideTime itself and does not rely on GlideTimeMode to pass the change on.
    int32_t cause, dependent;
} dependents[] = {
    {P::Shape1, P::InitPhase1},
    {P::Shape2, P::InitPhase2},
    {P::Filter2Mode, P::Filter2DistMode},
    {P::SpikeEnvMode, P::SpikeEnvTime},
    {P::Rand1, P::Rand1 + int32_t(RandomModulatorSettings::Rate)},
    {P::Rand2, P::Rand2 + int32_t(RandomModulatorSettings::Rate)},
    {P::Lfo1, P::Lfo1 + int32_t(LfoSettings::Rate)},
    {P::Lfo2, P::Lfo2 + int32_t(LfoSettings::Rate)},
    {P::GlideMode, P::GlideTime},
    {P::GlideMode, P::GlideShape},
    {P::GlideMode, P::GlideTimeMode},
    {P::GlideMode, P::GlideMax},
    {P::GlideTimeMode, P::GlideTime},
};

// The size must match exactly, or the result is empty. The bytes are copied because the data of a
// property need not be aligned for a Number.
template <class Number>
std::optional<Number> numberIn(const void* data, int32_t size) {
    if (!data || size != sizeof(Number)) return {};
    Number number;
    std::memcpy(&number, data, sizeof number);
    return number;
}

}  // namespace

ModernAnalogV2::ModernAnalogV2(kxDSP_Parent* owner, H3ProcessContext* context) : Instrument(owner, context) {
    // Registration comes before configure, which copies the value of each parameter into the
    // settings.
    registerParameters(parameters.data(), P::count, P::count);
    if (H3Patch* patch = H3Patch::fromOwner(owner)) setPatch(&patch->getVoices());
    configure();
}

// Clearing the note stack as well keeps a later note-off from returning to a key that was held
// before.
void ModernAnalogV2::releaseVoices() {
    Instrument::releaseVoices();
    freeAllVoices();
    noteStack.clear();
}

// A null context stops after the reset and leaves the former configuration in place.
bool ModernAnalogV2::prepare(H3ProcessContext* newContext) {
    releaseVoices();
    declick = {};
    shared.performance = {};
    // A new upsampler with the same factor drops the frames left from the former sound. configure
    // chooses the factor for the new rate.
    for (Upsampler& upsampler : upsamplers) upsampler = Upsampler(upsampler.getFactor());
    if (!newContext) return true;

    Instrument::prepare(newContext);
    configure();
    // Must be set before the next line, because passBendRange does nothing until then.
    isPrepared = true;
    for (const int32_t index : {P::BendRangeDown, P::BendRangeUp}) passBendRange(index);
    for (ShapeFiles& files : shapeFiles) files.requestChosen();
    return true;
}

void ModernAnalogV2::configure() {
    // Set before anything below asks for controlRate().
    shared.sampleRate = internalRateFor(context->sampleRate);
    // One over the larger of the control rate and the block size: 3000 and 512 give 1/3000.
    shared.rampFactor = std::min(1.0f / shared.controlRate(), 1.0f / float(context->blockSize));
    // 96000 over 48000 gives the factor 2, and 192000 gives 4. Rounding absorbs the small
    // tolerance of internalRateFor.
    for (Upsampler& upsampler : upsamplers)
        upsampler = Upsampler(int32_t(std::lround(context->sampleRate / shared.sampleRate)));
    globalTick.start(VoiceLaws::controlPeriod);
    updateSequencerSmoothing();
    for (EnvelopeParams& envelope : shared.settings.envelopes) envelope.setSampleRate(shared.controlRate());
    // The settings must be complete before the polyphony and the modulators below are read from
    // them.
    for (int32_t index = 0; index < P::count; ++index) shared.settings.set(index, getParameter(index));
    setMaxVoices(stepOf(P::Polyphonie));

    // A fixed tempo and position serve until restartGlobalModulators starts a modulator with those
    // of the context.
    const ModulatorStart start{shared.controlRate(), 120.0, 0.0, true, true};
    for (size_t n = 0; n < 2; ++n) {
        shared.lfos[n].start(shared.settings.lfos[n], start);
        shared.stepModulators[n].start(shared.settings.stepModulators[n], start);
        shared.randomModulators[n].start(shared.settings.randomModulators[n], start);
    }
}

// Before prepare, or without an owner, the range is only kept in the settings; prepare passes both
// ranges on later.
void ModernAnalogV2::passBendRange(int32_t index) {
    if (!isPrepared || !owner) return;
    owner->setBendRange(index == P::BendRangeUp ? BendDirection::Up : BendDirection::Down, stepOf(index));
}

// Parameters

bool ModernAnalogV2::hasDynamicParameterInfo(int32_t index) const {
    // The six values of an oscillator, counted from its first, take their meaning from its shape.
    const auto isShapeValue = [index](int32_t first) { return index >= first && index < first + 6; };
    return parameters.hasVariants(index) || isShapeValue(P::O1_P1) || isShapeValue(P::O2_P1) ||
           (index >= P::Mod1 && index < P::Rand1);
}

// A preset parameter is described by the type its ShapeFiles holds, the others with variants by
// the type that fits the present settings.
const kxParameterInfo* ModernAnalogV2::getParameterInfo(int32_t index) const {
    if (!parameters.hasVariants(index)) return kxDSP::getParameterInfo(index);
    for (const ShapeFiles& files : shapeFiles)
        if (index == files.presetParameter) return parameters.find(index, files.getPresetType());
    return parameters.find(index, presentType(*this, index));
}

void ModernAnalogV2::setParameter(int32_t index, float value) {
    if (index < 0 || index >= P::count) return;
    // Read before the settings change, since the comparison below needs the old step.
    const int32_t formerStep = stepOf(index);
    kxDSP::setParameter(index, value);
    shared.settings.set(index, value);
    // A new value that falls on the same step does not count, so it cuts no voices and reloads no
    // defaults.
    const bool stepChanged = stepOf(index) != formerStep;
    if (stepChanged) applyChangedStep(index);
    if (index == P::BendRangeDown || index == P::BendRangeUp) passBendRange(index);
    for (ShapeFiles& files : shapeFiles)
        if (index == files.presetParameter) files.requestChosen();
    // A document brings its own values for everything. Applying edits while it loads would replace
    // some of them with the defaults of a shape or turn a preset into "Custom".
    if (!isApplyingShape && !isLoadingDocument.load(std::memory_order_relaxed)) applyEdit(index, stepChanged);
    // Only the display is refreshed: the dependent parameter is reported with the value it already
    // has.
    for (const auto [cause, dependent] : dependents)
        if (cause == index)
            notifyObserver(ObserverCode::parameterChanged, dependent, getParameter(dependent));
}

void ModernAnalogV2::applyChangedStep(int32_t index) {
    if (index == P::Polyphonie) setMaxVoices(stepOf(index));
    // cutAllVoices also empties the note stack, so keys held through the change no longer count as
    // overlapping. A new polyphony needs this only with unison, which spreads the voices over the
    // keys.
    if (index == P::PolyMode || index == P::Unison || (index == P::Polyphonie && isOn(P::Unison)))
        cutAllVoices();
    if (index < P::Mod1 || index >= P::Matrix1) return;

    // The modulators that run all the time keep the timing of their start, and one without a loop has ended.
    for (int32_t n = 0; n < 2; ++n) {
        // An index outside modulator n gives an offset that is negative or too large to equal a
        // field. The Sync of the second LFO gives lfoSize + Sync for n = 0 and matches only for n
        // = 1.
        const int32_t lfoField = index - (P::Lfo1 + n * lfoSize),
                      stepField = index - (P::Mod1 + n * stepModulatorSize);
        if (lfoField == LfoSettings::Sync || lfoField == LfoSettings::Trigger) restartsLfo[n] = true;
        if (stepField == StepField::Sync || stepField == StepField::Trigger ||
            stepField == StepField::LoopMode)
            restartsStepModulator[n] = true;
    }
}

// Not in setParameter: the message thread sets values in copies of a part, and must not read the position.
void ModernAnalogV2::restartGlobalModulators() {
    // render and startVoices call this, both on the audio thread, where the tempo and position of
    // the context may be read.
    const ModulatorStart start{shared.controlRate(), context->tempo, context->position, true, true};
    for (size_t n = 0; n < 2; ++n) {
        // The exchange clears the flag, so several changes between two calls cause a single
        // restart.
        if (std::exchange(restartsLfo[n], false)) shared.lfos[n].start(shared.settings.lfos[n], start);
        if (std::exchange(restartsStepModulator[n], false))
            shared.stepModulators[n].start(shared.settings.stepModulators[n], start);
    }
}

// What an edit does to other parameters.
void ModernAnalogV2::applyEdit(int32_t index, bool stepChanged) {
    for (const OscillatorParameters& oscillator : oscillatorParameters) {
        // Setting the same shape again keeps the values the user has given it.
        if (index != oscillator.shape || !stepChanged) continue;
        const auto defaults = defaultsOfShape(stepOf(index));
        for (int32_t i = 0; i < 6; ++i) setOwnParameter(oscillator.p1 + i, defaults[size_t(i)]);
        setOwnParameter(oscillator.wide, defaults.back());
    }
    for (const int32_t preset : {P::Mod1, P::Mod2}) {
        const int32_t field = index - preset;
        const bool changesLengths = field == StepField::Sync && stepChanged;
        // Once a value of the shape is edited, the preset no longer describes it.
        if (changesLengths || (field >= ShapeFiles::firstField && field < stepModulatorSize))
            setOwnParameter(preset, 0.0f);  // "Custom"
        if (!changesLengths) continue;
        // Lengths sit in every second field. Their values stay, but a change of Sync alters how
        // they are shown, so the observer is told of each.
        for (int32_t length = preset + int32_t(StepField::FirstStepLength);
             length < preset + stepModulatorSize; length += 2)
            notifyObserver(ObserverCode::parameterChanged, length, getParameter(length));
    }
}

// Shape files

void ModernAnalogV2::idle() {
    kxDSP::idle();
    for (ShapeFiles& files : shapeFiles) files.idle(contentRoot);
}

// Fetches what ShapeFiles has finished since the last slice. The values go through the parameters,
// so the settings and the display follow.
void ModernAnalogV2::takeShapes() {
    for (ShapeFiles& files : shapeFiles) {
        const ShapeFiles::Shape* shape = files.takeShape();
        if (!shape) continue;
        // After a store only the preset parameter moves, to the step of the slot; no shape values
        // are applied.
        if (shape->wasStored) {
            setOwnParameter(files.presetParameter, files.getPresetType()->fromStep(shape->choice));
        } else if (shape->choice == stepOf(files.presetParameter)) {  // no other has been chosen since
            // Keeps setParameter from calling applyEdit, which would answer each of these values
            // by setting the preset to "Custom".
            isApplyingShape = true;
            // A value the preset does not give leaves its parameter as it was.
            for (int32_t i = 0; i < ShapeFiles::valueCount; ++i)
                if (const float value = shape->preset.values[size_t(i)]; value != SequencerPreset::missing)
                    setOwnParameter(files.presetParameter + ShapeFiles::firstField + i, value);
            isApplyingShape = false;
        }
    }
}

// Properties

bool ModernAnalogV2::setProperty(uint32_t property, const void* data, int32_t size) {
    if (property == Property::loadBegins || property == Property::loadEnds) {
        isLoadingDocument.store(property == Property::loadBegins, std::memory_order_relaxed);
        return true;
    }
    if (property == Property::contentFolder) {
        setFileProperty(ContentRoot, data, size);
        return true;
    }
    // Relies on the enumerators from ContentRoot to Bank2 being consecutive.
    if (property >= ContentRoot && property <= Bank2) {
        setFileProperty(property, data, size);
    } else if (property == killVoice) {
        // Does nothing when no voice sounds; the data is ignored.
        if (voices) stealVoice(H3VoiceManager::chooseVictim(voices), nullptr);
    } else if (property == code("pSeq")) {
        // The data pointer is itself the sequencer and is kept, not copied. It must stay valid
        // until another pointer or null replaces it.
        sequencer = static_cast<const StepSequencerV2*>(data);
    } else if (property == code("SqLg")) {
        if (const auto on = numberIn<uint8_t>(data, size)) shared.performance.sequencerLegato = *on != 0;
    } else if (const auto value = numberIn<float>(data, size); value && std::isfinite(*value)) {
        setSequencerTrack(property, *value);
    }
    return false;
}

void ModernAnalogV2::setFileProperty(uint32_t property, const void* data, int32_t size) {
    // Comes before the check for data, because a store without a valid number is still passed on,
    // as slot -1.
    if (property == StoreShape1 || property == StoreShape2)
        return shapeFiles[property - StoreShape1].store(contentRoot,
                                                        numberIn<int32_t>(data, size).value_or(-1));
    if (!data || size <= 0) return;
    const auto* characters = static_cast<const char*>(data);
    // The text may end at a terminator or fill the whole size, so nothing is read past the data.
    const std::string_view text(characters, strnlen(characters, size_t(size)));
    if (property != ContentRoot) {
        // The limit for a bank counts all bytes given, including a terminator, while the one for
        // the root counts only the text. An empty root is ignored and the former one stays.
        if (size < 128) shapeFiles[property - Bank1].setBank(contentRoot, text);
    } else if (!text.empty() && text.size() < 1024) {
        contentRoot = text;
    }
}

void ModernAnalogV2::setSequencerTrack(uint32_t property, float value) {
    Performance& performance = shared.performance;
    // clang-format off
    switch (property) {
        case code("SqC1"): performance.sequencerControls[0] = value; break;
        case code("SqC2"): performance.sequencerControls[1] = value; break;
        case code("SqNt"): performance.sequencerNote = value; break;
        case code("SqVl"): performance.sequencerVelocity = value; break;
        case code("SqGt"): performance.sequencerGate = value; break;
        // clang-format on
        case code("SC1s"):
        case code("SC2s"):
            // The comparison serves as the index: 0 for the first control and 1 for the second.
            sequencerSmoothingHz[property == code("SC2s")] = value;
            updateSequencerSmoothing();
            break;
    }
}

// Turns each frequency into a fraction of the control rate, held below one half. At a control rate
// of 3000 Hz, 30 Hz gives 0.01, while the default of 10000 Hz is limited to 0.49.
void ModernAnalogV2::updateSequencerSmoothing() {
    for (size_t n = 0; n < 2; ++n)
        shared.sequencerSmoothing[n] =
            onePoleCoefficient(std::clamp(sequencerSmoothingHz[n] / shared.controlRate(), 0.0f, 0.49f));
}

const void* ModernAnalogV2::getProperty(uint32_t property, int32_t* size) {
    if (property != code("acct") && property != voiceCount) return kxDSP::getProperty(property, size);
    *size = sizeof(int32_t);
    // The pointer leads to the live count, so what it shows changes as voices start and end.
    return property == voiceCount ? &count : &acceptsSequencer;
}

// Rendering

SongPlace ModernAnalogV2::hostPlace(int32_t hostFrame) const {
    // The position advances by host frames, but the step between the voices' frames is longer. At
    // 96 kHz and 120 beats a minute a host frame lasts 1/48000 beat and a voice frame 1/24000.
    return {context->position + hostFrame * context->beatsPerSample,
            context->beatsPerSample * upsamplers[0].getFactor(), context->tempo};
}

SongPlace ModernAnalogV2::voicePlace(int32_t hostFrame) const {
    SongPlace place = hostPlace(hostFrame);
    // Adding the difference keeps the offset of hostFrame. With the host at beat 8 and the
    // sequencer at 2.5, a frame 0.01 beats into the slice is at 2.51.
    if (sequencer && sequencer->isPlaying()) place.position += sequencer->getPosition() - context->position;
    return place;
}

void ModernAnalogV2::render(const AudioSlice& slice) {
    // Taken first, so that restarts which a new shape asks for happen before this slice is
    // rendered.
    takeShapes();
    restartGlobalModulators();
    if (slice.played == 0) shared.performance.followed.step();  // once a block
    // runGlobalModulators stores one random value for each frame, so longer slices are rendered in
    // pieces.
    for (int32_t done = 0; done < slice.frames; done += longestSlice) {
        float *left = slice.left() + done, *right = slice.right() + done;
        const int32_t count = std::min(slice.frames - done, longestSlice);
        const bool hasSound = upsamplers[0].getFactor() == 1 ? renderSlice(left, right, count, done)
                                                             : renderUpsampled(left, right, count, done);
        if (hasSound) slice.setSounding();
    }
    if (voices) *slice.flags &= ~ProcessFlag::inputSilent;
}

// Adds frames at the voices' own rate. Like renderUpsampled, it returns whether there was any sound.
bool ModernAnalogV2::renderSlice(float* left, float* right, int32_t frames, int32_t hostFrame) {
    // Noted before the loop, since a voice that ends in this slice has still sounded in it.
    const bool hadVoices = voices != nullptr;
    if (frames == 0) return hadVoices;
    runGlobalModulators(hostPlace(hostFrame), frames);
    const SongPlace song = voicePlace(hostFrame);
    // Runs before the voices, so what an ending voice leaves to the declick begins with the next
    // slice, straight after that voice's last frame.
    const bool hasTail = declick.apply(left, right, frames, declickDecay);
    forEachVoice<Voice>([&](Voice& voice) {
        Sound& sound = *voice.sound;
        const Frame last =
            sound.render(shared, song, voice.state == VoiceState::playing, left, right, frames);
        // The last frame and the gain are kept in the voice for when it is stolen or compared with
        // others.
        voice.lastLeft = last[0];
        voice.lastRight = last[1];
        voice.level = sound.getGain();
        if (voice.leadsGlide) shared.glideOrigin = sound.glide.getCurrent();
        // The block may end before the last gain ramp does, so the rest is left to the declick.
        if (sound.modulation.hasEnded()) stealVoice(&voice, nullptr);
    });
    return hadVoices || hasTail;
}

bool ModernAnalogV2::renderUpsampled(float* left, float* right, int32_t frames, int32_t hostFrame) {
    // Both upsamplers are always fed and read by equal amounts, so the first can answer for both.
    const int32_t inputs = upsamplers[0].inputsFor(frames);
    const bool hasInput =
        renderSlice(upsamplers[0].clearInput(inputs), upsamplers[1].clearInput(inputs), inputs, hostFrame);
    // Silent input is not enough to stop, as earlier frames may still sound in the upsamplers.
    // Skipping the frames keeps both in step with the host.
    if (!hasInput && upsamplers[0].isSilent() && upsamplers[1].isSilent()) {
        for (Upsampler& upsampler : upsamplers) upsampler.skip(frames);
        return false;
    }
    upsamplers[0].addTo(left, frames);
    upsamplers[1].addTo(right, frames);
    return true;
}

void ModernAnalogV2::runGlobalModulators(const SongPlace& song, int32_t frames) {
    Performance& performance = shared.performance;
    for (int32_t done = 0; done < frames;) {
        const bool ticks = globalTick.next();
        // A run is this frame and those after it up to the next tick or the end. With a period of
        // 32, 100 frames that begin on a tick split into 32, 32, 32 and 4, and the next call
        // begins with 28 frames without a tick.
        const int32_t run = 1 + globalTick.skip(frames - done - 1);
        for (size_t n = 0; n < 2; ++n) {
            if (ticks) {
                shared.lfos[n].tick(song.tempo);
                shared.stepModulators[n].tick(song.tempo);
                shared.randomModulators[n].tick(song.at(done), song.tempo);
                float& control = performance.smoothedSequencerControls[n];
                // Moves a share of the remaining way at each tick. From 0 towards 1 with a
                // coefficient of 0.25 it reaches 0.25, then 0.4375.
                control += (performance.sequencerControls[n] - control) * shared.sequencerSmoothing[n];
            }
            std::fill_n(shared.randomValues[n] + done, run, shared.randomModulators[n].getValue());
        }
        done += run;
    }
}

}  // namespace Zel::H3M
