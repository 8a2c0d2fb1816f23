/*
 * Adds four harmony singers to a stereo lead. The mono sum of the lead goes into one input that
 * the singers share, and correctPitch() decides what each sings: an interval within a scale, a
 * constant shift or a fixed note. Each sound passes a delay and its left and right gains; the sum
 * passes a three-band equaliser, which can be faded in, before the lead is added. Level changes
 * set targets that render() approaches, while key, scale and notes count from the next correction
 * on. Singers must be set up before parameters are applied, since many are passed on to them.
 */
#include "engine/effects/pitch/VocalHarmonizer.h"

#include <cmath>
#include <cstring>

#include "engine/blocks/maths/Decibels.h"
#include "engine/blocks/modulators/SongTime.h"
#include "engine/parameters/NoteValues.h"
#include "engine/parameters/ParameterVariants.h"
#include "engine/parameters/SharedTypes.h"

namespace Zel::H3M {

namespace {
const kxParameterTypeExp smoothType{5, 200, "ms", "%.0f"};
const kxParameterTypeFloat formantType{-7, 7, "%.1f"};
const kxParameterTypeString modeType{"Scale|Chroma|Fixed"};
const kxParameterTypeFloat highType{1000, 20000, "%.0f", "Hz"};
const kxParameterTypeFloat midType{200, 4000, "%.0f", "Hz"};
const kxParameterTypeFloat lowType{20, 800, "%.0f", "Hz"};

// Has the same 15 entries in the same order as the semitones below, which updateNote() looks up by
// step.
const kxParameterTypeString intervalType{
    "Oct+|7th+|6th+|5th+|4th+|3rd+|2nd+|Unison|7th-|6th-|5th-|4th-|3rd-|2nd-|Oct-"};
// Above the lead for the names with a plus; the others are those notes an octave further down. Where the
// scale has the next semitone instead, that one is sung.
constexpr int32_t intervals[] = {12, 10, 8, 7, 5, 3, 1, 0, -2, -4, -5, -7, -9, -11, -12};
// Falls by a semitone with each step, so that updateNote() gets the shift as 24 - step: +24 at
// step 0, -24 at step 48.
const kxParameterTypeString semitoneType{
    "+24|+23|+22|+21|+20|+19|+18|+17|+16|+15|+14|+13|+12|+11|+10|+9|+8|+7|+6|+5|+4|+3|+2|+1|0|-1|-2|-3|-4|"
    "-5|-6|-7|-8|-9|-10|-11|-12|-13|-14|-15|-16|-17|-18|-19|-20|-21|-22|-23|-24"};
// Falls by a semitone with each step too, and is stored as 59 - step. A4 is step 23 and gives 36,
// the same 36 that correctPitch() takes off, so A4 lies on the reference pitch.
const kxParameterTypeString noteType{
    "G#6|G6|F#6|F6|E6|D#6|D6|C#6|C6|B5|A#5|A5|G#5|G5|F#5|F5|E5|D#5|D5|C#5|C5|B4|A#4|A4|G#4|G4|F#4|F4|E4|"
    "D#4|D4|C#4|C4|B3|A#3|A3|G#3|G3|F#3|F3|E3|D#3|D3|C#3|C3|B2|A#2|A2|G#2|G2|F#2|F2|E2|D#2|D2|C#2|C2|B1|"
    "A#1|A1|G#1|G1"};

const kxParameterTypeSquared delayType{0, 1000, "%.1f", "ms"};
// The names in the menu and the table of beats are both made from this one list, so they can't get
// out of step.
constexpr std::string_view delayNotes =
    "0|1/64|1/32T|1/64D|1/32|1/16T|1/32D|1/16|1/8T|1/16D|1/8|1/4T|1/8D|1/4|1/2T|1/4D|1/2|5/8|3/4|7/8|4/4";
const NumberListType delayChoices{delayNotes, beatsOfNote};
constexpr auto delayBeats = beatsOfNotes<countOfNotes(delayNotes), float>(delayNotes);
const SongLengths syncedDelays{delayChoices, delayBeats};
constexpr float longestDelay = 3.0f;  // seconds

constexpr float trackedSeconds = 0.4f;
}  // namespace

// The rows must stand in the order of their indices, since types are looked up here by index. Each
// parameter of the voices has four neighbouring rows, one for each voice, and the gains and
// frequencies of the equaliser alternate; the index arithmetic in setParameter() relies on both.
const kxParameterInfo VocalHarmonizer::parameters[] = {
    {Range, "Range", 0, 0.5f, "Voice Range", &vocalRangeType},
    {Key, "Key", 0, 0.64f, "Key", &vocalKeyType},
    {Scale, "Scale", 0, 0.08f, "Scale", &vocalScaleType},
    {TimeHumanize, "TimeHumanize", 0, 0.4f, "Timing Humanize", &SharedTypes::percent},
    {TuneHumanize, "TuneHumanize", 0, 0.2f, "Tuning Humanize", &SharedTypes::percent},
    {Smooth, "Smooth", 0, 0.5f, "Smooth", &smoothType},
    {Reference, "Reference", 0, 0.5f, "Reference", &vocalReferenceType},
    {Sync, "Sync", 0, 1.0f, "Delay Sync", &SharedTypes::onOff},
    {RootOctSplit, "RootOctSplit", 0, 0.64f, "Root Mode Split", &vocalKeyType},
    {LeadVol, "LeadVol", 0, 1.0f, "LeadVol", &SharedTypes::level},
    {HarmVol, "HarmVol", 0, 0.7f, "HarmVol", &SharedTypes::level},
    {On1 + 0, "On1", 0, 1.0f, "On 1", &SharedTypes::onOff},
    {On1 + 1, "On2", 0, 1.0f, "On 2", &SharedTypes::onOff},
    {On1 + 2, "On3", 0, 1.0f, "On 3", &SharedTypes::onOff},
    {On1 + 3, "On4", 0, 1.0f, "On 4", &SharedTypes::onOff},
    {Mode1 + 0, "Mode1", 0, 0.0f, "Mode 1", &modeType},
    {Mode1 + 1, "Mode2", 0, 0.0f, "Mode 2", &modeType},
    {Mode1 + 2, "Mode3", 0, 0.0f, "Mode 3", &modeType},
    {Mode1 + 3, "Mode4", 0, 0.0f, "Mode 4", &modeType},
    {Note1 + 0, "Note1", 0, 0.36f, "Note 1", &intervalType},
    {Note1 + 1, "Note2", 0, 0.36f, "Note 2", &intervalType},
    {Note1 + 2, "Note3", 0, 0.72f, "Note 3", &intervalType},
    {Note1 + 3, "Note4", 0, 0.72f, "Note 4", &intervalType},
    {Vol1 + 0, "Vol1", 0, 1.0f, "Vol 1", &SharedTypes::level},
    {Vol1 + 1, "Vol2", 0, 1.0f, "Vol 2", &SharedTypes::level},
    {Vol1 + 2, "Vol3", 0, 1.0f, "Vol 3", &SharedTypes::level},
    {Vol1 + 3, "Vol4", 0, 1.0f, "Vol 4", &SharedTypes::level},
    {Pan1 + 0, "Pan1", 0, 0.0f, "Pan 1", &SharedTypes::pan},
    {Pan1 + 1, "Pan2", 0, 1.0f, "Pan 2", &SharedTypes::pan},
    {Pan1 + 2, "Pan3", 0, 0.0f, "Pan 3", &SharedTypes::pan},
    {Pan1 + 3, "Pan4", 0, 1.0f, "Pan 4", &SharedTypes::pan},
    {Formant1 + 0, "Formant1", 0, 0.5f, "Formant 1", &formantType},
    {Formant1 + 1, "Formant2", 0, 0.5f, "Formant 2", &formantType},
    {Formant1 + 2, "Formant3", 0, 0.5f, "Formant 3", &formantType},
    {Formant1 + 3, "Formant4", 0, 0.5f, "Formant 4", &formantType},
    {Delay1 + 0, "Delay1", 0, 0.0f, "Delay 1", &delayType},
    {Delay1 + 1, "Delay2", 0, 0.0f, "Delay 2", &delayType},
    {Delay1 + 2, "Delay3", 0, 0.0f, "Delay 3", &delayType},
    {Delay1 + 3, "Delay4", 0, 0.0f, "Delay 4", &delayType},
    {EQOn, "EQOn", 0, 0.0f, "EQ On", &SharedTypes::onOff},
    {EQHigh, "EQHigh", 0, 0.5f, "EQ High", &SharedTypes::toneGain},
    {EQHighF, "EQHighF", 0, 0.5f, "EQ High F", &highType},
    {EQMid, "EQMid", 0, 0.5f, "EQ Mid", &SharedTypes::toneGain},
    {EQMidF, "EQMidF", 0, 0.5f, "EQ Mid Freq", &midType},
    {EQLow, "EQLow", 0, 0.5f, "EQ Low", &SharedTypes::toneGain},
    {EQLowF, "EQLowF", 0, 0.5f, "EQ Low Freq", &lowType},
};

VocalHarmonizer::VoiceRows VocalHarmonizer::variants(int32_t first, const kxParameterType* type) {
    VoiceRows rows;
    for (int32_t voice = 0; voice < voiceCount; ++voice)
        rows[voice] = variant(parameters[first + voice], type);
    return rows;
}
// One set of rows for each mode, in the order of modeType. These must stay below the parameters,
// which variants() reads during static initialisation: within one source file, that runs in the
// order of definition.
const VocalHarmonizer::VoiceRows VocalHarmonizer::noteRows[] = {
    variants(Note1, &intervalType), variants(Note1, &semitoneType), variants(Note1, &noteType)};
const VocalHarmonizer::VoiceRows VocalHarmonizer::syncedDelayRows = variants(Delay1, &delayChoices);

VocalHarmonizer::VocalHarmonizer(kxDSP_Parent* owner, H3ProcessContext* context)
    : H3Effect(owner, context), chordName(chord.getChordName()) {
    registerParameters(parameters, parameterCount, parameterCount);
}

const void* VocalHarmonizer::getProperty(uint32_t property, int32_t* size) {
    if (property == code("tune")) return shownDistance.read(size);
    if (property != code("gTxt")) return H3Effect::getProperty(property, size);
    // Copies the name that handleEvent() stored last into a buffer of this object, so the result
    // stays valid only until the next call changes it. strncpy fills up with zeros, so a short
    // name leaves nothing of a longer one behind. The last byte isn't written here and must
    // already be zero. The size given back is that of the whole buffer, not of the text.
    std::strncpy(shownChord, chordName.load(std::memory_order_relaxed), sizeof shownChord - 1);
    *size = sizeof shownChord;
    return shownChord;
}

// Must cover the same ranges as getParameterInfo(), which swaps the rows of the notes by mode and
// those of the delays by sync.
bool VocalHarmonizer::hasDynamicParameterInfo(int32_t index) const {
    return (index >= Note1 && index < Note1 + voiceCount) || (index >= Delay1 && index < Delay1 + voiceCount);
}

const kxParameterInfo* VocalHarmonizer::getParameterInfo(int32_t index) const {
    if (index >= Note1 && index < Note1 + voiceCount)
        return &noteRows[modeType.toStep(getParameter(index - Note1 + Mode1))][index - Note1];
    if (index >= Delay1 && index < Delay1 + voiceCount && getParameter(Sync) > 0.5f)
        return &syncedDelayRows[index - Delay1];
    return H3Effect::getParameterInfo(index);
}

bool VocalHarmonizer::prepare(H3ProcessContext* newContext) {
    H3Effect::prepare(newContext);
    input.prepare(sampleRate, trackedSeconds);
    constexpr float humanizeSeconds[] = {2.0f, 3.0f, 4.0f, 1.5f};  // the singers stray on their own
    for (int32_t i = 0; i < voiceCount; ++i) {
        AutoTuneVoice& singer = harmonies[i].singer;
        singer.setup(sampleRate, humanizeSeconds[i]);
        singer.setSources(this, i, &input);
        singer.setFormantMode(true);
        singer.setFineSearch(false);
        singer.setDetection(0);
        // Room for the longest delay that updateDelays() lets through, and a millisecond more.
        harmonies[i].line.prepare(sampleRate, longestDelay + 0.001f);
    }
    // Comes after the setup of the singers, which receive their range, formant and humanising from
    // the parameters, and after the sample rate is known, which the delays need.
    reapplyParameters();
    rest(0);
    // Each slide starts at its target, so that the first note doesn't glide in from no shift at
    // all. For a fixed note the target isn't yet a shift, so clearing hasSung makes correctPitch()
    // set the start itself.
    for (Harmony& harmony : harmonies) {
        harmony.slide = {float(harmony.target)};
        harmony.hasSung = false;
    }
    // rest() passes over bands that have reached their targets, but their filters still depend on
    // the sample rate, so here all of them are set.
    for (Band& band : bands) {
        snapSmoothers(band.gain, band.frequency);
        band.filter.setPeak(band.frequency.get(), std::sqrt(band.gain.get()), 0.8f, 1.0f, sampleRate, true);
    }
    bandTick.prepare(sampleRate, 0.001f);
    shownDistance.set(0.0f);
    return true;
}

void VocalHarmonizer::notify(uint32_t, double) {
    // Delays in note lengths depend on the samples per beat, so they are worked out again.
    updateDelays();
}

bool VocalHarmonizer::handleEvent(const H3Event& event) {
    const EventKind kind = event.kind();
    const bool starts = event.startsNote();
    if (starts) {
        chord.noteOn(event.key);
    } else if (kind == EventKind::NoteOn || kind == EventKind::NoteOff) {
        // A NoteOn that doesn't start a note ends up here too and counts as a release.
        chord.noteOff(event.key);
    } else if (kind == EventKind::Controller &&
               (event.key == Controller::allSoundOff || event.key == Controller::allNotesOff)) {
        chord.allNotesOff();
    }
    chordName.store(chord.getChordName(), std::memory_order_relaxed);
    return starts;
}

void VocalHarmonizer::setParameter(int32_t index, float value) {
    // Goes first, because the update methods below read the values back with getParameter()
    // instead of being given them.
    H3Effect::setParameter(index, value);
    if (index >= On1 && index < EQOn) {
        // Splits the index into voice and parameter: for Note1 + 2 the remainder is 2, the third
        // voice, and taking it off leaves Note1.
        setVoiceParameter((index - On1) % voiceCount, index - (index - On1) % voiceCount, value);
        return;
    }
    switch (index) {
        case Range: {
            const VocalRange& range = vocalRanges[vocalRangeType.toStep(value)];
            for (Harmony& harmony : harmonies) harmony.singer.setRange(range.lowestHz, range.highestHz);
            break;
        }
        case Key:
            // Nothing else needs an update for key or scale, as correctPitch() reads both each
            // time it runs.
            key = vocalKeyType.toStep(value);
            break;
        case Scale:
            scale = vocalScaleType.toStep(value);
            break;
        case TimeHumanize:
            for (Harmony& harmony : harmonies) harmony.singer.setTimeHumanize(value);
            break;
        case TuneHumanize:
            for (Harmony& harmony : harmonies) harmony.singer.setTuneHumanize(value);
            break;
        case Smooth:
            slideTime.set(smoothType.toPlain(value));
            break;
        case Reference:
            reference = vocalReferenceType.toPlain(value);
            break;
        case Sync:
            updateDelays();
            // The rows of the delays now show other units, so whoever displays them has to fetch
            // them again.
            for (int32_t voice = 0; voice < voiceCount; ++voice)
                notifyObserver(ObserverCode::infoChanged, Delay1 + voice);
            break;
        case LeadVol:
            leadLevel.set(value * value);
            break;
        case HarmVol:
            harmonyLevel.set(value * value);
            break;
        case EQOn:
            equalised.set(value > 0.5f ? 1.0f : 0.0f);
            break;
        case EQHigh:
        case EQMid:
        case EQLow:
            // Gains lie two indices apart, with a frequency between them: offsets 0, 2 and 4 give
            // bands 0, 1 and 2. The frequencies below are counted from EQHighF in the same way.
            bands[(index - EQHigh) / 2].gain.set(decibelsToGain(SharedTypes::toneGain.toPlain(value)));
            break;
        case EQHighF:
        case EQMidF:
        case EQLowF:
            bands[(index - EQHighF) / 2].frequency.set(parameters[index].type->toPlain(value));
            break;
        default:
            break;
    }
}

void VocalHarmonizer::setVoiceParameter(int32_t voice, int32_t first, float value) {
    switch (first) {
        case Mode1:
            // The same note value means something else in another mode, so the target changes
            // along with the displayed row.
            updateNote(voice);
            notifyObserver(ObserverCode::infoChanged, Note1 + voice);
            break;
        case Note1:
            updateNote(voice);
            break;
        case Formant1:
            harmonies[voice].singer.setFormantFactor(std::exp2(formantType.toPlain(value) / 12.0f));
            break;
        case Delay1:
            updateDelays();
            break;
        default:  // On1, Vol1, Pan1
            updateVoiceGains(voice);
            break;
    }
}

void VocalHarmonizer::updateNote(int32_t voice) {
    Harmony& harmony = harmonies[voice];
    harmony.mode = Mode(modeType.toStep(getParameter(Mode1 + voice)));
    // The type comes from getParameterInfo(), which picks it by the same mode, so the step counted
    // here is the one on display. The target is a shift in semitones for Scale and Chroma, but a
    // note number for Fixed.
    const int32_t step = getParameterInfo(Note1 + voice)->type->toStep(getParameter(Note1 + voice));
    harmony.target = harmony.mode == Mode::Scale    ? intervals[step]
                     : harmony.mode == Mode::Chroma ? 24 - step
                                                    : 59 - step;
}

void VocalHarmonizer::updateVoiceGains(int32_t voice) {
    const float level = getParameter(Vol1 + voice), pan = getParameter(Pan1 + voice);
    const float gain = getParameter(On1 + voice) > 0.5f ? level * level : 0.0f;
    // Both sides have full gain in the centre, and panning only lowers the far one: 0.75 gives 0.5
    // on the left and 1 on the right, 0 gives 1 and 0.
    harmonies[voice].left.set(gain * std::min(2.0f - 2.0f * pan, 1.0f));
    harmonies[voice].right.set(gain * std::min(2.0f * pan, 1.0f));
}

void VocalHarmonizer::updateDelays() {
    float latest = 0.0f;
    for (int32_t voice = 0; voice < voiceCount; ++voice) {
        const float value = getParameter(Delay1 + voice);
        // A delay beyond the line is halved until it fits, which keeps a synced one in time with
        // the beat: four beats of a second each are 4 s, over the limit of 3 s, and become 2 s.
        float delay = getParameter(Sync) > 0.5f ? syncedDelays.at(value) * float(context->samplesPerBeat)
                                                : delayType.toPlain(value) * 0.001f * sampleRate;
        while (delay > longestDelay * sampleRate) delay *= 0.5f;
        harmonies[voice].delay = delay;
        latest = std::max(latest, delay);
    }
    // After the lead stops, the singers still have tracked input to play out, and the latest of
    // them is delayed on top of that.
    tailLength = int32_t(trackedSeconds * sampleRate + latest);
}

void VocalHarmonizer::rest(int32_t) {
    snapSmoothers(leadLevel, harmonyLevel, equalised);
    for (Harmony& harmony : harmonies) snapSmoothers(harmony.left, harmony.right);
    for (Band& band : bands) {
        // A band at its target has nothing to catch up with, so its filter is left as it is.
        if (band.gain.get() == band.gain.getTarget() && band.frequency.get() == band.frequency.getTarget())
            continue;
        snapSmoothers(band.gain, band.frequency);
        band.filter.setPeak(band.frequency.get(), std::sqrt(band.gain.get()), 0.8f, 1.0f, sampleRate, true);
    }
}

void VocalHarmonizer::render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) {
    beginSmoothers(smoothingCoefficient, leadLevel, harmonyLevel, equalised);
    for (Harmony& harmony : harmonies) beginSmoothers(smoothingCoefficient, harmony.left, harmony.right);
    for (int32_t i = offset; i < offset + frames; ++i) {
        const float leadLeft = in[0][i], leadRight = in[1][i];
        // The input must have the new sample before the singers tick, since all four draw on it.
        input.push(0.5f * (leadLeft + leadRight));
        float left = 0.0f, right = 0.0f;
        for (Harmony& harmony : harmonies) {
            const float sound = harmony.line.process(harmony.singer.tick(), harmony.delay);
            left += sound * harmony.left.next();
            right += sound * harmony.right.next();
        }

        // The bands move only at these ticks, set to a millisecond in prepare(), so that filters
        // aren't worked out anew for every sample.
        if (bandTick.next()) moveBands();
        float bandLeft = left, bandRight = right;
        // The filters run even while the equaliser is off, so that their state follows the sound
        // and fading them in doesn't start from stale memory. They are in series, each taking what
        // the last put out.
        for (Band& band : bands) band.filter.processStereo(bandLeft, bandRight, bandLeft, bandRight);
        const float mix = equalised.next(), lead = leadLevel.next(), level = harmonyLevel.next();
        out[0][i] = (left + (bandLeft - left) * mix) * level + leadLeft * lead;
        out[1][i] = (right + (bandRight - right) * mix) * level + leadRight * lead;
    }
}

