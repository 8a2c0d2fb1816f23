#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>

namespace Zel::H3M {

// Removes the step that a switch leaves in a wet signal, where neither a smoother nor a crossfade is
// possible. The step is cancelled by an offset that decays within a few milliseconds. The new sound passes at
// its full level almost at once, so a note that starts with the switch keeps its attack, and the
// offset never lifts it above the old sound's peak. Audio thread.
//
//     seam.change(mode, newMode);     // in setParameter
//     seam.apply(wetLeft, wetRight);  // for each sample, before the dry signal is mixed in
class Seam {
public:
    void prepare(float sampleRate) {
        *this = {};
        offsetDecay = std::exp(-1.0f / (0.0015f * sampleRate));
        peakDecay = std::exp(-1.0f / (0.02f * sampleRate));
        measuringStep = 1.0f / (0.0004f * sampleRate);
        length = int32_t(0.015f * sampleRate);
    }

    void cut() { isCut = true; }  // the next sample belongs to another sound
    // Assigns a setting, and cuts if that changes it.
    template <class Setting>
    void change(Setting& setting, Setting value) {
        if (setting != value) cut();
        setting = value;
    }

    void apply(float& left, float& right) {
        if (isCut) {
            isCut = false;
            remaining = length;
            measuring = 1.0f;
            for (Side& side : sides) side.limit = side.peak;
        }
        if (remaining > 0) {
            --remaining;
            left = sides[0].join(left, measuring, offsetDecay);
            right = sides[1].join(right, measuring, offsetDecay);
            measuring = std::max(measuring - measuringStep, 0.0f);
        }
        sides[0].remember(left, peakDecay);
        sides[1].remember(right, peakDecay);
    }
    // For effects whose old sound may be far quieter than their input, so that the new one isn't taken for
    // an onset. Call it with each input sample, after apply.
    void noteInput(float left, float right) {
        sides[0].peak = std::max(sides[0].peak, std::fabs(left));
        sides[1].peak = std::max(sides[1].peak, std::fabs(right));
    }
    float apply(float mono) {
        float unused = 0.0f;
        apply(mono, unused);
        return mono;
    }

private:
    struct Side {
        float last = 0.0f, beforeLast = 0.0f, peak = 0.0f;  // of the output
        float offset = 0.0f, limit = 0.0f;

        // A new step adds to the offset of a join that is still running. A step of more than twice the old
        // peak is an onset: out of silence, nothing is joined.
        float join(float x, float measuring, float decay) {
            if (measuring > 0.0f) {
                const float expected = std::clamp(2.0f * last - beforeLast, -limit, limit);
                offset += measuring * (std::clamp(expected - x, -2.0f * limit, 2.0f * limit) - offset);
            }
            const float highest = std::max(limit, std::fabs(x));
            const float joined = std::clamp(x + offset, -highest, highest);
            offset *= decay;
            return joined;
        }
        void remember(float x, float decay) {
            beforeLast = last;
            last = x;
            peak = std::max(peak * decay, std::fabs(x));
        }
    };

    Side sides[2];
    float offsetDecay = 0.0f, peakDecay = 0.0f;  // per sample
    int32_t length = 0, remaining = 0;           // of a join, in samples
    // Filters spread a step over several samples, so it is measured for 0.4 ms, with a falling weight.
    float measuring = 0.0f, measuringStep = 1.0f;
    bool isCut = false;
};

}  // namespace Zel::H3M
