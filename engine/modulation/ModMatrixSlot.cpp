/*
 * Turns one modulation into a function pointer with coefficients worked out in advance, so that a
 * control tick costs little more than one call. setup stores the pointers and the amount, picks a
 * kernel by the evaluation code and has setupLinear, setupAmp or setupFunction fill in parameter,
 * depth, offset and the two states. evaluate then reads source and via through their pointers and
 * adds to or multiplies the destination in place. The states are settings for some kernels and
 * memory for others, so a kernel and its setup have to change together.
 */
#include "engine/modulation/ModMatrixSlot.h"

#include <algorithm>
#include <cmath>

#include "engine/core/Noise.h"
#include "engine/modulation/ModMatrix.h"

namespace Zel::H3M {

namespace {
// Stands in for a missing via, so evaluation can read the pointer without a test. Its address also
// tells the setup functions that there is no via.
constexpr float noVia = 0.0f;
}  // namespace

// First what each via function makes of the source, then how that reaches the destination.
struct ModMatrixSlot::Kernels {
    using Slot = ModMatrixSlot;

    static float switchOn(Slot& s) { return *s.source > s.parameter ? 1.0f : 0.0f; }
    static float offset(Slot& s) { return *s.source + s.parameter; }
    static float scale(Slot& s) { return *s.source * s.parameter; }
    static float clipHigh(Slot& s) { return std::min(*s.source, s.parameter); }
    static float clipLow(Slot& s) { return std::max(*s.source, s.parameter); }
    static float drive(Slot& s) { return std::clamp(*s.source * s.parameter, -1.0f, 1.0f); }

    // Folds back at 1 and -1.
    static float wrap(Slot& s) {
        // 101 leaves a remainder of 1, which puts an input of 0 in the middle of the rising half,
        // and keeps the sum positive for fmod. A product of 1.5 gives 102.5, so w is 2.5 and the
        // result 0.5.
        const float w = std::fmod(*s.source * s.parameter + 101.0f, 4.0f);
        return w < 2.0f ? w - 1.0f : 3.0f - w;
    }

    // A window around one position of the source.
    static float crossFade(Slot& s) {
        const float r = std::abs((*s.source - s.state) * s.parameter);
        // 1 - r - r * r reaches zero at r = 0.618, so the window closes without a jump.
        return r > 0.618f ? 0.0f : 1.0f - r - r * r;
    }

    static float curve(Slot& s) {
        const float x = *s.source;
        // State chooses where the cubic is centred: at 0, or at the end of the range on the
        // source's side. With parameter 1, a source of 0.5 becomes 0.125 in the first case and
        // 0.875 in the second; 0, 1 and -1 stay where they are.
        const float bend = s.state == 0.0f ? 0.0f : x > 0.0f ? 1.0f : -1.0f;
        const float distance = x - bend;
        return (distance * distance * distance - distance) * s.parameter + x;
    }

    static float exponential(Slot& s) { return std::exp(*s.source * s.parameter) - 1.0f; }
    static float quantize(Slot& s) { return std::floor(*s.source * s.parameter + s.state) + 0.5f - s.state; }

    static float sampleAndHold(Slot& s) {
        // State counts down the phase to the next sample. It starts at 0, so the first tick takes
        // a value at once.
        s.state -= s.parameter;
        if (s.state <= 0.0f) {
            s.state += 1.0f;
            s.state2 = *s.source;
        }
        return s.state2;
    }

    // Wanders from one random value to the next.
    static float drift(Slot& s) {
        s.state2 += (s.state - s.state2) * s.parameter;
        // State is the target and state2 the value on its way there. The approach slows down near
        // the target, so a new one is drawn once the gap is below 0.1.
        if (std::abs(s.state - s.state2) < 0.1f) s.state = whiteNoise();
        return *s.source * s.state2;
    }

    static float lag(Slot& s) {
        return s.state = std::clamp(*s.source, s.state - s.parameter, s.state + s.parameter);
    }

