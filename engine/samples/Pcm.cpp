/*
 * Converts between the number formats of audio files and floats, scaling integers by powers of
 * two. The functions with a stride can place or mix one channel into interleaved floats.
 * convertPcm picks the conversion by bit depth, and with it the type it writes: 16-bit integers up
 * to 16 bits, floats above.
 */
#include "engine/samples/Pcm.h"

#include <cmath>

#include "engine/core/Noise.h"
#include "engine/util/ByteReader.h"

namespace Zel::H3M {

namespace {

// The three bytes fill the top of a 32-bit number, which sign-extends them.
template <bool bigEndian>
float read24(const uint8_t* bytes) {
    // Big-endian bytes 0x40 0 0 become 0x40000000, which is 2^30 and so 0.5 after scaling.
    const uint32_t low = bytes[bigEndian ? 2 : 0], high = bytes[bigEndian ? 0 : 2];
    return float(int32_t(low << 8 | uint32_t(bytes[1]) << 16 | high << 24)) * 0x1p-31f;
}

template <bool bigEndian>
void convert24(float* dest, const uint8_t* source, int64_t count, int32_t stride) {
    // The same loop with a step known at compile time, which is easier to vectorise.
    if (stride == 1) {
        for (int64_t i = 0; i < count; ++i) dest[i] = read24<bigEndian>(source + 3 * i);
    } else {
        for (int64_t i = 0; i < count; ++i) dest[i * stride] = read24<bigEndian>(source + 3 * i);
    }
}

}  // namespace

void pcm16ToFloat(float* dest, const int16_t* source, int64_t count, int32_t stride) {
    for (int64_t i = 0; i < count; ++i) dest[i * stride] = float(source[i]) * 0x1p-15f;
}

void pcm16AddToFloat(float* dest, const int16_t* source, int64_t count, int32_t stride) {
    for (int64_t i = 0; i < count; ++i) dest[i * stride] += float(source[i]) * 0x1p-15f;
}

void pcm24ToFloat(float* dest, const uint8_t* source, int64_t count, bool bigEndian, int32_t stride) {
    bigEndian ? convert24<true>(dest, source, count, stride) : convert24<false>(dest, source, count, stride);
}

void pcm24AddToFloat(float* dest, const uint8_t* source, int64_t count, bool bigEndian, int32_t stride) {
    for (int64_t i = 0; i < count; ++i)
        dest[i * stride] += bigEndian ? read24<true>(source + 3 * i) : read24<false>(source + 3 * i);
}

float floatToPcm24(uint8_t* dest, const float* source, int32_t count, float dither) {
    for (int32_t i = 0; i < count; ++i) {
        // Each value adds new noise and takes away the noise of the one before, so it cancels in
        // the sum and moves to high frequencies. That is why the last dither is carried into the
        // next block.
        const float previous = dither;
        dither = whiteNoiseUnipolar();
        const double value = double(source[i]) * 0x1p23 + dither - previous;
        // Stays 0 for NaN, whose conversion to an integer is undefined.
        int32_t number = 0;
        // Limits are tested before the conversion, which is undefined beyond int32_t. In between,
        // the conversion cuts towards zero and negative values lose one more: 2.5 gives 2 and -2.5
        // gives -3.
        if (value >= 8388607.0)
            number = 8388607;
        else if (value <= -8388607.0)
            number = -8388608;
        else if (!std::isnan(value))
            number = int32_t(value) - (value < 0.0);
        for (int byte = 0; byte < 3; ++byte) *dest++ = uint8_t(uint32_t(number) >> 8 * byte);
    }
    return dither;
}

void convertPcm(void* target, const uint8_t* source, int32_t count, int32_t bits, std::endian order) {
    const bool swapped = order != std::endian::native;
    auto* const integers = static_cast<int16_t*>(target);
    auto* const floats = static_cast<float*>(target);
    if (bits == 8) {
        // Unsigned 128 is silence: 0 gives -32768, 128 gives 0 and 255 gives 32512.
        for (int32_t i = 0; i < count; ++i) integers[i] = int16_t(source[i] * 256 - 32768);
    } else if (bits == 16) {
        // Copied bytewise, as source needn't be aligned for the type.
        std::memcpy(target, source, size_t(count) * 2);
        if (swapped) swapBytes16(static_cast<uint16_t*>(target), count);
    } else if (bits == 24) {
        pcm24ToFloat(floats, source, count, order == std::endian::big);
    } else if (bits == 32) {
        std::memcpy(target, source, size_t(count) * 4);
        if (swapped) swapBytes32(static_cast<uint32_t*>(target), count);
    } else {
        // Every other depth is read as doubles, so callers must rule out unknown ones first.
        ByteReader values({source, size_t(count) * 8}, order);
        for (int32_t i = 0; i < count; ++i) floats[i] = float(values.read<double>());
    }
    // A NaN, or a value so large that it soon overflows, would silence the effects downstream for good.
    constexpr float loudest = 0x1p24f;
    // The comparison is false for NaN too, which therefore becomes 0.
    if (bits >= 32)
        for (int32_t i = 0; i < count; ++i) floats[i] = std::abs(floats[i]) <= loudest ? floats[i] : 0.0f;
}

}  // namespace Zel::H3M
