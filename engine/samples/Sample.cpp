/*
 * Holds the frames of one sound and publishes its floats through an atomic pointer, so that other
 * threads see either null or complete data. Float data is published by setFrames; 16-bit data
 * stays as integers until convertToFloat adds a second copy. Writing a WAV file uses whichever
 * form fits the depth.
 */
#include "engine/samples/Sample.h"

#include "engine/core/Codes.h"
#include "engine/samples/Pcm.h"
#include "engine/samples/PitchAnalysis.h"
#include "engine/samples/WavFileWriter.h"
#include "engine/util/LargePages.h"

namespace Zel::H3M {

Sample::Sample(std::string path) : SampleMap(std::move(path), nullptr, 0) {
    // A plain pointer without a reference of its own: a sample that held one to itself would never
    // be freed.
    zone.sample = this;
}

void Sample::setFrames(std::unique_ptr<uint8_t[]> interleaved, int32_t newBits) {
    data = std::move(interleaved);
    bits = newBits;
    // The product is formed in 64 bits, as frames times channels could overflow 32.
    size = uint32_t(int64_t(frames) * channels * (bits / 8));
    floats.store(bits == 32 ? reinterpret_cast<const float*>(data.get()) : nullptr,
                 std::memory_order_release);
}

void Sample::convertToFloat() {
    // A second call must not replace the floats, which players may already be reading.
    if (bits != 16 || convertedFrames) return;
    const int64_t count = int64_t(frames) * channels;
    convertedFrames = std::make_unique_for_overwrite<float[]>(size_t(count + channels));
    preferLargePages(convertedFrames.get(), size_t(count) * sizeof(float));
    pcm16ToFloat(convertedFrames.get(), getIntegers(), count);
    std::fill_n(convertedFrames.get() + count, channels, 0.0f);      // for players that look one frame ahead
    floats.store(convertedFrames.get(), std::memory_order_release);  // pairs with the acquire in getFloats
}

void Sample::addMetadata(uint32_t id, std::span<const uint8_t> bytes) {
    // One kind is known, and the first valid entry of it stays.
    if (id != code("PitA") || findMetadata(id)) return;
    auto analysis = std::make_unique<PitchAnalysis>(bytes, frames);
    if (analysis->isValid()) metadata.push_back(std::move(analysis));
}

const Sample::Metadata* Sample::findMetadata(uint32_t id) const {
    for (const auto& entry : metadata)
        if (entry->id == id) return entry.get();
    return nullptr;
}

bool Sample::writeWav(const std::string& file, int32_t mostBits) const {
    // Floats with mostBits 24 become 24 bits; 16-bit samples stay at 16 whatever mostBits says.
    const int32_t depth = bits == 32 && mostBits < 32 ? 24 : bits;
    WavFileWriter writer(file, int32_t(sampleRate + 0.5f), depth, channels);
    // A sample without frames has depth 0 and gives false.
    const bool written = depth == 24 ? writer.writeData24(getFloats(), int64_t(frames) * channels)
                                     : (depth == 16 || depth == 32) && writer.writeData(getData(), getSize());
    if (written && !transients.empty()) writer.writeAcidChunk(tempo);
    return written;
}

}  // namespace Zel::H3M