    // The tiny offset keeps denormals out of the state.
    static float smooth(Slot& s) { return s.state += (*s.source + 1e-8f - s.state) * s.parameter; }
    // Rises at once to a higher source and otherwise sinks towards it through smooth, which shares
    // the state.
    static float peakHold(Slot& s) { return *s.source > s.state ? s.state = *s.source : smooth(s); }

    static float fadeIn(Slot& s) { return s.state = std::min(s.state + s.parameter, 1.0f); }
    static float fadeOut(Slot& s) { return s.state = std::max(s.state - s.parameter, 0.0f); }

    using Function = float (*)(Slot&);

    template <Function function>
    static void add(Slot& s) {
        *s.destination += function(s) * s.depth;
    }
    // The floor of 0 keeps a negative factor from inverting the destination.
    template <Function function>
    static void multiply(Slot& s) {
        *s.destination *= std::max(0.0f, function(s) * s.depth + s.offset);
    }
    static void multiplyWrap(Slot& s) {
        *s.destination *= std::clamp(wrap(s) * s.depth + s.offset, 0.0f, 1.0f);
    }
    // Uses 1 in place of the offset, which cancels the -1 in exponential: at depth 1 the factor is
    // the plain exponential.
    static void multiplyExponential(Slot& s) {
        *s.destination *= std::max(0.0f, exponential(s) * s.depth + 1.0f);
    }

    template <Function fade>
    static void addFading(Slot& s) {
        // Squaring the level makes the fade start gently: halfway through, a quarter of the
        // modulation is in effect.
        const float level = fade(s);
        *s.destination += level * level * s.depth * *s.source;
    }
    template <Function fade>
    static void multiplyFading(Slot& s) {
        // Fades the factor between 1, which leaves the destination alone, and its full value, so a
        // level of 0 doesn't silence it.
        const float level = fade(s);
        *s.destination *= std::max(0.0f, (*s.source * s.depth + s.offset - 1.0f) * level * level + 1.0f);
    }

    // For the destination Amp without a via function. The via moves the depth.
    static void amplify(Slot& s, float gain) { *s.destination *= std::max(0.0f, gain); }
    static float movedDepth(const Slot& s) { return *s.via * s.parameter + s.depth; }
    static void ampBipolar(Slot& s) {
        const float k = movedDepth(s);
        // For a source from -1 to 1 and a depth within the same limits the gain peaks at 1: a
        // depth of 0.5 runs from 0 to 1, and -0.5 runs the other way.
        amplify(s, 1.0f - std::abs(k) + k * *s.source);
    }
    static void ampUnipolar(Slot& s) { amplify(s, movedDepth(s) * *s.source + 1.0f); }
    static void ampViaLinear(Slot& s) {
        // State2 is minus the size of parameter, so the via lowers the base as it deepens the
        // movement. With amount 1 and via parameter 0.75, a source of 1 gives a gain of 1 for any
        // via, while a source of 0 gives 0.75 without the via and 0.5 at full via.
        amplify(s, movedDepth(s) * *s.source + s.offset + *s.via * s.state2);
    }
    static void ampViaQuadratic(Slot& s) {
        const float x = *s.source;
        // At via parameter 0.5 the via drops out: amount 1 leaves x * x, and amount -1 leaves 1 -
        // 2x + x * x, the same curve falling.
        amplify(s, x * s.depth + s.offset + s.state * x * x + *s.via * s.parameter * x);
    }

    struct Forms {
        Kernel add;
        Kernel multiply;
    };
    template <Function function>
    static constexpr Forms both{add<function>, multiply<function>};

