#include "tools/host/Recording.h"

#include <algorithm>
#include <cmath>
#include <filesystem>
#include <limits>

#include "engine/samples/WavFileWriter.h"

float Recording::peak() const {
    float highest = 0.0f;
    for (const std::vector<float>* channel : {&left, &right})
        for (const float sample : *channel) {
            if (!std::isfinite(sample)) return std::numeric_limits<float>::infinity();
            highest = std::max(highest, std::abs(sample));
        }
    return highest;
}

bool Recording::writeWav(const std::string& path) const {
    std::error_code error;
    const std::filesystem::path folder = std::filesystem::path(path).parent_path();
    if (!folder.empty()) std::filesystem::create_directories(folder, error);
    std::vector<float> interleaved(2 * left.size());
    for (size_t i = 0; i < left.size(); ++i) {
        interleaved[2 * i] = left[i];
        interleaved[2 * i + 1] = right[i];
    }
    Zel::H3M::WavFileWriter file(path, sampleRate, 24, 2);
    return file.writeData24(interleaved.data(), int64_t(interleaved.size()));
}