void VocalHarmonizer::moveBands() {
    const auto approach = [](BlockSmoother& value) {
        if (value.get() == value.getTarget()) return false;
        value.approach(0.2f);
        // Within a ten-thousandth of the target, 0.1 Hz at 1000 Hz, the value is set to it.
        // Otherwise it might creep on for long, and the filter would be worked out again at each
        // tick.
        if (std::fabs(value.get() - value.getTarget()) < 1e-4f * value.getTarget()) value.snap();
        return true;
    };
    for (Band& band : bands) {
        // Both are called before the test, since an || between the calls would skip the frequency
        // whenever the gain had moved.
        const bool gainMoved = approach(band.gain), frequencyMoved = approach(band.frequency);
        if (gainMoved || frequencyMoved)
            band.filter.setPeak(band.frequency.get(), std::sqrt(band.gain.get()), 0.8f, 1.0f, sampleRate,
                                false);
    }
}

float VocalHarmonizer::correctPitch(int32_t voice, bool isVoiced, float hz, float milliseconds) {
    Harmony& harmony = harmonies[voice];
    // Without a pitch there is nothing to correct: the frequency goes back unchanged, and the held
    // time starts again from 0 while the shift itself stays for the next voiced sound.
    if (!isVoiced) {
        harmony.slide.heldMilliseconds = 0.0f;
        return hz;
    }
    const float pitch = 12.0f * std::log2(hz / reference);  // semitones
    auto shift = float(harmony.target);
    if (harmony.mode == Mode::Fixed) {
        // For A4 with the lead an octave below the reference, the target is 36 and the pitch -12,
        // so the shift is 36 - 36 + 12 = 12. The exact pitch is taken off, not a rounded one, so
        // the goal doesn't follow the lead's deviations. The very first sound jumps to its note
        // instead of sliding there.
        shift -= 36.0f + pitch;
        if (!harmony.hasSung) harmony.slide.shift = shift;
    } else if (harmony.mode == Mode::Scale) {
        // Only the test uses the rounded pitch; the shift is added to the real one, so the harmony
        // strays with the lead. With the lead on the root of a scale that has a major third, the
        // stored 3 misses the scale and the shift becomes 4.
        const int32_t note = int32_t(std::lround(pitch)) + harmony.target;
        if (correctionInScale(scale, note - key) != 0) shift += 1.0f;
    }
    harmony.hasSung = true;
    harmony.slide.approach(shift, milliseconds, slideTime);
    // Twice the distance still to slide, so half a semitone or more shows as the full -1 or 1. All
    // voices write to this one value, and the last to be corrected is the one shown.
    shownDistance.set(std::clamp(2.0f * (harmony.slide.shift - shift), -1.0f, 1.0f));
    // Semitones become a ratio: a shift of 12 doubles the frequency, and one of 7 turns 220 Hz
    // into about 329.6.
    return hz * std::exp2(harmony.slide.shift / 12.0f);
}

}  // namespace Zel::H3M
