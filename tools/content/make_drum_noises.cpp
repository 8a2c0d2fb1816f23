// Makes the 44 samples of the drum synthesizer, all from fixed seeds:
//   make_drum_noises CONTENT
#include <algorithm>
#include <cmath>
#include <cstdio>
#include <filesystem>
#include <numbers>
#include <random>
#include <utility>
#include <vector>

#include "engine/samples/WavFileWriter.h"

namespace {

constexpr int32_t sampleRate = 44100;
constexpr double fullTurn = 2.0 * std::numbers::pi;
constexpr int32_t setSize = 12;

using Channel = std::vector<double>;
using Sound = std::vector<Channel>;

// The standard fixes this generator's numbers, but not those of its distributions.
class Random {
public:
    explicit Random(uint32_t seed) : generator(seed) {}
    double between(double low, double high) { return low + (high - low) * double(generator()) * 0x1p-32; }

private:
    std::mt19937 generator;
};

// A sine that decays by 1/e in the given time.
void addPartial(Channel& channel, double hz, double amplitude, double phase, double seconds = INFINITY) {
    const double factor = std::exp(-1.0 / (seconds * sampleRate));
    const double cosine = factor * std::cos(fullTurn * hz / sampleRate);
    double now = amplitude * std::sin(fullTurn * phase);
    double before = amplitude / factor * std::sin(fullTurn * (phase - hz / sampleRate));
    for (double& sample : channel) {
        sample += now;
        before = std::exchange(now, 2.0 * cosine * now - factor * factor * before);
    }
}

double peakOf(const Sound& sound) {
    double peak = 0.0;
    for (const Channel& channel : sound)
        for (const double sample : channel) peak = std::max(peak, std::abs(sample));
    return peak;
}

// Whole numbers of cycles in two seconds, so that it loops.
Sound makeNoiseBand() {
    Random random(1);
    Channel band(2 * sampleRate);
    for (double hz = 70.0; hz <= 140.0; hz += 0.5) addPartial(band, hz, 1.0, random.between(0.0, 1.0));
    return {band};
}

// From sparse impulses to white noise, all of the same power.
Sound makeNoise(int32_t number) {
    Random random(100 + uint32_t(number));
    const double share = std::pow(0.02, 1.0 - number / (setSize - 1.0)), height = 0.12 / std::sqrt(share);
    Sound sound(2, Channel(2 * sampleRate));
    for (Channel& channel : sound)
        for (double& sample : channel)
            if (random.between(0.0, 1.0) < share)
                sample = height * (number < 6 ? std::copysign(1.0, random.between(-1.0, 1.0))
                                              : std::sqrt(3.0) * random.between(-1.0, 1.0));
    return sound;
}

// A struck plate: inharmonic partials, the higher ones shorter, in high-passed noise.
struct Plate {
    uint32_t seed;  // the samples of a set share it, so that each has the partials of the one before
    int32_t frames;
    int32_t partials;
    double lowestHz;
    double seconds;  // of the lowest partial's decay
    double noise;    // its level over that of all partials
};

Sound makePlate(const Plate& plate) {
    Random random(plate.seed), hiss(plate.seed + 1);
    Sound sound(2, Channel(size_t(plate.frames)));
    for (int32_t partial = 0; partial < plate.partials; ++partial) {
        const double hz = plate.lowestHz * std::pow(17000.0 / plate.lowestHz, random.between(0.0, 1.0));
        const double seconds = plate.seconds * random.between(0.6, 1.2) * std::pow(plate.lowestHz / hz, 0.3);
        const double amplitude = random.between(0.3, 1.0) / std::sqrt(plate.partials),
                     phase = random.between(0.0, 1.0);
        for (Channel& channel : sound)
            addPartial(channel, hz, amplitude, phase + random.between(-0.15, 0.15), seconds);
    }
    for (Channel& channel : sound) {
        double low = 0.0;
        for (int32_t i = 0; i < plate.frames; ++i) {
            const double white = hiss.between(-1.0, 1.0), time = double(i) / sampleRate;
            low += 0.45 * (white - low);
            channel[size_t(i)] += plate.noise * (white - low) * std::exp(-time / (0.7 * plate.seconds));
            const double fadeOut = std::min(1.0, 4.0 * (plate.frames - 1 - i) / plate.frames);
            channel[size_t(i)] *= fadeOut * fadeOut * std::min(1.0, i / 8.0);
        }
    }
    return sound;
}

// Six band-limited square waves of whole frequencies, so that one second of them loops.
Sound makeSquares(int32_t number) {
    constexpr int32_t frequencies[5][6] = {{211, 307, 373, 521, 547, 797},
                                           {251, 359, 443, 601, 683, 919},
                                           {313, 457, 569, 727, 863, 1151},
                                           {179, 263, 349, 467, 593, 701},
                                           {419, 577, 751, 967, 1193, 1523}};
    Random random(400 + uint32_t(number));
    Sound sound(2, Channel(sampleRate));
    for (Channel& channel : sound) {
        for (const int32_t hz : frequencies[number]) {
            const double phase = random.between(0.0, 1.0);
            for (int32_t harmonic = 1; harmonic * hz < 20000; harmonic += 2)
                addPartial(channel, harmonic * hz, 1.0 / harmonic, harmonic * phase);
        }
    }
    return sound;
}

class Folder {
public:
    explicit Folder(std::filesystem::path path) : path(std::move(path)) {
        std::filesystem::create_directories(this->path);
    }