    static const Forms functions[];  // by via function, from Switch on
};

// Indexed by via function minus Switch, so the order must match the ViaFunction enum. Wrap, Exp
// and the two fades need multiplying forms of their own.
const ModMatrixSlot::Kernels::Forms ModMatrixSlot::Kernels::functions[] = {
    both<switchOn>,
    both<offset>,
    both<scale>,
    both<clipHigh>,
    both<clipLow>,
    both<drive>,
    {add<wrap>, multiplyWrap},
    both<crossFade>,
    both<curve>,
    {add<exponential>, multiplyExponential},
    both<quantize>,
    both<sampleAndHold>,
    both<drift>,
    {addFading<fadeIn>, multiplyFading<fadeIn>},
    {addFading<fadeOut>, multiplyFading<fadeOut>},
    both<lag>,
    both<smooth>,
    both<peakHold>,
};

void ModMatrixSlot::setup(const ModMatrix& matrix, const float* newSource, const float* newVia,
                          float viaParameter, float* newDestination, float amount, int32_t code) {
    // The source has to be stored before setupFunction runs, which reads its current value to
    // start some of the functions.
    source = newSource;
    via = newVia ? newVia : &noVia;
    destination = newDestination;
    depth = amount;
    parameter = 0.0f;

    const int32_t function = (code & 255) - ModMatrixRow::Switch;
    if (function >= 0 && function < int32_t(std::size(Kernels::functions))) {
        const Kernels::Forms& forms = Kernels::functions[function];
        // Compared before the kernel is replaced. Both forms count as the same function, so a
        // change from adding to multiplying keeps the state.
        const bool isNew = kernel != forms.add && kernel != forms.multiply;
        kernel = code < ModMatrixRow::MultiplyUnipolar ? forms.add : forms.multiply;
        // Puts the largest factor at 1. For the unipolar form with amount -0.5 the offset is 1,
        // and a source from 0 to 1 takes the factor from 1 to 0.5; in the other cases the offset
        // makes room for the amount, as in 0.5 + 0.5 * source.
        offset = code >> 8 == 1 && amount < 0.0f ? 1.0f : 1.0f - std::abs(amount);
        setupFunction(matrix, viaParameter, code & 255, isNew);
    } else if (code >= ModMatrixRow::AmpBipolar && code <= ModMatrixRow::AmpViaQuadratic) {
        setupAmp(viaParameter, code);
    } else {
        kernel = nullptr;
        setupLinear(viaParameter);
    }
}

// The via parameter goes from "the via takes away" over "no influence" to "only as far as the via lets it".
void ModMatrixSlot::setupLinear(float viaParameter) {
    // Without a via the whole amount has to stay in depth; the split below would take it all away
    // at a via parameter of 1.
    if (via == &noVia) return;
    const float influence = 2.0f * viaParameter - 1.0f;
    parameter = influence * depth;
    // Moves part of the amount from depth to parameter, so that a full via restores it. Amount 1
    // and via parameter 0.75 give 0.5 each: the depth is 0.5 with the via at 0 and 1 with the via
    // at 1.
    if (influence > 0.0f) depth -= parameter;
}

void ModMatrixSlot::setupAmp(float p, int32_t code) {
    const float amount = depth;
    switch (code) {
        case ModMatrixRow::AmpViaLinear:
            kernel = Kernels::ampViaLinear;
            parameter = (p - 0.5f) * amount;
            state2 = -std::abs(parameter);
            depth = (1.0f - p) * amount;
            offset = 1.0f - std::abs(depth);
            break;
        case ModMatrixRow::AmpViaQuadratic: {
            kernel = Kernels::ampViaQuadratic;
            parameter = (p - 0.5f) * amount;
            offset = amount >= 0.0f ? 1.0f - 2.0f * amount * (1.0f - p) : 1.0f;
            const float bend = (amount >= 0.0f ? 2.5f - 3.0f * p : 1.5f - p) * amount;
            depth = bend > 0.0f ? 0.0f : 2.0f * bend;
            state = std::abs(bend);
            break;
        }
        default:
            // The unipolar form is for falling gains, where a source of 0 must leave the gain at
            // 1. Positive amounts use the bipolar form, which a source of 1 brings up to 1.
            kernel = code == ModMatrixRow::AmpUnipolar && amount < 0.0f ? Kernels::ampUnipolar
                                                                        : Kernels::ampBipolar;
            if (via == &noVia) break;
            parameter = (2.0f * p - 1.0f) * amount;
            if (p > 0.0f) depth -= parameter;
    }
}

void ModMatrixSlot::setupFunction(const ModMatrix& matrix, float p, int32_t function, bool isNew) {
    // Centre and steepness of each X-Fade position.
    static constexpr struct {
        float centre, steepness;
    } windows[] = {
        {0.0f, 1.0f},  {1.0f, 1.0f},   {0.0f, 2.0f},   {0.5f, 2.0f}, {1.0f, 2.0f},
        {0.0f, 3.0f},  {0.333f, 3.0f}, {0.667f, 3.0f}, {1.0f, 3.0f}, {0.0f, 4.0f},
        {0.25f, 4.0f}, {0.5f, 4.0f},   {0.75f, 4.0f},  {1.0f, 4.0f}, {0.0f, 5.0f},
        {0.2f, 5.0f},  {0.4f, 5.0f},   {0.6f, 5.0f},   {0.8f, 5.0f}, {1.0f, 5.0f},
    };

    // Functions with memory set this and reach the end, where it is used just for a new function.
    // Cases that return early use state as a setting and write it each time, even when the
    // function stays the same.
    float first = state;  // of a new function
    switch (function) {
        case ModMatrixRow::Switch:
            // Stops at 0.99 either way, so a source of 1 can still switch on at the highest
            // threshold and one of -1 can still be off at the lowest.
            parameter = 1.98f * p - 0.99f;
            break;
        case ModMatrixRow::Offset:
        case ModMatrixRow::ClipHigh:
        case ModMatrixRow::ClipLow:
            parameter = 2.0f * p - 1.0f;
            break;
        case ModMatrixRow::Scale:
        case ModMatrixRow::Drive:
        case ModMatrixRow::Wrap:
            parameter = 9.0f * p * p + 1.0f;
            break;
        case ModMatrixRow::CrossFade: {
            // Needs p from 0 to 1, which rounds to one of the 20 windows. At 0.5 the index is 10:
            // centre 0.25 and steepness 4, which closes the window 0.25 to either side.
            const auto& window = windows[int32_t(19.0f * p + 0.5f)];
            state = window.centre;
            parameter = 0.618f * window.steepness;
            return;
        }
        case ModMatrixRow::Curve:
            state = p >= 0.5f ? 1.0f : 0.0f;
            parameter = std::abs(2.0f * p - 1.0f);
            return;
        case ModMatrixRow::Exp:
            parameter = (p - 0.5f) * 4.60517f;
            break;  // ln 100 from end to end
        case ModMatrixRow::Quantize: {
            const int32_t n = int32_t(30.0f * p + 0.5f);
            // Gives n + 2 levels. For n = 1 the parameter is just under 1.5 and state is 0.5, so
            // the source lands on -1, 0 or 1. The tiny reduction keeps a source of exactly 1 from
            // reaching one level more.
            parameter = float(n + 2) * 0.5f - 0.000001f;
            state = n % 2 == 1 ? 0.5f : 0.0f;
            // The outermost levels are (n + 1) / 2 from zero, so this scales them back to the
            // amount.
            depth *= 2.0f / float(n + 1);
            return;
        }
        case ModMatrixRow::SampleAndHold:
        case ModMatrixRow::FadeIn:
            parameter = matrix.timeToStep(p);
            first = 0.0f;
            break;
        case ModMatrixRow::FadeOut:
            parameter = matrix.timeToStep(p);
            first = 1.0f;
            break;
        case ModMatrixRow::Drift:
            parameter = matrix.rateToStep(p);
            first = whiteNoise();
            // Value and target start out equal, so the first tick draws a new target and the drift
            // sets off from a random place.
            if (isNew) state2 = first;
            break;
        case ModMatrixRow::Lag:
        case ModMatrixRow::Smooth:
            parameter = matrix.rateToStep(p);
            // Starting at the source's present value avoids a glide up from zero.
            first = *source;
            break;
        case ModMatrixRow::PeakHold:
            parameter = 2.0f * matrix.rateToStep(p);
            first = *source;
            break;
    }
    if (isNew) state = first;
}

}  // namespace Zel::H3M
