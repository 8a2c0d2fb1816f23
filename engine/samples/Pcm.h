#pragma once

#include <bit>
#include <cstdint>

namespace Zel::H3M {

// Integer samples as they are stored in audio files, to and from floats of -1 to 1. stride: floats from one
// value to the next in dest.
void pcm16ToFloat(float* dest, const int16_t* source, int64_t count, int32_t stride = 1);
void pcm16AddToFloat(float* dest, const int16_t* source, int64_t count, int32_t stride = 1);
void pcm24ToFloat(float* dest, const uint8_t* source, int64_t count, bool bigEndian, int32_t stride = 1);
void pcm24AddToFloat(float* dest, const uint8_t* source, int64_t count, bool bigEndian, int32_t stride = 1);

// Writes little-endian values, dithered so that quiet sounds fade into noise instead of distortion. Returns
// the dither that the next block of the same sound continues from.
float floatToPcm24(uint8_t* dest, const float* source, int32_t count, float dither = 0.0f);

// Converts values as they are stored in an audio file into what a Sample holds: 16-bit integers for 8
// (unsigned) and 16 bits, floats for 24 and for 32 and 64, which are floating point.
void convertPcm(void* target, const uint8_t* source, int32_t count, int32_t bits, std::endian order);

}  // namespace Zel::H3M
