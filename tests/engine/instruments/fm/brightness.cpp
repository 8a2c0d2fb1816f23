// Bright sounds of the FM instruments keep their partials over the whole keyboard and at every sample rate.
// They are compared with a slow rendering that has no aliases. SHOW_BRIGHTNESS=1 prints each note.
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <complex>
#include <cstdio>
#include <cstdlib>
#include <numbers>
#include <sstream>

#include "engine/instruments/fm/OperatorBank.h"
#include "tests/support/SynthOnBench.h"

using namespace Zel::H3M;

namespace {

// The window lasts equally long at each rate used here and is a power of two in samples, as
// transform needs: 8192 at 48 kHz, 16384 at 96 kHz, 131072 at 768 kHz. A bin is therefore 5.86 Hz
// wide in each spectrum, and centroids from different rates can be compared.
constexpr double windowSeconds = 8192.0 / 48000.0;
constexpr double binHz = 1.0 / windowSeconds;
// 20000 / 5.859 truncates to 3413 bins, fewer than the 4096 below half of 48 kHz, so the mirrored
// upper half of a transform stays out.
constexpr int audibleBins = int(20000.0 / binHz);

// A note that is held at full velocity. Its partials are multiples of the key's frequency.
struct Note {
    int algorithm, key;  // algorithm: from 1
    // Whole numbers, because worstAlias takes what lies between multiples of the key's frequency
    // for aliases; a ratio of 1.5 would have true partials there.
    int ratios[4];
    double levels[4];
    double feedback;

