/*
 * Keeps the latest stretch of a stereo sound in a ring, so that its last bars can be looped, saved
 * as a WAV file or drawn. render passes the input through, records up to the bar line where a
 * pause begins, and plays the loop after that if the mode says so. recorded counts frames since
 * the last clear and gives the place in the ring. At the end of each block render publishes a
 * status, from which saveWav and getProperty work; the ring, the width and the change counter are
 * atomic.
 */
#include "engine/effects/tools/AudioRecorder.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <filesystem>
#include <vector>

#include "engine/blocks/modulators/SongTime.h"
#include "engine/parameters/SharedTypes.h"
#include "engine/samples/WavFileWriter.h"
#include "engine/util/StringProperty.h"

namespace Zel::H3M {

namespace {

constexpr double longestLoop = 16.0;  // seconds
// Room for a loop, for the bar that follows it, and for what is recorded while the loop is being saved.
constexpr int64_t ringSeconds = 33;

// The step serves as an exponent: 0, 1 and 2 stand for 1, 2 and 4 bars.
const kxParameterTypeString barsType{"1 Bar|2 Bars|4 Bars"};
const kxParameterTypeString modeType{"Record|Pause|Play"};
const kxParameterTypeString scrollType{"Per Bar|Continuous"};

}  // namespace

const kxParameterInfo AudioRecorder::parameters[] = {
    {Bars, "Bars", 0, 0.5f, "Bars", &barsType, nullptr, ParameterFlags::routing},
    {Mode, "Mode", 0, 0.0f, "Mode", &modeType, nullptr, ParameterFlags::routing},
    {CompensateVolume, "CompensateVolume", 0, 0.5f, "internal use only!", &SharedTypes::levelTo12dB, nullptr,
     ParameterFlags::routing},
    {OverviewScrollMode, "OverviewScrollMode", 0, 0.0f, "Scroll Mode", &scrollType, nullptr,
     ParameterFlags::routing},
};

AudioRecorder::AudioRecorder(kxDSP_Parent* owner, H3ProcessContext* context) : H3Effect(owner, context) {
    registerParameters(parameters, parameterCount, parameterCount);
}

int32_t AudioRecorder::getMode() const {
    return modeType.toStep(getParameter(Mode));
}

int32_t AudioRecorder::getZoom() const {
    return barsType.toStep(getParameter(Bars));
}

// Fewer bars, or a part of one, when they last too long. 0 without a tempo.
int64_t AudioRecorder::getLoopLength(double samplesPerBar) const {
    double length = samplesPerBar * (1 << getZoom());
    // Halving an infinite length would never end the loop below.
    if (!std::isfinite(length)) return 0;
    while (length > longestLoop * sampleRate) length *= 0.5;
    // Four bars of 5 seconds make 20, which is too long, so 10 seconds remain: two bars.
    return int64_t(length);
}

bool AudioRecorder::prepare(H3ProcessContext* newContext) {
    H3Effect::prepare(newContext);
    // The ring is allocated only here, and only when the sample rate has changed its size.
    if (const int64_t length = int64_t(sampleRate) * ringSeconds; length != ringLength) {
        ring = std::make_unique<std::atomic<Frame>[]>(size_t(length));
        ringLength = length;
    }
    clear();
    // When the mode isn't Record at the start, the pause holds at once, without waiting for a bar
    // line.
    isPaused = getMode() != Record;
    isPlaying = false;
    sharedStatus.write(status = {});
    seam.prepare(sampleRate);
    return true;
}

void AudioRecorder::clear() {
    // The ring needn't be wiped: getFrame gives silence for positions before 0.
    recorded = 0;
    lowest = highest = columnPart = 0.0f;
    overview.clear();
}

void AudioRecorder::setParameter(int32_t index, float value) {
    const int32_t previousMode = getMode();
    H3Effect::setParameter(index, value);
    // Coming back to Record starts a new recording, while setting Record again leaves the present
    // one alone.
    if (index == Mode && getMode() == Record && previousMode != Record) clear();
    // Before the pause has begun, the input is still heard in either mode, so there is no jump in
    // the output to cover.
    if (isPaused && (getMode() == Play) != (previousMode == Play)) seam.cut();
    if (index == Bars) displayChanges.fetch_add(1, std::memory_order_relaxed);
}

void AudioRecorder::render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) {
    if (!(*flags & ProcessFlag::inputSilent)) *flags &= ~ProcessFlag::outputSilent;
    float *left = out[0] + offset, *right = out[1] + offset;
    if (in[0] != out[0]) std::copy_n(in[0] + offset, frames, left);
    if (in[1] != out[1]) std::copy_n(in[1] + offset, frames, right);
    // The columns were measured for the old width, so the overview starts afresh.
    if (const int32_t newWidth = width.load(std::memory_order_relaxed); newWidth != drawnWidth) {
        drawnWidth = newWidth;
        overview.clear();
    }

    status.samplesPerBar = barLength(*context) * context->samplesPerBeat;
    status.tempo = float(context->tempo);
    for (int32_t i = 0; isPlaying && i < frames; ++i) seam.noteInput(left[i], right[i]);
    const int32_t recording = countFramesToRecord(frames);
    if (recording > 0) {
        // The last bar line, in frames of the recording. 1.5 beats into a bar, at 24000 samples
        // per beat, it lies 36000 frames back. This must come before record, which moves recorded
        // on.
        status.endOfBars = recorded - int64_t(barPosition(*context) * context->samplesPerBeat);
        record(left, right, recording);
        isPlaying = false;
    }
    if (recording < frames) {
        lowest = highest = columnPart = 0.0f;
        if (getMode() == Play) {
            // The loop takes over within the block, right after the last recorded frame.
            play(left + recording, right + recording, frames - recording);
            *flags &= ~ProcessFlag::outputSilent;
        }
        // Set only after play, which takes a false value as the sign to start the loop from its
        // beginning.
        isPlaying = getMode() == Play;
    }
    for (int32_t i = 0; i < frames; ++i) seam.apply(left[i], right[i]);
    status.lastFrame = recorded;
    status.isPaused = isPaused;
    // With 384000 frames in the chosen bars and 96000 left to play, this is 0.75. -1 means that
    // nothing plays.
    status.progress = isPlaying && status.samplesPerBar > 0.0
                          ? float(1.0 - double(recorded - played) / (status.samplesPerBar * (1 << getZoom())))
                          : -1.0f;
    sharedStatus.write(status);
}

