#pragma once

#include <complex>
#include <vector>

namespace Zel::H3M {

using ComplexSignal = std::vector<std::complex<float>>;

// Turns an impulse response into the minimum-phase one of the same magnitudes, by folding its real cepstrum.
// The length is a power of two. The result has a gain of 1 at 0 Hz, and nowhere less than stopBand. Not for
// the audio thread.
void makeMinimumPhase(ComplexSignal& signal, float stopBand);

}  // namespace Zel::H3M