    void write(const std::string& name, const Sound& sound, double gain) {
        std::vector<int16_t> frames;
        for (size_t i = 0; i < sound[0].size(); ++i)
            for (const Channel& channel : sound)
                frames.push_back(int16_t(std::lround(32767.0 * gain * channel[i])));
        const std::string file = (path / (name + ".wav")).string();
        if (Zel::H3M::WavFileWriter(file, sampleRate, 16, int32_t(sound.size()))
                .writeData(frames.data(), std::ssize(frames) * 2))
            return;
        std::fprintf(stderr, "Could not write %s\n", file.c_str());
        hasFailed = true;
    }
    void writeNormalised(const std::string& name, const Sound& sound) {
        write(name, sound, 0.9 / peakOf(sound));
    }

    bool hasFailed = false;

private:
    const std::filesystem::path path;
};

std::string numbered(const char* name, int32_t number) {
    return name + std::string(number < 10 ? "0" : "") + std::to_string(number);
}

}  // namespace

int main(int count, char** arguments) {
    if (count != 2) {
        std::fprintf(stderr, "Use: make_drum_noises CONTENT\n");
        return 2;
    }
    Folder folder(std::filesystem::path(arguments[1]) / "Noises");
    folder.writeNormalised("NoiseBand100Hz", makeNoiseBand());
    for (int32_t number = 0; number < setSize; ++number) {
        const int32_t partials = 12 + 2 * number * number;
        folder.write(numbered("NoiseBand", number), makeNoise(number), 1.0);
        folder.writeNormalised(numbered("OP", number),
                               makePlate({200, 45061, partials, 3500.0, 0.45, 0.1 + 0.1 * number}));
        folder.writeNormalised(numbered("RD", number),
                               makePlate({300, 56623, partials, 3000.0, 0.9, 0.04 * number}));
    }
    for (int32_t number = 0; number < 5; ++number)
        folder.writeNormalised(numbered("CY", number), makeSquares(number));
    folder.writeNormalised("CY05", makePlate({500, sampleRate / 2, 150, 4500.0, 0.12, 1.0}));
    folder.writeNormalised("CY06", makePlate({600, sampleRate * 5 / 2, 400, 900.0, 1.1, 1.2}));
    return folder.hasFailed;
}