// A pause begins at the next bar line.
int32_t AudioRecorder::countFramesToRecord(int32_t frames) {
    const bool wantsPause = getMode() != Record;
    if (!wantsPause) isPaused = false;
    if (isPaused) return 0;
    const double restOfBar = (barLength(*context) - barPosition(*context)) * context->samplesPerBeat;
    // With 200.7 frames left in the bar, a block of 512 records 200 and pauses for the other 312.
    // With 512.4 left it records all 512 and is paused from the next block on.
    if (!wantsPause || restOfBar >= frames + 1) return frames;
    isPaused = true;
    return int32_t(restOfBar);
}

void AudioRecorder::record(const float* left, const float* right, int32_t frames) {
    // 0.5 gives a gain of 1, and 1 gives 4. Only the recording is scaled, not the sound that
    // passes.
    const float gain = 4.0f * getParameter(CompensateVolume) * getParameter(CompensateVolume);
    // A bar fills the whole width at this resolution: 400 columns for 96000 samples make one every
    // 240 frames. Without a tempo no column is ever finished.
    const float columnStep =
        status.samplesPerBar > 0.0 ? float(std::min(drawnWidth / status.samplesPerBar, 1.0)) : 0.0f;
    for (int32_t i = 0; i < frames; ++i) {
        const Frame frame{left[i] * gain, right[i] * gain};
        ring[recorded++ % ringLength].store(frame, std::memory_order_relaxed);
        const float mono = 0.5f * (frame.left + frame.right);
        lowest = std::min(lowest, mono);
        highest = std::max(highest, mono);
        columnPart += columnStep;
        if (columnPart < 1.0f) continue;
        // Keeping the remainder stops the columns from drifting against the bars.
        columnPart -= 1.0f;
        if (overview.add(lowest, highest) > getZoom()) {
            const double length = barLength(*context);
            // i counts from the start of the block, because recording never begins later than
            // that.
            const double position = songPosition(*context) + i * context->beatsPerSample;
            // The part of the bar still to come: 0.25 after three of four beats.
            status.restOfBar = float(1.0 - wrap(position, length) / length);
            displayChanges.fetch_add(1, std::memory_order_relaxed);
        }
        // Starting from 0 means that a column always includes the zero line.
        lowest = highest = 0.0f;
    }
}

