#include "fixed_block_fx/common/Detectors.h"
#include "fixed_block_fx/common/OnePoleCoefficients.h"
#include "fixed_block_fx/common/SoftClip.h"
#include "fixed_block_fx/dynamics/GainComputer.h"
#include "fixed_block_fx/filters/FrequencyScale.h"
#include "fixed_block_fx/frame/Describe.h"

namespace Zel::FixedBlock {

namespace {

enum Parameter { DryWet, Input, Attack, Release, Threshold, Ratio, Knee, Output };

constexpr EffectParameter parameters[] = {
    {"DryWet", UnitWetShare, 0, 1, 100, 0, 100, 1.0f}, {"Input", UnitGain, 0, 2, 0, -6, 18, 1.0f},
    {"Attack", UnitPercent, 0, 3, 50, 0, 100, 1.0f},   {"Rels", UnitPercent, 0, 4, 50, 0, 100, 1.0f},
    {"Thresh", UnitPercent, 0, 5, 0, -50, 0, 1.0f},    {"Ratio", UnitPercent, 0, 6, 1, 1, 20, 1.0f},
    {"Knee", UnitPercent, 0, 7, 1, 1, 100, 1.0f},      {"Output", UnitGain, 0, 8, 0, -6, 24, 1.0f},
};

// A model's `follow` turns levels into an envelope. It also gets the gain with which the previous block
// ended.

// Follows the local peaks like an optical cell.
struct Opto {
    static constexpr const FollowerRanges& ranges = onePoleCoefficients.opto;
    static constexpr float highpassHz = 50.0f;
    static constexpr bool colours = true;

    void reset() {
        detector.reset();
        initFilterState(envelopeSmoother, FilterType::Lowpass, 0, Channels::Mono, positionOfHz(5000.0f));
    }

    void follow(MonoBlock& levels, float attack, float release, float) {
        detector.follow(levels, attack, release);
        envelopeSmoother.run(levels);
    }

    OptoDetector detector;
    FilterState envelopeSmoother;
};

// The deeper it compresses, the faster it attacks and the more slowly it releases.
struct Vca {
    static constexpr const FollowerRanges& ranges = onePoleCoefficients.vca;
    static constexpr float highpassHz = 40.0f;
    static constexpr bool colours = false;

    void reset() { detector = {}; }

    void follow(MonoBlock& levels, float attack, float release, float lastGain) {
        const float power = lastGain * lastGain;
        detector.follow(levels, attack - 0.004f * (1.0f - power), release - 0.0005f * power);
    }

    CompressorDetector detector;
};

// The deeper it compresses, the faster it attacks and releases.
struct Vintage {
    static constexpr const FollowerRanges& ranges = onePoleCoefficients.vintage;
    static constexpr float highpassHz = 30.0f;
    static constexpr bool colours = true;

    void reset() { detector = {}; }

    void follow(MonoBlock& levels, float attack, float release, float lastGain) {
        const float depth = 1.0f - lastGain * lastGain;
        detector.follow(levels, attack - 0.004f * depth, release - 0.0003f * depth);
    }

    CompressorDetector detector;
};

// A stereo-linked compressor that listens to its driven, high-passed input. A model that colours the sound
// compresses that signal too and clips it softly; "Input" and "DryWet" then act twice on the wet path.
template <class Model>
struct Compressor : Effect {
    void updateParam(int32_t index) {
        float& target = paramTarget[index];
        if (index == Attack) target = poleFromTime(target, Model::ranges.attack);
        if (index == Release) target = poleFromTime(target, Model::ranges.release);
        if (index == Threshold || index == Knee) target = levelOfSetting(target);
        if (index == Ratio) target = slopeOfRatio(target);
    }

    void reset() {
        initFilterState(highpass, FilterType::Highpass, 1, Channels::Stereo, positionOfHz(Model::highpassHz));
        model.reset();
        lastGain = 0.0f;
    }

    void process(StereoBlock& block) {
        const float wetShare = smooth(DryWet), drive = smooth(Input), makeUp = smooth(Output) * drive;
        StereoBlock driven = scaled(block, drive);
        highpass.run(driven);

        MonoBlock envelope = louderOf(driven);
        model.follow(envelope, smooth(Attack), smooth(Release), lastGain);
        const MonoBlock gains =
            GainComputer(smooth(Threshold), smooth(Ratio), smooth(Knee)).gainsFor(envelope);
        lastGain = gains.back();

        StereoBlock wet = Model::colours ? driven : block;
        for (int n = 0; n < blockFrames; ++n) wet[n] *= makeUp * gains[n];
        if constexpr (Model::colours) {
            wet = scaled(wet, wetShare);
            asymmetricSoftClip(samplesOf(wet));
        }
        mixDryWet(block, wet, wetShare);
    }

    FilterState highpass;
    Model model;
    float lastGain = 0.0f;
};

}  // namespace

constexpr EffectDescriptor compressorOpto = describe<Compressor<Opto>, parameters>("Compressor Opto");
constexpr EffectDescriptor compressorVca = describe<Compressor<Vca>, parameters>("Compressor VCA");
constexpr EffectDescriptor compressorVintage =
    describe<Compressor<Vintage>, parameters>("Compressor Vintage");

}  // namespace Zel::FixedBlock
