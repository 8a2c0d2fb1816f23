#pragma once

namespace Zel::H3M {

// Waves whose steps are band-limited by a two-sample polynomial (PolyBLEP), for a float or a Float4. Phases
// run from 0 to 1.
template <class Lanes>
class PolyBlep {
public:
    explicit PolyBlep(Lanes cyclesPerSample) : increment(cyclesPerSample), inverse(1.0f / cyclesPerSample) {}

    // What a step of height 2 at phase 0 needs added.
    Lanes residual(Lanes phase) const {
        const Lanes after = phase * inverse - 1.0f, before = (phase - 1.0f) * inverse + 1.0f;
        return phase < increment ? -(after * after) : phase > 1.0f - increment ? before * before : Lanes{};
    }
    Lanes risingSaw(Lanes phase) const { return 2.0f * phase - 1.0f - residual(phase); }
    // Without DC, and higher by 2 during the last `width` of the cycle.
    Lanes pulse(Lanes phase, Lanes width) const {
        return risingSaw(phase) - risingSaw(wrapped(phase + width));
    }
    Lanes advance(Lanes phase) const { return wrapped(phase + increment); }

    static Lanes wrapped(Lanes phase) { return phase >= 1.0f ? phase - 1.0f : phase; }

private:
    Lanes increment;  // at most 0.5
    Lanes inverse;
};

}  // namespace Zel::H3M
