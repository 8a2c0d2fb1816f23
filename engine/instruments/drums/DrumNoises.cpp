/*
 * Reads the drum modules' recordings into one DrumNoises and gives up with null at the first file
 * that fails its check. A local reader loads each file, keeps its reference in the result and
 * tests its form, and the loops then store views of the sample data. The noise band comes first,
 * then the three numbered groups, then the cymbals.
 */
#include "engine/instruments/drums/DrumNoises.h"

#include "engine/samples/Sample.h"

namespace Zel::H3M {

namespace {

constexpr struct {
    const char* name;
    int32_t frames;
    bool loops;
} groupFiles[] = {{"NoiseBand", 88200, true}, {"OP", 45061, false}, {"RD", 56623, false}};

// CY00 to CY04 loop, CY05 and CY06 play once.
constexpr size_t loopedCymbals = 5;
constexpr int32_t fewestFrames = 64;

// Two digits at least: 7 gives "RD07" and 12 gives "RD12".
std::string numbered(const char* name, size_t number) {
    return name + std::string(number < 10 ? "0" : "") + std::to_string(number);
}

}  // namespace

std::unique_ptr<DrumNoises> DrumNoises::load(content& manager, const std::string& folder) {
    auto noises = std::make_unique<DrumNoises>();
    const auto read = [&](const std::string& name, int32_t channels, int32_t leastFrames) -> const Sample* {
        // The reference is kept even if the check fails, since the views point into the sample
        // that it refers to.
        const ContentRef& file = noises->files.emplace_back(manager.loadSample(folder + name + ".wav", true));
        const Sample* const sample = file ? file->asSample() : nullptr;
        const bool fits =
            sample && sample->getIntegers() && sample->channels == channels && sample->frames >= leastFrames;
        return fits ? sample : nullptr;
    };

    const Sample* const band = read("NoiseBand100Hz", 1, fewestFrames);
    if (!band) return nullptr;
    noises->noiseBand = {band->getIntegers(), size_t(band->frames)};
    for (size_t group = 0; group < noises->groupSamples.size(); ++group) {
        const auto& [name, frames, loops] = groupFiles[group];
        for (size_t number = 0; number < noises->groupSamples[group].size(); ++number) {
            const Sample* const sample = read(numbered(name, number), 2, frames);
            if (!sample) return nullptr;
            // The length is the table's, not the file's: a longer file is cut to it, and read has
            // refused a shorter one.
            noises->groupSamples[group][number] = {sample->getIntegers(), frames, loops};
        }
    }
    for (size_t number = 0; number < noises->cymbalSamples.size(); ++number) {
        const Sample* const sample = read(numbered("CY", number), 2, fewestFrames);
        if (!sample) return nullptr;
        noises->cymbalSamples[number] = {sample->getIntegers(), sample->frames, number < loopedCymbals};
    }
    return noises;
}

}  // namespace Zel::H3M
