#pragma once

#include <cstdint>

namespace Zel::H3M {

class ModMatrix;

// A voice's own copy of one modulation: reads a source and moves a destination
// once with each control tick. Audio.
class ModMatrixSlot {
public:
    // via: null for none. code: see ModMatrixRow::EvaluationCode. What the slot remembers (a held value, a
    // fade) goes on when it keeps its via function.
    void setup(const ModMatrix& matrix, const float* source, const float* via, float viaParameter,
               float* destination, float amount, int32_t code);
    // Resets the state, for a new note.
    void clear() { kernel = nullptr; }

    void evaluate() {
        if (kernel)
            kernel(*this);
        else
            *destination += (*via * parameter + depth) * *source;
    }

private:
    struct Kernels;  // one for each kind of modulation
    using Kernel = void (*)(ModMatrixSlot&);

    void setupLinear(float viaParameter);
    void setupAmp(float viaParameter, int32_t code);
    void setupFunction(const ModMatrix& matrix, float viaParameter, int32_t function, bool isNew);

    Kernel kernel = nullptr;  // null: linear
    const float* source = nullptr;
    const float* via = nullptr;
    float parameter = 0.0f;  // of the via function, or how much the via adds to the depth
    float depth = 0.0f;
    float* destination = nullptr;
    float state = 0.0f;
    float state2 = 0.0f;
    float offset = 0.0f;  // of the factor, where the destination is multiplied
};

}  // namespace Zel::H3M
