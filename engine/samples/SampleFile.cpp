/*
 * Turns the chunks that the parser finds into a Sample. While parse runs, handleChunk sends each
 * chunk to the handler for its container, and readData converts the sound block by block according
 * to format. Pitch records, tempo and loop are settled in load once the parse is over, because
 * they depend on the final number of frames.
 */
#include "engine/samples/SampleFile.h"

#include <algorithm>
#include <cmath>

#include "engine/core/Codes.h"
#include "engine/samples/Pcm.h"
#include "engine/util/LargePages.h"

namespace Zel::H3M {

namespace {

constexpr int32_t mostChannels = 64;
constexpr float highestSampleRate = 10e6f;

}  // namespace

bool SampleFile::load(Sample& target, H3File& file, int32_t maxMegabytes) {
    sample = &target;
    // A failed parse is accepted only with the exact message compared below, which readData also
    // gives, so the texts have to stay the same.
    const bool parsed = parse(file, maxMegabytes);
    // What came before the damage can still be played.
    if ((!parsed && message != "File is corrupt") || !sample->getData()) return false;
    // Negated so that NaN gets the default rate too.
    if (!(sample->sampleRate > 0.0f && sample->sampleRate <= highestSampleRate))
        sample->sampleRate = 44100.0f;
    findPitchAnalysis();
    findAiffLoop();
    // Comes before finishLoop, since it may set the loop that finishLoop checks and copies.
    finishTiming();
    finishLoop();
    return true;
}

bool SampleFile::handleChunk(uint32_t container, uint32_t id, int32_t size) {
    if (id == code("zeli")) return refuse("Unsupported Lattix file");
    if (id == code("minf")) sample->hasInstrumentInfo = true;
    // Only stored here: PitchAnalysis compares its size with the number of frames, which may not
    // be known yet.
    if (id == code("Kxob")) {
        const std::span<const uint8_t> bytes = readBlock(size);
        sample->makerChunk.assign(bytes.begin(), bytes.end());
    }
    if (container == code("caff")) return handleCafChunk(id, size);
    if (container == code("AIFF") || container == code("AIFC"))
        return handleAiffChunk(id, size, container == code("AIFC"));
    // Everything else ends up here, including chunks within lists.
    return handleWavChunk(id, size);
}

bool SampleFile::setFormat(int32_t channels, int32_t bits, std::initializer_list<int32_t> acceptedBits) {
    // An impossible number of channels isn't refused here but becomes 0, which readData then
    // refuses.
    format.channels = channels >= 1 && channels <= mostChannels ? channels : 0;
    format.bits = bits;
    if (std::find(acceptedBits.begin(), acceptedBits.end(), bits) != acceptedBits.end()) return true;
    return refuse("Unsupported bit depth (" + std::to_string(bits) + ")");
}

bool SampleFile::readData(int64_t size) {
    const int32_t valueBytes = format.bits / 8;
    const int32_t frameBytes = valueBytes * format.channels;
    if (frameBytes == 0) return refuse("Unknown data format");
    // An incomplete last frame is dropped: 100 bytes of 24-bit stereo, 6 bytes a frame, give 16
    // frames.
    int64_t frames = std::max<int64_t>(size, 0) / frameBytes;
    if (format.frames > 0) frames = std::min(frames, format.frames);
    const int64_t values = frames * format.channels;
    // No error, but the sample stays without data, so load returns false unless another chunk
    // supplies it.
    if (values == 0) return true;

    // The two forms a Sample knows: integers for 8 and 16 bits, floats for the rest.
    const int32_t bits = format.bits <= 16 ? 16 : 32;
    auto data = std::make_unique_for_overwrite<uint8_t[]>(size_t(values * (bits / 8)));
    preferLargePages(data.get(), size_t(values * (bits / 8)));
    constexpr int32_t blockValues = 1 << 15;  // stays in the processor's cache between reading and converting
    for (int64_t done = 0; done < values; done += blockValues) {
        const auto count = int32_t(std::min<int64_t>(values - done, blockValues));
        const std::span<const uint8_t> block = readBlock(int64_t(count) * valueBytes);
        // The sample hasn't been touched yet, so the blocks converted so far are discarded.
        if (block.empty()) return refuse("File is corrupt");
        convertPcm(data.get() + done * (bits / 8), block.data(), count, format.bits, format.order);
    }
    if (format.bits == 32) {  // some programs leave garbage there
        float& last = reinterpret_cast<float*>(data.get())[values - 1];
        // Negated to catch NaN as well. Only the very last value is checked, in the last channel.
        if (!(std::abs(last) < 10.0f)) last = 0.0f;
    }
    sample->channels = format.channels;
    sample->frames = int32_t(frames);
    sample->fileBits = format.bits;
    sample->setFrames(std::move(data), bits);
    return true;
}

// Looks for the one record that is known in the maker's chunk, which is then done with.
void SampleFile::findPitchAnalysis() {
    ByteReader records(sample->makerChunk, std::endian::little);
    // A record is a code, a 32-bit size and that many bytes; a code of 0 ends the search.
    while (const uint32_t id = records.readCode()) {
        const auto size = records.read<uint32_t>();
        const std::span<const uint8_t> data = records.readBytes(size);
        if (id != code("PitA")) continue;
        sample->addMetadata(id, data);
        // data points into this chunk, so it is cleared only after PitchAnalysis has copied the
        // bytes.
        sample->makerChunk.clear();
        return;
    }
}

void SampleFile::setRootKey(int32_t key, float tune) {
    sample->rootKey = std::clamp(key, 0, 127);
    sample->tune = std::isfinite(tune) ? tune : 0.0f;
}

void SampleFile::finishTiming() {
    const auto frames = float(sample->frames);
    // 8 beats in 176400 frames at 44100 last 4 seconds, which gives a tempo of 120. A marker at
    // frame 44100 is then on beat 2.
    if (beats > 0.0f) sample->tempo = beats * 60.0f * sample->sampleRate / frames;
    if (sample->transients.empty()) return;
    for (Sample::Transient& transient : sample->transients)
        transient.beat = float(transient.frame) * beats / frames;
    // Added after the loop above, as its beat is already known.
    sample->transients.push_back({sample->frames, beats});
    // A sound with markers but no loop of its own loops as a whole.
    if (loopLength == 0) loopEnd = loopLength = sample->frames;
}

void SampleFile::finishLoop() {
    // Keeps an earlier message. These are only warnings: load still returns true.
    const auto warn = [&](const char* text) {
        if (message.empty()) message = text;
    };
    // One negative value makes the whole loop meaningless, so there is none.
    if (loopLength < 0 || loopEnd < 0) loopLength = loopEnd = 0;
    if (loopEnd > sample->frames) {
        loopEnd = sample->frames;
        warn("Invalid loop end");
    }
    // Compared with the end as corrected above: an end of 1000 and a length of 1200 give a loop
    // from frame 0 to 1000.
    if (loopLength > loopEnd) {
        loopLength = loopEnd;
        warn("Invalid loop length");
    }
    // Both now lie between 0 and frames, so they fit 32 bits.
    sample->loopEnd = int32_t(loopEnd);
    sample->loopLength = int32_t(loopLength);
}

}  // namespace Zel::H3M