    double hz() const { return 440.0 * std::exp2((key - 69) / 12.0); }
    std::string name() const {
        std::ostringstream text;
        text << "algorithm " << algorithm << ", key " << key << ", levels";
        for (const double level : levels) text << " " << level;
        text << ", feedback " << feedback;
        return text.str();
    }
};

// In place, of a power of two.
void transform(std::vector<std::complex<double>>& points) {
    const size_t count = points.size();
    // Puts the points in bit-reversed order by adding 1 to reversed from its top bit down: of 8
    // points, 1 goes to 4, 2 stays and 3 goes to 6. The test i < reversed swaps a pair once;
    // without it the second visit would undo the first.
    for (size_t i = 1, reversed = 0; i < count; ++i) {
        size_t bit = count / 2;
        for (; reversed & bit; bit /= 2) reversed ^= bit;
        reversed ^= bit;
        if (i < reversed) std::swap(points[i], points[reversed]);
    }
    // Merges transforms of span points into ones of 2 * span. The odd term is kept apart and the
    // difference written first, as both results need the old points[i].
    for (size_t span = 1; span < count; span *= 2) {
        const std::complex<double> turn = std::polar(1.0, -std::numbers::pi / double(span));
        std::complex<double> factor = 1.0;
        for (size_t j = 0; j < span; ++j, factor *= turn) {
            for (size_t i = j; i < count; i += 2 * span) {
                const std::complex<double> odd = factor * points[i + span];
                points[i + span] = points[i] - odd;
                points[i] += odd;
            }
        }
    }
}

// The amplitude of each bin below 20 kHz, in a Blackman-Harris window.
std::vector<double> spectrumOf(std::span<const float> samples) {
    const size_t count = samples.size();
    std::vector<std::complex<double>> points(count);
    for (size_t i = 0; i < count; ++i) {
        const double x = 2.0 * std::numbers::pi * double(i) / double(count);
        // The window fades to nearly nothing at both ends, so a partial between two bins does not
        // leak over the whole spectrum. The price is a peak about four bins wide to each side,
        // which worstAlias and the first bin of centroidOf allow for.
        points[i] = samples[i] * (0.35875 - 0.48829 * std::cos(x) + 0.14128 * std::cos(2.0 * x) -
                                  0.01168 * std::cos(3.0 * x));
    }
    transform(points);
    std::vector<double> spectrum(audibleBins);
    // Dividing by the count makes the levels independent of the rate. A sine of amplitude 1 on a
    // bin reads about 0.18, half the window's mean of 0.35875.
    for (size_t bin = 0; bin < spectrum.size(); ++bin) spectrum[bin] = std::abs(points[bin]) / double(count);
    return spectrum;
}

std::vector<double> rendered(const Note& note, double rate) {
    std::ostringstream values;
    const auto set = [&](const std::string& key, double value) {
        values << "<" << key << ">" << value << "</" << key << ">";
    };
    set("Algorithm", note.algorithm);
    set("Feedback", note.feedback);
    for (int op = 0; op < 4; ++op) {
        const std::string start = "Op" + std::to_string(op + 1);
        set(start + "Ratio", note.ratios[op]);
        set(start + "Level", note.levels[op]);
        set(start + "Sustain", 1.0);
    }
    SynthOnBench synth("VO6", values.str(), float(rate));
    synth.noteOn(note.key, 127);
    // Rendered and dropped, to keep the start of the note out of the spectrum.
    synth.render(size_t(0.1 * rate));
    // Rounded, since a product a hair under 16384 would be cut to 16383, which transform cannot
    // take.
    return spectrumOf(synth.render(size_t(std::lround(windowSeconds * rate))).left);
}

// At 768 kHz. Feedback is as late as in the instrument, since its sound depends on that.
std::vector<double> ideal(const Note& note) {
    constexpr double rate = 768000.0;
    constexpr int late = 4;  // samples, for one of the instrument's steps
    const FmAlgorithm& algorithm = fmAlgorithms[note.algorithm - 1];
    const auto frames = size_t(std::lround(windowSeconds * rate)), settling = size_t(0.02 * rate);
    std::vector<float> sound(frames);
    // A ring of the last eight outputs of operator 3, counted from 0. Slot i % 8 still holds the
    // one from eight samples ago and (i + 4) % 8 the one from four ago, so the ring must be read
    // before the new output is written at the end of the step.
    double past[2 * late] = {};
    for (size_t i = 0; i < settling + frames; ++i) {
        double outputs[4], sum = 0.0;
        // Downwards, since a modulator has a higher index than the operator it drives and its
        // output must be ready first.
        for (int op = 3; op >= 0; --op) {
            // Worked out from i instead of a running sum, so rounding errors do not pile up over
            // some 146000 steps.
            double cycles = double(i) * note.ratios[op] * note.hz() / rate;
            for (int modulator = op + 1; modulator < 4; ++modulator)
                if (algorithm.modulators[op] >> modulator & 1) cycles += 2.0 * outputs[modulator];
            // Both late outputs count by the square of the feedback: 0.5 gives each a weight of
            // 0.035 cycles, 1.0 gives 0.14.
            if (op == 3)
                cycles += 0.14 * note.feedback * note.feedback *
                          (past[(i + late) % (2 * late)] + past[i % (2 * late)]);
            // The level is squared: 0.5 makes an amplitude of 0.25, which as a modulator moves the
            // phase by up to half a cycle.
            outputs[op] = note.levels[op] * note.levels[op] * std::sin(2.0 * std::numbers::pi * cycles);
            if (algorithm.carriers >> op & 1) sum += outputs[op];
        }
        past[i % (2 * late)] = outputs[3];
        if (i >= settling) sound[i - settling] = float(sum);
    }
    return spectrumOf(sound);
}

// Without what is softer than -80 dB, which the ear does not add up as this does.
double centroidOf(const std::vector<double>& spectrum) {
    const double least = 1e-4 * std::ranges::max(spectrum);
    double sum = 0.0, weighted = 0.0;
    // Bin 8 is at 47 Hz: an offset and its spread are left out, while key 36 at 65 Hz, the lowest
    // tested, is kept. A silent spectrum gives 0 / 0, and the NaN it passes on to the mean makes
    // EXPECT_LT fail.
    for (size_t bin = 8; bin < spectrum.size(); ++bin) {
        if (spectrum[bin] < least) continue;
        sum += spectrum[bin];
        weighted += spectrum[bin] * double(bin) * binHz;
    }
    return weighted / sum;
}

// The loudest below 10 kHz beside the loudest partial, in dB.
double worstAlias(const std::vector<double>& spectrum, double hz) {
    // A floor that keeps the logarithm finite when no bin counts.
    double alias = 1e-6;
    for (size_t bin = 8; double(bin) * binHz < 10000.0; ++bin) {
        const double partial = double(bin) * binHz / hz;
        // Five bins are 29.3 Hz, a little more than the window spreads a partial. Key 36 at 65.4
        // Hz leaves a gap of 6.8 Hz between partials to look into; below 58.6 Hz there would be
        // none, and the floor would decide the result.
        if (std::fabs(partial - std::round(partial)) * hz > 5.0 * binHz)
            alias = std::max(alias, spectrum[bin]);
    }
    return 20.0 * std::log10(alias / std::ranges::max(spectrum));
}

struct Figures {
    double centroid = 0.0, between = 0.0;  // octaves off on average: from the ideal, and 48 from 96 kHz
    double farthest = 0.0;                 // octaves off the ideal
    double alias = -200.0;                 // the loudest, in dB
    double typicalAlias = 0.0;             // their average
};

Figures measure(const std::vector<Note>& notes) {
    Figures figures;
    for (const Note& note : notes) {
        const std::vector<double> at48 = rendered(note, 48000.0), at96 = rendered(note, 96000.0);
        const double expected = centroidOf(ideal(note)), centroid = centroidOf(at48);
        const double off = std::log2(centroid / expected);
        // The instrument against itself: a change with the sample rate shows here apart from an
        // error that both rates share.
        const double between = std::log2(centroid / centroidOf(at96));
        const double alias = worstAlias(at48, note.hz());
        // Absolute values, so that a note too bright by 0.1 octaves and one too dull by 0.1
        // average to 0.1 and not to 0.
        figures.centroid += std::fabs(off) / double(notes.size());
        figures.between += std::fabs(between) / double(notes.size());
        figures.farthest = std::max(figures.farthest, std::fabs(off));
        figures.alias = std::max(figures.alias, alias);
        figures.typicalAlias += alias / double(notes.size());
        if (std::getenv("SHOW_BRIGHTNESS"))
            std::printf("%5.0f Hz, %+.2f octaves, %+.2f to 96 kHz, aliases %4.0f dB: %s\n", centroid, off,
                        between, alias, note.name().c_str());
    }
    if (std::getenv("SHOW_BRIGHTNESS"))
        std::printf(
            "== %zu notes: %.2f octaves off, at most %.2f; %.2f to 96 kHz; aliases %.0f dB, %.0f at worst\n",
            notes.size(), figures.centroid, figures.farthest, figures.between, figures.typicalAlias,
            figures.alias);
    return figures;
}

}  // namespace

