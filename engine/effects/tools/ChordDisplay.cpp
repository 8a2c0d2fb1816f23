#include "engine/effects/tools/ChordDisplay.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <string>
#include <vector>

#include "engine/blocks/spectral/Chromagram.h"
#include "engine/blocks/spectral/ComplexFft.h"
#include "engine/core/Log.h"

namespace Zel::H3M {

bool ChordDisplay::prepare(H3ProcessContext* newContext) {
    H3Effect::prepare(newContext);
    decimation = countdown = std::max(int32_t(sampleRate / 8000.0f + 0.5f), 1);
    lowPass.reset();
    lowPass.setFrequency(0.47 / decimation);
    for (std::atomic<float>& sample : ring) sample.store(0.0f, std::memory_order_relaxed);
    written.store(frameLength / 2, std::memory_order_relaxed);  // the first frame begins with silence
    analysed = 0;
    return true;
}

void ChordDisplay::render(float** in, float** out, int32_t frames, int32_t*, int32_t offset) {
    uint32_t count = written.load(std::memory_order_relaxed);
    for (int32_t i = offset; i < offset + frames; ++i) {
        const float left = in[0][i], right = in[1][i];
        out[0][i] = left;
        out[1][i] = right;
        const double low = lowPass.lowBand(0.5 * (double(left) + right + 1e-8));
        if (--countdown > 0) continue;
        countdown = decimation;
        ring[count++ % ringLength].store(float(low), std::memory_order_relaxed);
    }
    written.store(count, std::memory_order_release);  // pairs with the acquire in idle
}

void ChordDisplay::idle() {
    H3Effect::idle();
    const uint32_t count = written.load(std::memory_order_acquire);
    if (count - analysed > ringLength / 2) analysed = count - frameLength;  // too late for what came before
    for (; count - analysed >= uint32_t(frameLength); analysed += frameLength / 2) analyse(analysed);
}

void ChordDisplay::analyse(uint32_t start) const {
    std::vector<float> bins(2 * frameLength);  // complex
    float peak = 0.0f;
    for (uint32_t i = 0; i < uint32_t(frameLength); ++i) {
        const float sample = ring[(start + i) % ringLength].load(std::memory_order_relaxed);
        peak = std::max(peak, std::fabs(sample));
        bins[2 * i] =
            sample * (0.5f - 0.5f * std::cos(2.0f * std::numbers::pi_v<float> * float(i) / frameLength));
    }
    if (!(peak > 0.001f)) return;

    constexpr int32_t lastBin = 819;  // 2.9 to 3.2 kHz
    complexFft(bins.data(), frameLength, FftDirection::Forward);
    for (size_t bin = 0; bin <= size_t(lastBin); ++bin)
        bins[bin] = std::hypot(bins[2 * bin], bins[2 * bin + 1]);
    const float binWidth = sampleRate / float(decimation * frameLength);
    Chromagram chromagram;
    chromagram.accumulate(bins.data(), int32_t(70.0f / binWidth + 0.5f), lastBin, binWidth);
    const Chromagram::Triad triad = chromagram.estimateTriad();
    chromagram.normalise();

    constexpr const char* names[] = {"C", "C#", "D", "D#", "E", "F", "F#", "G", "G#", "A", "A#", "B"};
    std::string digits;
    for (int32_t pitchClass = 0; pitchClass < 12; ++pitchClass) {
        const float strength = chromagram.getBin(pitchClass);
        digits += strength > 0.0f ? char('0' + std::lrint(9.0f * std::sqrt(strength))) : '0';
    }
    h3DebugPrint(LogLevel::always, "%s %s%s", digits.c_str(), names[triad.root], triad.minor ? "m" : "");
}

}  // namespace Zel::H3M
