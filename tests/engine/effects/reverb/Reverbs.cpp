/*
 * Holds the reverbs to common rules: they last as long as they show, don't ring, are about equally
 * loud, start dense, change without clicks and come to rest. Most tests run over the list of types
 * with the mix fully wet, so that only the reverb itself is measured. Decay and ringing are read
 * from impulse responses, by reverbTime from the energy still to come and by ringInDb from a
 * spectrum; loudness, spread and tails are read from noise. A few tests for single effects follow
 * at the end.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <complex>

#include "engine/blocks/filters/Biquad.h"
#include "engine/parameters/kxParameterType.h"
#include "tests/support/EffectHarness.h"

using namespace Zel::H3M;

namespace {

constexpr const char* types[] = {
    "StereoReverb",   "StereoReverbSimplified", "DattorroReverb", "DattorroReverbSimplified",
    "SpringReverb",   "EconomyReverb",          "ModReverb",      "AnimatedReverb",
    "SurroundReverb", "AlgorithmicReverb"};

// Seconds in which the middle frequencies fall by 60 dB, measured from -5 to -35 dB.
double reverbTime(std::vector<float> response) {
    // The two filters keep the middle, since lows and highs may decay at another rate.
    Biquad lowCut, highCut;
    lowCut.setHighpass(500, 0.7f, 1, 44100, true);
    highCut.setLowpass(2000, 0.7f, 1, 44100, true);
    for (float& x : response) x = highCut.process(lowCut.process(x));
    std::vector<double> rest(response.size() + 1);  // energy that is still to come
    // Summed from the back, so the curve falls smoothly even where the response itself jumps up
    // and down. The extra entry at the end is the 0 that the sum starts from.
    for (size_t i = response.size(); i-- > 0;) rest[i] = rest[i + 1] + double(response[i]) * response[i];
    const auto fallenBy = [&](double dB) {
        const double energy = rest[0] * std::pow(10.0, -0.1 * dB);
        // The curve never rises, so the number of entries above a level is also the index at which
        // it falls below it.
        return double(std::ranges::count_if(rest, [&](double e) { return e > energy; })) / 44100.0;
    };
    // The fall from -5 to -35 dB is 30 dB, half of the 60 wanted. The first 5 dB are left out
    // because the onset doesn't decay evenly.
    return 2.0 * (fallenBy(35.0) - fallenBy(5.0));
}

using Spectrum = std::vector<std::complex<double>>;

// Fourier transform by halves: the even and the odd samples are transformed on their own and then
// joined. The size must be a power of two and at least 1, as each level splits it into equal
// halves down to single values.
Spectrum transform(const Spectrum& x) {  // a power of two
    if (x.size() == 1) return x;
    Spectrum even, odd, result(x.size());
    for (size_t i = 0; i < x.size(); i += 2) {
        even.push_back(x[i]);
        odd.push_back(x[i + 1]);
    }
    even = transform(even);
    odd = transform(odd);
    for (size_t i = 0; i < even.size(); ++i) {
        // The upper half of the result needs the same factor with the opposite sign, so one
        // product serves two frequencies. For two samples a and b this gives a + b and a - b.
        const auto turned = std::polar(1.0, -2.0 * M_PI * double(i) / double(x.size())) * odd[i];
        result[i] = even[i] + turned;
        result[i + even.size()] = even[i] - turned;
    }
    return result;
}

// How far the loudest frequency of both sides stands above its surroundings, a third of an octave each way.
// What is 50 dB below the loudest surroundings doesn't count.
double ringInDb(const Stereo& response, size_t start) {
    constexpr size_t size = 16384;
    // With running sums the mean of a band takes one subtraction however wide it is, so each
    // frequency can be compared with its own surroundings cheaply.
    std::vector<double> sums(size / 2 + 1);  // of power, up to each frequency
    for (const auto* side : {&response.left, &response.right}) {
        Spectrum tail(size);
        // Fades the part in and out (a Hann window), as hard edges would smear a loud frequency
        // over its neighbours. The response must hold 16384 samples from the start on.
        for (size_t i = 0; i < size; ++i)
            tail[i] = double((*side)[start + i]) * (0.5 - 0.5 * std::cos(2.0 * M_PI * double(i) / size));
        tail = transform(tail);
        double sum = 0.0;
        // The inner sum is updated first and then added to the entry, so the second side adds its
        // power to that of the first.
        for (size_t i = 0; i < size / 2; ++i) sums[i + 1] += sum += std::norm(tail[i]);
    }
    const auto mean = [&](size_t from, size_t to) { return (sums[to] - sums[from]) / double(to - from); };
    // For frequency 1000 this is the mean of 800 to 1249. The limit matters near the top, where
    // the band would reach past the spectrum.
    const auto surroundings = [&](size_t i) { return mean(i * 4 / 5, std::min(i * 5 / 4, size / 2)); };
    double loudest = 0.0, ring = 0.0;
    for (size_t i = 100; i < size / 2; ++i) loudest = std::max(loudest, surroundings(i));
    // Ends at two fifths of the size, where a band that reaches up to 5/4 still fits whole. The
    // start at 100 is about 269 Hz at 44100 Hz.
    for (size_t i = 100; i < size * 2 / 5; ++i)
        if (surroundings(i) > 1e-5 * loudest) ring = std::max(ring, mean(i, i + 1) / surroundings(i));
    return 10.0 * std::log10(ring);
}

}  // namespace

TEST(Reverbs, LastAsLongAsTheyShow) {
    for (const char* type : types) {
        for (const auto& [time, size] : {std::pair{0.1f, 0.5f}, {0.5f, 0.0f}, {0.5f, 1.0f}, {0.8f, 0.5f}}) {
            EffectOnBench reverb(type, {{"RTimeMain", time}, {"RoomSize", size}, {"Mix", 1.0f}});
            const auto* timeType = reverb->getParameterInfo(reverb->findParameter("RTimeMain", 0))->type;
            const double shown = timeType->toPlain(time);
            // The response is a second longer than the time shown. Cut off too early, the energy
            // still to come would run out too soon and the time would read short.
            const Stereo response = reverb.render(impulse(size_t(44100 * (shown + 1.0))));
            EXPECT_NEAR(reverbTime(response.left) / shown, 1.0, 0.2) << type << " of size " << size;
        }
    }
}

TEST(Reverbs, DontRing) {
    for (const char* type : types) {
        EffectOnBench reverb(type, {{"Mix", 1.0f}});
        // Looks at the second after the first one. Single frequencies of plain noise also stand
        // out by some dB, so the limit is well above 0.
        EXPECT_LT(ringInDb(reverb.render(impulse(44100 * 2)), 44100), 12.0) << type;
    }
}

TEST(Reverbs, AreEquallyLoud) {
    for (const char* type : types) {
        for (const float time : {0.2f, 0.8f}) {
            EffectOnBench reverb(type, {{"RTimeMain", time}, {"Mix", 1.0f}});
            Stereo noise = noiseSignal(44100 * 10, 0.25f);
            Biquad lowCut, highCut;
            lowCut.setHighpass(250, 0.7f, 1, 44100, true);
            highCut.setLowpass(2500, 0.7f, 1, 44100, true);
            // Filters the noise in place, so the level compared later is that of the filtered
            // noise too, and what a reverb does to lows and highs hardly counts.
            for (size_t i = 0; i < noise.size(); ++i) {
                float l, r;
                lowCut.processStereo(noise.left[i], noise.right[i], l, r);
                highCut.processStereo(l, r, noise.left[i], noise.right[i]);
            }
            const Stereo output = reverb.render(noise);
            // Only the last 3 of 10 seconds count, when the reverb has built up its level. The 4
            // dB allowed are a factor between 0.63 and 1.58.
            const float gain = rmsOf(std::span(output.left).last(44100 * 3)) / rmsOf(noise.left);
            EXPECT_NEAR(20.0 * std::log10(gain), 0.0, 4.0) << type << " at " << reverb.text("RTimeMain");
        }
    }
}

TEST(Reverbs, StayBoundedWithTheLongestTails) {
    for (const char* type : types) {
        EffectOnBench reverb(type,
                             {{"RTimeMain", 1.0f}, {"RTimeHigh", 1.0f}, {"RoomSize", 0.0f}, {"Mix", 1.0f}});
        // Not all types have these parameters; findParameter gives a negative index for those that
        // are missing.
        for (const char* lows : {"RTimeLow", "LowGain"})
            if (reverb->findParameter(lows, 0) >= 0) reverb.set(lows, 1.0f);
        EXPECT_LT(peakOf(reverb.render(noiseSignal(44100 * 20)).left), 10.0f) << type;
    }
}

TEST(Reverbs, ChangeTheirRoomWithoutAClick) {
    for (const char* type : types) {
        for (const char* knob : {"RoomSize", "PreDelay", "RTimeMain"}) {
            EffectOnBench reverb(type, {{"Mix", 1.0f}, {knob, 0.4f}});
            Biquad highpass;  // passes clicks only
            highpass.setHighpass(5000, 0.7f, 1, 44100, true);
            const auto loudestClick = [&](size_t frames) {
                float loudest = 0.0f;
                for (const float x : reverb.render(sineWave(100.0, frames)).left)
                    loudest = std::max(loudest, std::fabs(highpass.process(x)));
                return loudest;
            };
            // Lets the reverb and the highpass settle, so its result is dropped. The 88200 samples
            // are 200 whole cycles, so the next sine goes on without a step that would count as a
            // click.
            loudestClick(88200);
            reverb.set(knob, 0.7f);
            const float click = loudestClick(44100);
            // Some rooms ramp their delays, which is heard as a little grain.
            EXPECT_LT(click, type == std::string("EconomyReverb") ? 0.01f : 0.002f) << type << ", " << knob;
        }
    }
}

TEST(Reverbs, KeepTheirLevelWhileTheirSizeMoves) {
    for (const char* type : types) {
        // Total power in dB of 300 blocks while the size goes from one value to the other; equal
        // values give a size at rest to compare with. The sum isn't divided by the number of
        // blocks, which is the same in all runs and cancels out.
        const auto level = [type](float from, float to) {
            EffectOnBench reverb(type, {{"RoomSize", from}, {"Mix", 1.0f}});
            reverb.render(noiseSignal(44100));
            double power = 0.0;
            for (int block = 0; block < 300; ++block) {
                reverb.set("RoomSize", std::lerp(from, to, float(block) / 300.0f));
                // The noise depends on the block number alone, so all runs hear the same and
                // differ just in size.
                const float loudness = rmsOf(reverb.render(noiseSignal(512, 0.5f, uint32_t(block))).left);
                power += double(loudness) * loudness;
            }
            return 10.0 * std::log10(power);
        };
        EXPECT_GT(level(0.3f, 0.8f), 0.5 * (level(0.3f, 0.3f) + level(0.8f, 0.8f)) - 3.5) << type;
    }
}

TEST(Reverbs, StartDense) {
    for (const char* type : types) {
        EffectOnBench reverb(type, {{"PreDelay", 0.0f}, {"Mix", 1.0f}});
        for (const char* before : {"Early", "ReverbDelay"})
            if (reverb->findParameter(before, 0) >= 0) reverb.set(before, 0.0f);
        // Gives the changed delays time to settle before the impulse comes.
        reverb.renderSilence(44100);
        const Stereo response = reverb.render(impulse(44100));
        // In noise a third of all samples are louder than their average; with single echoes it is far fewer.
        const std::span part = std::span(response.left).subspan(4410, 882);
        const float average = rmsOf(part);
        const auto loud = std::ranges::count_if(part, [&](float x) { return std::fabs(x) > average; });
        EXPECT_GT(loud, 882 / 5) << type;
    }
}

TEST(Reverbs, SpreadAPartThatIsPannedHard) {
    for (const char* type : {"SpringReverb", "NonLinearReverb", "StereoReverb", "AnimatedReverb"}) {
        EffectOnBench reverb(type, {{"Mix", 1.0f}});
        Stereo noise = noiseSignal(88200);
        // Whatever is heard on the right now has crossed over inside the reverb.
        std::ranges::fill(noise.right, 0.0f);
        const Stereo output = reverb.render(noise);
        EXPECT_GT(rmsOf(output.right), 0.2f * rmsOf(output.left)) << type;
    }
}

TEST(Reverbs, RestWhenTheirTailHasDecayed) {
    for (const char* type : types) {
        EffectOnBench reverb(type, {{"RTimeMain", 0.3f}, {"Mix", 1.0f}});
        reverb.render(noiseSignal(44100));
        int blocks = 0;
        while (!reverb.tailIsOver() && blocks < 44100 * 12 / 512) ++blocks;
        EXPECT_TRUE(reverb.tailIsOver()) << type << " still sounds after 12 s";
        // An effect that reports its end may no longer be run, so what is left must be inaudible:
        // 1e-5 is -100 dB.
        EXPECT_LT(peakOf(reverb.renderSilence(44100).left), 1e-5f) << type << " rested too early";
    }
}

TEST(NonLinearReverb, EndsAllAtOnce) {
    for (const float time : {0.0f, 0.6f, 1.0f}) {
        EffectOnBench reverb("NonLinearReverb", {{"Time", time}, {"Shape", 0.5f}, {"Mix", 1.0f}});
        const auto seconds = reverb->getParameterInfo(reverb->findParameter("Time", 0))->type->toPlain(time);
        const Stereo burst = reverb.render(impulse(88200));
        const auto end = size_t(seconds * 44100.0f);
        // For a time of 1 s this is 0.75 to 0.875 s, and the part after the end is 1.5 to 1.625 s.
        // The first must keep half the level of the early part, and the second must lie 54 dB
        // below the first.
        const std::span<const float> last = std::span(burst.left).subspan(end * 3 / 4, end / 8);
        const std::span<const float> after = std::span(burst.left).subspan(end * 3 / 2, end / 8);
        EXPECT_GT(rmsOf(last), 0.5f * rmsOf(std::span(burst.left).subspan(end / 8, end / 4))) << seconds;
        EXPECT_LT(rmsOf(after), 0.002f * rmsOf(last)) << seconds;
    }
}

TEST(SurroundReverb, SurroundsAndLeavesTheLfe) {
    EffectOnBench reverb("SurroundReverb", {{"Mix", 1.0f}});
    const auto response = reverb.render(surroundImpulse(44100));
    for (size_t channel = 0; channel < Channel::lfe; ++channel)
        EXPECT_GT(rmsOf(response[channel]), 0.001f) << channel;
    // Even with a fully wet mix the impulse leaves this channel unchanged and without any tail.
    EXPECT_EQ(response[Channel::lfe][0], 1.0f);
    EXPECT_EQ(peakOf(std::span(response[Channel::lfe]).subspan(1)), 0.0f);
}

TEST(DJReverb, ItsTailGrowsWithItsDepth) {
    const auto afterOneSecond = [](float depth) {
        EffectOnBench reverb("DJReverb", {{"Depth", depth}});
        // The impulse is followed by the rest of a second, so the peak is taken from the tenth of
        // a second after that.
        reverb.render(impulse(44100));
        return peakOf(reverb.renderSilence(4410).left);
    };
    EXPECT_EQ(afterOneSecond(0.0f), 0.0f);
    EXPECT_GT(afterOneSecond(1.0f), 10.0f * afterOneSecond(0.2f));
}
