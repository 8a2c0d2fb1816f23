#pragma once

#include <array>
#include <cmath>
#include <cstddef>
#include <span>

namespace Zel::FixedBlock {

constexpr float sampleRate = 44100.0f;
constexpr int blockFrames = 64;

// A left and a right sample, frame[0] and frame[1], on which arithmetic runs as SIMD. Each channel gets the
// same bits as it would in scalar code. It needs 8-byte alignment only, so a state may hold it.
using Frame = float __attribute__((vector_size(8)));

// An element is a float in mono and a Frame in stereo.
template <class Element>
using Block = std::array<Element, blockFrames>;
using MonoBlock = Block<float>;
using StereoBlock = Block<Frame>;
using SplitBlock = std::array<MonoBlock, 2>;  // left, right

// The interleaved samples of some frames.
template <size_t count>
std::span<float, 2 * count> samplesOf(std::array<Frame, count>& frames) {
    return std::span<float, 2 * count>(reinterpret_cast<float*>(frames.data()), 2 * count);
}

inline SplitBlock splitBlock(const StereoBlock& block) {
    SplitBlock channels;
    for (int n = 0; n < blockFrames; ++n) {
        channels[0][n] = block[n][0];
        channels[1][n] = block[n][1];
    }
    return channels;
}

inline StereoBlock joinBlock(const SplitBlock& channels) {
    StereoBlock block;
    for (int n = 0; n < blockFrames; ++n) block[n] = Frame{channels[0][n], channels[1][n]};
    return block;
}

// The magnitude of the louder channel.
inline float louderOf(Frame frame) {
    const float left = std::abs(frame[0]), right = std::abs(frame[1]);
    return left > right ? left : right;
}

inline MonoBlock louderOf(const StereoBlock& block) {
    MonoBlock levels;
    for (int n = 0; n < blockFrames; ++n) levels[n] = louderOf(block[n]);
    return levels;
}

inline MonoBlock meanOf(const StereoBlock& block) {
    MonoBlock mean;
    for (int n = 0; n < blockFrames; ++n) mean[n] = (block[n][0] + block[n][1]) * 0.5f;
    return mean;
}

template <class Element>
Block<Element> scaled(Block<Element> block, float gain) {
    for (Element& element : block) element *= gain;
    return block;
}

template <class Element>
Block<Element> addScaled(Block<Element> block, const Block<Element>& other, float gain) {
    for (int n = 0; n < blockFrames; ++n) block[n] += gain * other[n];
    return block;
}

// Crossfades the dry block towards the wet one, in place. A mono wet block goes to both channels.
template <class Element>
void mixDryWet(StereoBlock& block, const Block<Element>& wet, float wetShare) {
    for (int n = 0; n < blockFrames; ++n) block[n] = wet[n] * wetShare + block[n] * (1.0f - wetShare);
}

}  // namespace Zel::FixedBlock