void AudioRecorder::play(float* left, float* right, int32_t frames) {
    const float volume = getParameter(CompensateVolume);
    // The inverse of the gain in record, so the loop sounds as loud as the input did. At 0.05 the
    // formula reaches 100, and it stays there for lower volumes.
    const float gain = volume > 0.05f ? 0.25f / (volume * volume) : 100.0f;
    const int64_t length = getLoopLength(status.samplesPerBar);
    // Stands at the end of the recording, which makes the first frame below jump to the start of
    // the loop.
    if (!isPlaying || length == 0) played = recorded;
    for (int32_t i = 0; i < frames; ++i) {
        // The loop always ends with the recording; another number of bars only moves its start,
        // from the next jump on.
        if (played >= recorded) played = recorded - length;
        const Frame frame = getFrame(played++);
        left[i] = frame.left * gain;
        right[i] = frame.right * gain;
    }
}

// Silence before the recording began.
AudioRecorder::Frame AudioRecorder::getFrame(int64_t frame) const {
    return frame < 0 ? Frame{} : ring[frame % ringLength].load(std::memory_order_relaxed);
}

bool AudioRecorder::setProperty(uint32_t property, const void* data, int32_t size) {
    if (property == Save) {
        std::string path;
        setStringProperty(path, data, size);
        return !path.empty() && saveWav(path);
    }
    if (property != OverviewWidth || size != sizeof(int32_t)) return false;
    int32_t newWidth;
    std::memcpy(&newWidth, data, sizeof newWidth);
    // Out of this range the old width stays in force.
    if (newWidth < 1 || newWidth > ScrollingOverview::maxWidth) return false;
    width.store(newWidth, std::memory_order_relaxed);
    return true;
}

// Only whole bars, unless a pause has ended the last one.
bool AudioRecorder::saveWav(const std::string& path) {
    // Takes one consistent status to work from, while render may go on recording.
    sharedStatus.update();
    const Status& now = sharedStatus.get();
    const int64_t length = getLoopLength(now.samplesPerBar);
    const int64_t oldest = now.lastFrame - ringLength;  // a very long bar may have outlived what came before
    // Moving the end up to oldest + length keeps the whole loop within what the ring still holds.
    const int64_t end = std::max(now.isPaused ? now.lastFrame : now.endOfBars, oldest + length);
    // No tempo, or no bar line since the recording began. A loop that starts before the recording
    // is still saved, with silence in front.
    if (length == 0 || end <= 0) return false;

    std::vector<float> sound;
    sound.reserve(size_t(2 * length));
    for (int64_t position = end - length; position < end; ++position) {
        const Frame frame = getFrame(position);
        sound.push_back(frame.left);
        sound.push_back(frame.right);
    }
    // The sound goes to a file beside the target, so a failed write leaves an existing recording
    // untouched.
    const std::string fresh = path + ".new";
    bool isWritten;
    {
        // The writer's life ends with this block, before the file is renamed or removed.
        WavFileWriter file(fresh, int32_t(sampleRate), 24, 2);
        isWritten = file.writeData24(sound.data(), int64_t(sound.size())) && file.writeAcidChunk(now.tempo);
    }
    std::error_code error;
    if (isWritten) std::filesystem::rename(fresh, path, error);
    if (isWritten && !error) return true;
    // Reached when writing or renaming has failed; what is left of the new file goes.
    std::filesystem::remove(fresh, error);
    return false;
}

const void* AudioRecorder::getProperty(uint32_t property, int32_t* size) {
    switch (property) {
        case DisplayChanges:
            changesResult = displayChanges.load(std::memory_order_relaxed);
            *size = sizeof changesResult;
            // Results live in members because the caller gets a pointer that must outlast this
            // call. The next query of the same kind overwrites them.
            return &changesResult;
        case Overview: {
            sharedStatus.update();
            const Status& now = sharedStatus.get();
            const int32_t columnCount = width.load(std::memory_order_relaxed);
            // Bars keep their places on the display until they are full.
            const bool isPerBar = !now.isPaused && getParameter(OverviewScrollMode) < 0.5f;
            const float barWidth = float(columnCount) / float(1 << getZoom());
            // With 400 columns and 4 bars each bar has 100, so a quarter of a bar to go leaves 25
            // columns blank. When paused or scrolling continuously there are none.
            const int32_t blank = isPerBar ? int32_t(now.restOfBar * barWidth) : 0;
            overview.read(getZoom(), columnCount, blank, columns);
            *size = columnCount * int32_t(sizeof columns[0]);
            return columns;
        }
        case Progress:
            sharedStatus.update();
            progressResult = sharedStatus.get().progress;
            *size = sizeof progressResult;
            return &progressResult;
        default:
            return H3Effect::getProperty(property, size);
    }
}

}  // namespace Zel::H3M
