// Makes the samples of the granular synthesizer and the list that names them:
//   make_granular_samples CONTENT
// Each is pitched at key 60 and changes along its length, so that Grain Position can be heard.
#include <algorithm>
#include <cmath>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <numbers>
#include <vector>

#include "engine/samples/WavFileWriter.h"

namespace {

constexpr int32_t sampleRate = 44100;
constexpr size_t frames = 3 * sampleRate;
constexpr double rootHz = 261.6256;

using Sound = std::vector<double>;

// amplitudeAt takes the position in the sound, from 0 to 1. The phases differ, which keeps the peaks low.
template <class Amplitude>
void addPartial(Sound& sound, double ratio, Amplitude amplitudeAt) {
    const double increment = 2.0 * std::numbers::pi * ratio * rootHz / sampleRate;
    for (size_t i = 0; i < frames; ++i)
        sound[i] += amplitudeAt(double(i) / frames) * std::sin(increment * double(i) + ratio * ratio);
}

// A voice that sings "u o a e i".
Sound makeVowels() {
    constexpr double formantsHz[5][3] = {
        {320, 800, 2500}, {450, 830, 2700}, {780, 1180, 2800}, {480, 1900, 2600}, {290, 2300, 3100}};
    constexpr double formantGains[3] = {1.0, 0.7, 0.4}, halfWidthsHz[3] = {90, 110, 160};
    Sound sound(frames);
    for (int32_t harmonic = 1; harmonic <= 30; ++harmonic) {
        addPartial(sound, harmonic, [&](double position) {
            const auto vowel = size_t(4.0 * position);
            double amplitude = 0.15 / (harmonic * harmonic);
            for (size_t i = 0; i < 3; ++i) {
                const double hz =
                    std::lerp(formantsHz[vowel][i], formantsHz[vowel + 1][i], 4.0 * position - double(vowel));
                const double distance = (harmonic * rootHz - hz) / halfWidthsHz[i];
                amplitude += formantGains[i] / (1.0 + distance * distance);
            }
            return amplitude;
        });
    }
    return sound;
}

// A bell whose high partials die first. Each is a close pair, which beats.
Sound makeBell() {
    Sound sound(frames);
    for (const double ratio : {0.5, 1.0, 1.2, 1.5, 2.0, 2.51, 3.01, 4.17, 5.43, 6.8, 8.21, 10.9, 13.7}) {
        const double level = ratio == 1.0 ? 1.5 : 1.0 / (1.0 + 0.3 * ratio);
        const auto decay = [=](double position) { return level * std::exp(-(1.0 + 0.8 * ratio) * position); };
        addPartial(sound, ratio, decay);
        addPartial(sound, ratio * 1.003, [=](double position) { return 0.4 * decay(position); });
    }
    return sound;
}

// One dull note, to which those of a major ninth chord are added while all become brighter.
Sound makeOpeningChord() {
    Sound sound(frames);
    double entry = -0.15;
    for (const double semitones : {0.0, 7.0, 12.0, 16.0, 23.0, 26.0}) {
        for (int32_t harmonic = 1; harmonic <= 14; ++harmonic) {
            addPartial(sound, harmonic * std::exp2(semitones / 12.0), [=](double position) {
                const double level = std::clamp((position - entry) / 0.15, 0.0, 1.0) / (1.0 + position);
                return level * std::pow(0.3 + 0.65 * position, harmonic - 1) / harmonic;
            });
        }
        entry += 0.17;
    }
    return sound;
}

// Normalised, and faded at both ends, where grains stop abruptly.
bool write(const std::filesystem::path& file, const Sound& sound) {
    constexpr double fadeFrames = 100.0;
    const auto [lowest, highest] = std::ranges::minmax(sound);
    const double gain = 0.9 * 32767.0 / std::max(-lowest, highest);
    std::vector<int16_t> integers(frames);
    for (size_t i = 0; i < frames; ++i) {
        const double fade = std::min(double(std::min(i, frames - 1 - i)) / fadeFrames, 1.0);
        integers[i] = int16_t(std::lround(gain * fade * sound[i]));
    }
    return Zel::H3M::WavFileWriter(file.string(), sampleRate, 16, 1).writeData(integers.data(), 2 * frames);
}

}  // namespace

int main(int count, char** arguments) {
    if (count != 2) {
        std::fprintf(stderr, "Use: make_granular_samples CONTENT\n");
        return 2;
    }
    const std::filesystem::path folder = arguments[1];
    std::filesystem::create_directories(folder);
    const std::pair<std::string, Sound> sounds[] = {
        {"Vowels", makeVowels()}, {"Bell", makeBell()}, {"Opening Chord", makeOpeningChord()}};
    std::string names;
    bool isWritten = true;
    for (const auto& [name, sound] : sounds) {
        isWritten &= write(folder / (name + ".wav"), sound);
        names.append(names.empty() ? "" : "|").append(name);
    }
    if (isWritten && std::ofstream(folder / "list.txt") << names << std::endl) return 0;
    std::fprintf(stderr, "Could not write the granular samples into %s\n", folder.c_str());
    return 1;
}
