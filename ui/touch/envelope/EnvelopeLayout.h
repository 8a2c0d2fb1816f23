#pragma once

#include "ui/touch/envelope/EnvelopeHandles.h"

namespace Zel {

// What the layout and the curve of an envelope depend on, apart from its handles.
struct EnvelopeFrame {
    TouchEnvelopeTypes::Type type;
    int width, height;
    int top;            // of the sustain handle's track
    bool decayFromEnd;  // only "AD" uses it
};

// The "Pumper" curve falls as 0.9 to the power of this times the share of the segment, so it ends at 1 %.
inline const float pumperDecayExponent = std::log(0.01f) / std::log(0.9f);

// Sets the drag areas from left to right, which moves each handle to its value. An area starts where the
// handle before it is, so handles can't overtake each other, and a segment keeps its length while those
// before it change. A handle that is in its place already isn't touched.
void layOutEnvelope(EnvelopeHandles& handles, const EnvelopeFrame& frame);

}  // namespace Zel
