#pragma once

#include <string>
#include <vector>

// Stereo audio that was rendered.
struct Recording {
    explicit Recording(int sampleRate) : sampleRate(sampleRate) {}

    void resize(size_t frames) {
        left.resize(frames);
        right.resize(frames);
    }
    double seconds() const { return double(left.size()) / sampleRate; }
    float peak() const;  // infinite when a sample is NaN or infinite
    // 24-bit WAV. Makes the folder if need be; false when the file can't be written.
    bool writeWav(const std::string& path) const;

    int sampleRate;
    std::vector<float> left;
    std::vector<float> right;
};
