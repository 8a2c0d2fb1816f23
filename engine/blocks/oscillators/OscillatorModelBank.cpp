/*
 * Turns a model number into one of ten generators and starts it; both poly models share one
 * object.
 */
#include "engine/blocks/oscillators/OscillatorModelBank.h"

namespace Zel::H3M {

OscillatorModel* OscillatorModelBank::find(int32_t model) {
    // In the order of Model.
    OscillatorModel* const models[modelCount] = {&waveshaper, &threeOperatorFm, &formant,   &poly,
                                                 &poly,       &physical,        &electric,  &feedback,
                                                 &additive,   &organ,           &tunedNoise};
    // Both bounds are checked because the number indexes the array.
    return model >= 0 && model < modelCount ? models[model] : nullptr;
}

void OscillatorModelBank::select(float sampleRate, int32_t model, float startPhase) {
    OscillatorModel* const chosen = find(model);
    if (chosen == nullptr) return;
    selected = chosen;
    // The shared object must know its wave before it starts.
    poly.setSquare(model == PolySquare);
    selected->start(sampleRate, startPhase);
}

}  // namespace Zel::H3M
