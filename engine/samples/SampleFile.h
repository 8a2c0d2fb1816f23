#pragma once

#include "engine/samples/ChunkParser.h"
#include "engine/samples/Sample.h"
#include "engine/util/ByteReader.h"

namespace Zel::H3M {

// Reads one audio file into a Sample: WAV, AIFF and AIFC, CAF or Wave64.
class SampleFile : public ChunkParser {
public:
    // False when there is nothing to play. The message then says why, unless the file is no audio file at
    // all; when there is, it may hold a warning.
    bool load(Sample& target, H3File& file, int32_t maxMegabytes = 5);

protected:
    // How values are stored in the file.
    struct Format {
        int32_t channels = 0;  // 0 until the file's format is known
        int32_t bits = 0;      // 8: unsigned; 16 and 24: integers; 32 and 64: floating point
        std::endian order = std::endian::little;
        int64_t frames = 0;  // 0: as many as there are
    };

    // The sound itself, size bytes at position.
    virtual bool readData(int64_t size);

    Format format;

private:
    bool handleChunk(uint32_t container, uint32_t id, int32_t size) final;
    bool setFormat(int32_t channels, int32_t bits, std::initializer_list<int32_t> acceptedBits);
    void setRootKey(int32_t key, float tune);

    // The chunk handlers. A chunk that is too short for its fields is skipped, unless it is the format.
    ByteReader readFields(int32_t size) { return {readBlock(size), order}; }
    bool handleWavChunk(uint32_t id, int32_t size);
    bool readFormat(ByteReader fields);
    void readWavTempo(ByteReader fields);
    void readWavLoop(ByteReader fields);
    bool handleAiffChunk(uint32_t id, int32_t size, bool compressed);
    bool readCommon(ByteReader fields, bool compressed);
    void readAiffInstrument(ByteReader fields);
    void readAiffBeats(ByteReader fields);
    void readAiffTransients(ByteReader fields);
    bool handleCafChunk(uint32_t id, int32_t size);
    bool readCafFormat(ByteReader fields);
    void readCafInstrument(ByteReader fields);
    void readCafLoop(ByteReader fields);

    void findAiffLoop();
    void findPitchAnalysis();
    void finishTiming();
    void finishLoop();

    Sample* sample = nullptr;
    std::vector<uint8_t> aiffMarkers;  // kept, since they may come before what refers to them
    int16_t beginMarker = 0, endMarker = 0;
    int64_t loopEnd = 0, loopLength = 0;  // as the file has them
    float beats = 0.0f;
};

}  // namespace Zel::H3M
