/*
 * Chooses the routines for a filter's type, slope and channels from a table built at compile time,
 * and sets filters up with them. One template makes all the filtering kernels, for one element or
 * a block, in mono or stereo. The table pairs each recursion with the updater that computes its
 * coefficients. Between calls a filter's signal state lives in `work`, from which a kernel loads
 * it and to which it writes it back.
 */
#include "fixed_block_fx/filters/FilterState.h"

#include <cstring>
#include <tuple>
#include <type_traits>

#include "fixed_block_fx/filters/Coefficients.h"
#include "fixed_block_fx/filters/Recursions.h"

namespace Zel::FixedBlock {

namespace {

template <class Form>
constexpr int wordsPerChannel = Form::coefficientWords + Form::words;

// Every kernel is this function. The state stays in local variables, since the samples could alias the
// filter.
template <class Form, class Element, int length>
[[gnu::flatten]] void runKernel(FilterState* filter, float* samples) {
    constexpr bool stereo = std::is_same_v<Element, Frame>;
    // Both channels must fit in `work`; a form that is too large fails to compile instead of
    // writing past the end.
    static_assert(2 * wordsPerChannel<Form> <= std::tuple_size_v<decltype(filter->work)>);
    // Kernels don't look at `dirty`, so a caller that doesn't go through FilterState::run must
    // update the coefficients first.
    const Form form(*filter);
    float* left = filter->work.data() + Form::coefficientWords;
    float* right = left + wordsPerChannel<Form>;

    std::array<Element, Form::words> state;
    for (int i = 0; i < Form::words; ++i) {
        if constexpr (stereo)
            state[i] = Frame{left[i], right[i]};
        else
            state[i] = left[i];
    }
    for (int n = 0; n < length; ++n, samples += stereo ? 2 : 1) {
        Element element;
        // Copying by memcpy asks no alignment of the samples beyond that of floats, even for a
        // stereo frame.
        std::memcpy(&element, samples, sizeof element);
        element = form.step(state, element);
        std::memcpy(samples, &element, sizeof element);
    }
    // The stored state lets the next call carry on where this one stopped, whether it filters an
    // element or a block.
    for (int i = 0; i < Form::words; ++i) {
        if constexpr (stereo) {
            left[i] = state[i][0];
            right[i] = state[i][1];
        } else {
            left[i] = state[i];
        }
    }
}

// Both filters go through the same kernel, so the second must have the type, slope and channels of
// the first.
template <FilterKernels::Kernel kernel>
void runPair(FilterState* first, float* firstSamples, FilterState* second, float* secondSamples) {
    kernel(first, firstSamples);
    kernel(second, secondSamples);
}

template <class Form, class Element>
constexpr FilterKernels kernelsOf(FilterKernels::Updater updater) {
    constexpr FilterKernels::Kernel element = runKernel<Form, Element, 1>;
    constexpr FilterKernels::Kernel block = runKernel<Form, Element, blockFrames>;
    return {element, runPair<element>, block, runPair<block>, updater};
}

// All there is of one type and slope; empty where that doesn't exist.
struct KernelSet {
    FilterKernels mono, stereo;
    int32_t monoWords = 0;
};
constexpr int32_t slopeCount = 5;
using SetsBySlope = std::array<KernelSet, slopeCount>;

template <class Form>
constexpr KernelSet setOf(FilterKernels::Updater updater) {
    return {kernelsOf<Form, float>(updater), kernelsOf<Form, Frame>(updater), wordsPerChannel<Form>};
}

template <class Form>
using Plain = Form;

// The index is the slope. Without a first-order form, as for Bandpass, entry 0 stays empty with a
// word count of 0, which marks it as absent.
template <Tap tap, template <class> class Output = Plain>
constexpr SetsBySlope cascades(KernelSet firstOrder = {}) {
    return {firstOrder, setOf<Output<StageCascade<tap, 1>>>(updateStageCoefficients1),
            setOf<Output<StageCascade<tap, 2>>>(updateStageCoefficients2),
            setOf<Output<StageCascade<tap, 3>>>(updateStageCoefficients3),
            setOf<Output<StageCascade<tap, 4>>>(updateStageCoefficients4)};
}

// Each list has as many weights as its updater has formants; that number also decides where the
// updater puts the normalisers in `work`.
constexpr float formantAWeights[] = {1.0f, 0.4f, 0.2f};
constexpr float formantBWeights[] = {0.6f, 0.3f, 0.2f};
constexpr float formant4Weights[] = {0.6f, 0.3f, 0.2f, 0.1f};

// In the order of FilterType.
constexpr SetsBySlope kernelSets[] = {
    {setOf<FirstOrderAllpass>(updateAllpassCoefficients)},
    cascades<Tap::Low>(setOf<OnePoleLowpass>(updateOnePoleLowCoefficients)),
    cascades<Tap::Low, AddedToInput>(setOf<AddedToInput<OnePoleLowpass>>(updateOnePoleLowCoefficients)),
    cascades<Tap::High>(setOf<OnePoleHighpass>(updateOnePoleHighCoefficients)),
    cascades<Tap::High, AddedToInput>(setOf<AddedToInput<OnePoleHighpass>>(updateOnePoleHighCoefficients)),
    cascades<Tap::Band>(),
    cascades<Tap::Band, AddedToInput>(),
    cascades<Tap::Notch>(),
    cascades<Tap::Peak>(),
    {setOf<Ladder<4>>(updateLadder4Coefficients)},
    {setOf<ShapedLowpass>(updateStageCoefficients2)},
    {setOf<Ladder<3>>(updateLadder3Coefficients)},
    {setOf<FormantBank<formantAWeights>>(updateFormantACoefficients)},
    {setOf<FormantBank<formantBWeights>>(updateFormantBCoefficients)},
    {setOf<FormantBank<formant4Weights>>(updateFormant4Coefficients)},
};
// The type is the index into the table, so a new type needs a row. This checks the number of rows,
// not their order.
static_assert(std::size(kernelSets) == size_t(FilterType::Formant4) + 1);

void passAudio(FilterState*, float*) {}
constexpr FilterKernels passingKernels = {passAudio, runPair<passAudio>, passAudio, runPair<passAudio>,
                                          [](FilterState*) {}};

}  // namespace

int32_t selectFilterKernels(FilterType type, int32_t slope, Channels channels, FilterKernels& kernels) {
    // These types have a single entry, at 0, so even a slope out of range finds it.
    if (type >= FilterType::Ladder4) slope = 0;
    // A negative type turns into a huge size_t and fails the first test.
    const bool inTable = size_t(type) < std::size(kernelSets) && slope >= 0 && slope < slopeCount;
    const KernelSet set = inTable ? kernelSets[size_t(type)][slope] : KernelSet();
    kernels = channels == Channels::Mono ? set.mono : set.stereo;
    return channels == Channels::Mono ? set.monoWords : 2 * set.monoWords;
}

void initFilterState(FilterState& filter, FilterType type, int32_t slope, Channels channels, float cutoff,
                     float resonance, float gain) {
    // Clearing everything also sets freqCoef to 0, by which the ladders know that there is no old
    // state to rescale.
    filter = FilterState();
    FilterKernels& kernels = filter;
    // The null pointers of a missing form would be called at the first run. The replacement
    // includes an updater that does nothing, because `dirty` is set below and run will call it.
    if (selectFilterKernels(type, slope, channels, kernels) == 0) kernels = passingKernels;
    filter.stereo = channels != Channels::Mono;
    filter.cutoff = cutoff;
    filter.resonance = resonance;
    filter.gain = gain;
    // Forces an update at the first run, even if tune is never called or brings the same values.
    filter.dirty = true;
}

}  // namespace Zel::FixedBlock
