#pragma once

#include <cstdint>
#include <vector>

namespace Zel::H3M {

// Lets a derived class change a sound in its spectrum: cuts it into overlapping frames, shows it the spectrum
// of each, and joins what it leaves there. The sound comes back one frame later.
class OverlapFFT {
public:
    virtual ~OverlapFFT() = default;

    // Message thread. Points for each frame, a power of two; 1 to 4 frames overlap.
    void setSize(int32_t points, int32_t overlap);

    // Audio. Reads the first input channel and writes two outputs, which may be the inputs.
    void process(float** in, float** out, int32_t frames, int32_t offset);

protected:
    // Audio. The bins are complex, real and imaginary parts in turn; those above
    // points / 2 are the negative frequencies.
    virtual void processSpectrum(float* bins, int32_t points) = 0;

    // Turns the phase of each bin above firstBin by scale * table[bin] radians on the way back.
    struct PhaseTurn {
        const float* table = nullptr;  // one value for each point
        float scale = 0.0f;
        int32_t firstBin = 0;
    };
    PhaseTurn phaseTurn;

private:
    struct Frame {
        std::vector<float>
            points;  // complex: the sound that comes out until the next one has taken its place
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
