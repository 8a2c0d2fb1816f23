#pragma once

#include "ui/touch/envelope/EnvelopeLayout.h"

namespace Zel {

// The drawing of an envelope, derived from where its handles are.
struct EnvelopeCurve {
    // A forced shape replaces the values of the shape handles in all types that have a sustain.
    static EnvelopeCurve build(const EnvelopeHandles& handles, const EnvelopeFrame& frame,
                               std::optional<float> forcedShape);

    // The height of the line at the first piece of it that reaches beyond x, or 0 if none does.
    float heightAt(float x) const;

    juce::Path line;
    juce::Path area;                 // between the line and the zero level
    juce::Rectangle<int> highlight;  // the column of the touched segment; empty if there is none
};

}  // namespace Zel