TEST(FmBrightness, IsRightAtEveryKeyAndSampleRate) {
    std::vector<Note> notes;
    for (const int algorithm : {1, 2, 4, 5, 6})
        for (const int key : {36, 48, 60, 72, 84, 96})
            for (const double level : {0.5, 0.8})
                notes.push_back({algorithm, key, {1, 1, 1, 1}, {1.0, level, 0.5, 0.4}, 0.0});
    const Figures figures = measure(notes);
    // An average of 0.02 octaves is about 1.4 % in frequency. The alias limit holds for the worst
    // of the sixty notes, not for their average.
    EXPECT_LT(figures.centroid, 0.02);
    EXPECT_LT(figures.between, 0.02);
    EXPECT_LT(figures.alias, -75.0);
}

TEST(FmBrightness, IsNearlyRightInDeepStacksAndWithFeedback) {
    std::vector<Note> notes;
    for (const int algorithm : {1, 2, 3, 8})
        for (const int key : {48, 60, 72, 84})
            for (const double level : {0.5, 0.7})
                for (const double feedback : {0.5, 1.0})
                    notes.push_back({algorithm, key, {1, 2, 1, 3}, {1.0, level, level, 0.7}, feedback});
    const Figures figures = measure(notes);
    // 0.1 octaves is about 7 %. The limit between the rates is as strict as without feedback, so
    // what the instrument misses here it must miss alike at 48 and 96 kHz.
    EXPECT_LT(figures.centroid, 0.1);
    EXPECT_LT(figures.between, 0.02);
    EXPECT_LT(figures.alias, -45.0);
}
