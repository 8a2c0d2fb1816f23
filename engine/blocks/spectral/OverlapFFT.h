#pragma once

#include <cstdint>
#include <vector>

namespace Zel::H3M {

// Lets a derived class process a sound's spectrum: cuts the sound into overlapping frames, passes it the FFT
// of each, and resynthesizes the result by overlap-add. The latency is one frame.
class OverlapFFT {
public:
    virtual ~OverlapFFT() = default;

    // Message thread. Points for each frame, a power of two; 1 to 4 frames overlap.
    void setSize(int32_t points, int32_t overlap);

    // Audio. Reads the first input channel and writes two outputs, which may be the inputs.
    void process(float** in, float** out, int32_t frames, int32_t offset);

protected:
    // Audio. The bins are complex, real and imaginary parts interleaved; those above points / 2 are the
    // negative frequencies.
    virtual void processSpectrum(float* bins, int32_t points) = 0;

    // Rotates the phase of each bin above firstBin by scale * table[bin] radians before the inverse FFT.
    struct PhaseTurn {
        const float* table = nullptr;  // one value for each point
        float scale = 0.0f;
        int32_t firstBin = 0;
    };
    PhaseTurn phaseTurn;

private:
    struct Frame {
        // Complex: the sound that comes out until the next one has taken its place.
        std::vector<float> points;
        int32_t position = 0;
    };

    void transform(Frame& frame);
    void turnPhases(float* bins) const;

    int32_t size = 0;     // points
    int32_t overlap = 0;  // frames in use
    std::vector<float> window;
    Frame frames[4];
};

}  // namespace Zel::H3M
