/*
 * Cuts each block into runs of at most SynthMultiRun::longest frames and takes every run through
 * one fixed chain. The front stages work in place on a copy of the input, the pitch shifter leaves
 * its blend beside it, and the delay makes echoes and a reverb feed from both. The output mixes
 * these with the dry sound, and two more stages and the peak limiter work on the result. Changed
 * times wait behind hasNewTimes until the next render or rest.
 */
#include "engine/effects/chains/SynthMultiCore.h"

#include <algorithm>

#include "engine/util/CopyFinite.h"

namespace Zel::H3M {

// Members are built in the order of their declaration, so equaliser owns its object before
// equaliserStage dereferences it; manualEqualiser must not be null. The list is kept as a
// reference and must outlive this object.
SynthMultiCore::SynthMultiCore(kxDSP_Parent* owner, H3ProcessContext* context,
                               const SynthMultiParameters& list, std::unique_ptr<kxDSP> manualEqualiser)
    : H3Effect(owner, context),
      delay(this, context),
      list(list),
      distortion(owner, context),
      vibrato(owner, context),
      tremolo(owner, context),
      chorus(owner, context),
      multiChorus(owner, context),
      phaser(owner, context),
      flanger(owner, context),
      profile(owner, context),
      equaliser(std::move(manualEqualiser)),
      front{BypassableEffect(distortion), BypassableEffect(vibrato),     BypassableEffect(tremolo),
            BypassableEffect(chorus),     BypassableEffect(multiChorus), BypassableEffect(phaser),
            BypassableEffect(flanger)},
      profileStage(profile),
      equaliserStage(*equaliser),
      shifter(owner, context),
      output(this, context) {
    registerParameters(list.getTable(), list.getPublicCount(), list.getCount());
}

bool SynthMultiCore::prepare(H3ProcessContext* newContext) {
    H3Effect::prepare(newContext);
    tailLength = int32_t(4.0f * sampleRate);
    delay.prepare(newContext, sampleRate);
    output.prepare(newContext, sampleRate);
    distortion.setParameter(ProfiledDistortion::DistOversample, 0.0f);
    distortion.setParameter(ProfiledDistortion::DistVary, 0.0f);
    distortion.setParameter(ProfiledDistortion::DistDepthOffset, 1.0f);
    tremolo.setParameter(VintageTremolo::Shape, 0.0f);  // sine
    reapplyParameters();
    updateTimes();

    for (BypassableEffect& stage : front) stage.prepare(newContext, sampleRate);
    profileStage.prepare(newContext, sampleRate);
    equaliserStage.prepare(newContext, sampleRate);
    shifter.prepare(newContext);
    rest(0);
    return true;
}

void SynthMultiCore::idle() {
    shifter.idle();
    H3Effect::idle();
}

void SynthMultiCore::notify(uint32_t, double) {
    if (isOn(Id::Sync)) hasNewTimes = true;
}

bool SynthMultiCore::handleEvent(const H3Event& event) {
    constexpr uint8_t allSoundOff = 120;
    // Only starts a fade, which delay.process carries out; a rest that comes first clears the
    // echoes at once.
    if (event.kind() == EventKind::Controller && event.key == allSoundOff) delay.clear();
    return true;
}

void SynthMultiCore::rest(int32_t frames) {
    if (hasNewTimes) updateTimes();
    for (BypassableEffect& stage : front) stage.rest(frames);
    profileStage.rest(frames);
    equaliserStage.rest(frames);
    pitchAmount.snap();
    delay.settle();
    output.settle();
}

void SynthMultiCore::render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) {
    if (hasNewTimes) updateTimes();
    for (int32_t done = 0; done < frames; done += SynthMultiRun::longest)
        processRun(in, out, std::min(frames - done, SynthMultiRun::longest), offset + done);
    keepTail(out, frames, *flags, offset);
}

void SynthMultiCore::processRun(float* const* in, float* const* out, int32_t frames, int32_t start) {
    SynthMultiRun run;
    run.frames = frames;
    float* dry[] = {run.dry[0], run.dry[1]};
    float* result[] = {out[0] + start, out[1] + start};
    // Both channels are copied before any output is written, so in and out may be the same
    // buffers.
    for (int channel = 0; channel < 2; ++channel) copyFinite(in[channel] + start, dry[channel], frames);
    for (BypassableEffect& stage : front) stage.process(dry, frames, 0, false);
    addPitch(run);
    delay.process(run);
    output.process(run, result[0], result[1]);
    profileStage.process(result, frames, 0, false);
    equaliserStage.process(result, frames, 0, false);
    // Comes last, so that boosts from the two equalisers are limited too.
    output.limitPeaks(result[0], result[1], frames);
}

// While it isn't wanted the pitch shifter gets silence and goes idle.
void SynthMultiCore::addPitch(SynthMultiRun& run) {
    // Value and target both count: when a fade-in starts only the target is above 0, and near the
    // end of a fade-out only the value is.
    const bool isWanted = pitchAmount.get() > 0.0f || pitchAmount.getTarget() > 0.0f;
    float* shifted[] = {run.pitched[0], run.pitched[1]};
    for (int channel = 0; channel < 2; ++channel) {
        if (isWanted) {
            std::copy_n(run.dry[channel], run.frames, shifted[channel]);
        } else {
            std::fill_n(shifted[channel], run.frames, 0.0f);
        }
    }
    int32_t flags = isWanted ? 0 : ProcessFlag::inputSilent;
    shifter.process(shifted, shifted, run.frames, &flags, 0);

    // An amount of 0 leaves the dry sound in run.pitched, which the delay still reads for the
    // reverb feed. With dry 0.2, shifted 0.6 and an amount of 0.25 the result is 0.3. Both
    // channels use the same stretch of the glide, so it advances only after the second.
    pitchAmount.begin(32.0f * inverseSampleRate);
    for (int channel = 0; channel < 2; ++channel)
        for (int32_t i = 0; i < run.frames; ++i)
            shifted[channel][i] =
                run.dry[channel][i] + pitchAmount.at(i) * (shifted[channel][i] - run.dry[channel][i]);
    pitchAmount.advance(run.frames);
}

}  // namespace Zel::H3M
