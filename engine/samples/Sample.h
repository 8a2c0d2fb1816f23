#pragma once

#include <atomic>
#include <memory>
#include <span>
#include <vector>

#include "engine/samples/SampleMap.h"

namespace Zel::H3M {

// An audio file in memory, with what the file says about its pitch, loop and tempo.
class Sample : public SampleMap {
public:
    // A marker on a beat of the sound.
    struct Transient {
        int32_t frame = 0;
        float beat = 0.0f;
    };

    // What the maker's programs know about the sound, by the four-character code of its kind.
    class Metadata {
    public:
        explicit Metadata(uint32_t id) : id(id) {}
        virtual ~Metadata() = default;
        virtual std::span<const uint8_t> getData() const { return {}; }

        const uint32_t id;
    };

    explicit Sample(std::string path);

    Sample* asSample() final { return this; }
    // The sample itself, for every key and velocity.
    const SampleZone* findZone(int32_t key, int32_t velocity) const final { return &zone; }

    // Frames, interleaved by channel. 16-bit files keep their integers and have floats once somebody has
    // asked for them; all others have floats alone. Null for what isn't there. Any thread.
    const int16_t* getIntegers() const {
        return bits == 16 ? reinterpret_cast<const int16_t*>(getData()) : nullptr;
    }
    const float* getFloats() const { return floats.load(std::memory_order_acquire); }  // pairs with setFrames

    void convertToFloat();  // message thread, also while others play the integers
    // Takes ownership of the frames. frames and channels are set before.
    void setFrames(std::unique_ptr<uint8_t[]> interleaved, int32_t newBits);

    // Keeps what is valid and not there yet.
    void addMetadata(uint32_t id, std::span<const uint8_t> bytes);
    const Metadata* findMetadata(uint32_t id) const;

    // Writes a complete WAV file: floats as 32 bits, or as 24 where mostBits says so. Message thread.
    bool writeWav(const std::string& file, int32_t mostBits = 32) const;

    float sampleRate = 44100.0f;
    int32_t channels = 0;
    int32_t frames = 0;
    int32_t bits = 0;           // 16: integers, 32: floats
    int32_t fileBits = 0;       // as stored in the file
    int32_t loopEnd = 0;        // the frame after the loop
    int32_t loopLength = 0;     // frames; 0: no loop
    float loopFraction = 0.0f;  // of a frame, as the file has it
    int32_t rootKey = 60;
    float tune = 0.0f;                  // semitones
    float tempo = 0.0f;                 // beats per minute; 0: unknown
    std::vector<Transient> transients;  // the last one is the end of the sound
    bool hasInstrumentInfo = false;     // the file holds a 'minf' chunk
    std::vector<uint8_t> makerChunk;    // unread parts of the maker's own chunk

private:
    SampleZone zone;
    std::unique_ptr<float[]> convertedFrames;
    std::atomic<const float*> floats = nullptr;
    std::vector<std::unique_ptr<Metadata>> metadata;
};

}  // namespace Zel::H3M
