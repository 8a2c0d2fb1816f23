
/*
 * Checks the audio that a patch renders, block by block: levels, mute fades, the song position,
 * meters and the place of aux effects among the streams. Most tests load a short document, call
 * render and look at the output buffers or at a part. Tests of aux effects also call the stages of
 * the streams themselves, so that they can put a signal on a bus after inputStage and before the
 * patch processes it. Muting involves two sides: render fades the part, idle resets it, and the
 * next render hands over the values that arrived in between.
 */
#include "tests/engine/patch/PatchFixture.h"
#include "tests/support/RealtimeGuard.h"

using namespace Zel::H3M;

using PatchRendering = PatchFixture;

TEST_F(PatchRendering, PlaysItsPartsOnTheMainOutput) {
    load("<H3Part Type='Probe'><Level>0.5</Level></H3Part>");
    // Set up after load, so that only the rendering is watched.
    RealtimeGuard guard;
    const float sample = render();
    EXPECT_EQ(guard.violations(), 0);
    EXPECT_NEAR(sample, 0.5f, 0.0002f);
    EXPECT_NEAR(right[0], 0.5f, 0.0002f);
    // The buffers are left empty for the next patch.
    EXPECT_EQ(streams.getWorkBus(0)[0][0], 0.0f);
}

TEST_F(PatchRendering, MutedPartsFadeWithoutAClickAndComeBackReset) {
    // The effect at Level 0 silences the 1.0 of the part before it. Muting the effect therefore
    // lets the output rise from 0 to 1, which makes the fade visible.
    load(
        "<H3Part Type='Probe'><Level>1</Level></H3Part><H3Part Type='ProbeEffect'><Level>0</Level></H3Part>");
    Probe& effect = part(1);
    EXPECT_EQ(render(), 0.0f);
    const int preparations = effect.prepareCount;

    patch->setPartParameterByIndex(1, PartSwitch::mute, 1.0f);
    EXPECT_TRUE(effect.isMuted);
    float last = 0.0f;
    int32_t samples = 0;
    // The bound of 44100 samples ends the loop if the output never rises. Samples are counted in
    // whole blocks, hence the tolerance of one block below.
    for (; last < 0.999f && samples < 44100; samples += blockSize) {
        render();
        for (const float sample : left) {
            // An even rise over 44100 / 32, about 1378 samples, takes steps of some 0.0007, so a
            // limit of 0.001 lets the fade pass but not a click.
            EXPECT_NEAR(sample, last, 0.001f);
            last = sample;
        }
    }
    EXPECT_NEAR(float(samples), 44100.0f / 32.0f, float(blockSize));
    EXPECT_EQ(effect.releaseCount, 1);

    // While the message thread resets it, it is left alone.
    effect.lastNotification = 0;
    patch->notify(Transport::started, 0.0);
    patch->setPartParameterByIndex(1, PartSwitch::mute, 0.0f);
    patch->setPartParameterByIndex(1, Probe::Level, 0.5f);
    // The part is still bypassed and keeps its old Level, although the saved state already has
    // 0.5. Neither the notification nor a prepare may reach it before idle.
    EXPECT_NEAR(render(), 1.0f, 0.001f);
    EXPECT_EQ(effect.getParameter(Probe::Level), 0.0f);
    EXPECT_NE(patch->getPartState(1, false).find("<Level>0.5<"), std::string::npos);
    EXPECT_EQ(effect.lastNotification, 0u);
    EXPECT_EQ(effect.prepareCount, preparations);

    // idle does the reset but leaves the new values to the next render. The part also has to catch
    // up there with the transport change it missed.
    patch->idle();
    EXPECT_EQ(effect.prepareCount, preparations + 1);
    render();
    EXPECT_EQ(effect.getParameter(Probe::Level), 0.5f);
    EXPECT_FALSE(effect.isMuted);
    EXPECT_TRUE(effect.lastNotification & Transport::tempoChanged);
    // Gives the fade back time to end: 1.0 through a Level of 0.5 leaves 0.5.
    for (int32_t block = 0; block < 30; ++block) render();
    EXPECT_NEAR(left[0], 0.5f, 0.001f);
}

TEST_F(PatchRendering, MutedMidiPartsStillRenderTheirParts) {
    load("<H3Part Type='ProbeMidi' Children='1'/><H3Part Type='Probe'><Level>1</Level></H3Part>");
    EXPECT_NEAR(render(), 1.0f, 0.001f);
    patch->setPartParameterByIndex(0, PartSwitch::mute, 1.0f);
    // Blocks 0 and 1 are rendered muted and block 2 after the unmute, with idle behind each. The
    // child must sound at full level throughout.
    for (int32_t block = 0; block < 3; ++block) {
        render();
        for (const float sample : left) EXPECT_NEAR(sample, 1.0f, 0.001f);
        patch->idle();
        if (block == 1) patch->setPartParameterByIndex(0, PartSwitch::mute, 0.0f);
    }
}

TEST_F(PatchRendering, KeepsTheSongPositionForEachPart) {
    struct Runner final : Probe {
        using Probe::Probe;
        void process(float**, float**, int32_t frames, int32_t*, int32_t) override {
            position = context->position;
            // Moves the position as a part with its own clock might. If parts shared it, the
            // second Runner would start later than 4.0, and the caller's context would be left
            // changed.
            context->advance(frames);
        }
        double position = 0.0;
    };
    addDspType("ProbeRunner", create<Runner>, DspKind::Instrument);
    load("<H3Part Type='ProbeRunner'/><H3Part Type='ProbeRunner'/>");
    context.position = 4.0;
    render();
    EXPECT_EQ(static_cast<Runner&>(part(1)).position, 4.0);
    EXPECT_EQ(context.position, 4.0);
}

TEST_F(PatchRendering, MuteSilencesThePatchButNotAMasterEffect) {
    load("<H3Part Type='Probe'><Level>1</Level></H3Part>");
    const auto settle = [&] {
        // Enough blocks for the smoothed gain to arrive, as the comparison with 0 is exact.
        for (int32_t block = 0; block < 1000; ++block) render();
        return left[0];
    };
    patch->setParameter(PatchParameter::Mute, 1.0f);
    EXPECT_EQ(settle(), 0.0f);
    patch->setParameter(PatchParameter::Mute, 0.0f);
    EXPECT_NEAR(settle(), 1.0f, 0.001f);

    patch->setParameter(PatchParameter::AuxEffectPatch, 0.2f);
    // The patch takes its place as master effect while rendering, so the streams are asked only
    // afterwards.
    render();
    EXPECT_TRUE(streams.getMasterAux());
    patch->setParameter(PatchParameter::Mute, 1.0f);
    EXPECT_NEAR(settle(), 1.0f, 0.001f);
    patch->releaseVoices();  // it leaves the instance: the others play on
    EXPECT_FALSE(streams.getMasterAux());
}

TEST_F(PatchRendering, AuxEffectsReceiveNothingOfWhatWasSentBeforeTheyCame) {
    struct Listener final : Probe {
        using Probe::Probe;
        void process(float** inputs, float**, int32_t, int32_t*, int32_t offset) override {
            received = inputs[0][offset];
        }
        // The start value can't come from a silent bus: a result of 0 proves that process ran and
        // received silence.
        float received = -1.0f;
    };
    addDspType("ProbeListener", create<Listener>, DspKind::Effect);
    load("<AuxEffectPatch>Send 1</AuxEffectPatch><H3Part Type='ProbeListener'/>");
    float* outputs[] = {left.data(), right.data()};
    streams.inputStage(nullptr, outputs, blockSize, 0);
    // Written before the first render of the patch, so this stands for what others sent before the
    // effect was there.
    streams.getSendBus(0, 2)[0][0] = 0.5f;
    render();
    EXPECT_EQ(static_cast<Listener&>(part(0)).received, 0.0f);
}

TEST_F(PatchRendering, MetersShowPeaksOnce) {
    load("<H3Part Type='Probe'><Level>1</Level></H3Part>");
    render();
    int32_t size = 0;
    // Reading the meter also clears it, so a second read without a render in between gives 0.
    const auto read = [&] {
        return *static_cast<const float*>(patch->getProperty(PatchProperty::Meter, &size));
    };
    EXPECT_NEAR(read(), 1.0f, 0.001f);
    EXPECT_EQ(read(), 0.0f);
}

TEST_F(PatchRendering, TheGlobalSendLevelLeavesAMasterPatchAlone) {
    load("<AuxEffectPatch>Master</AuxEffectPatch><AuxMasterSend>0.3</AuxMasterSend><H3Part Type='H3Part'/>");
    render();
    float* outputs[] = {left.data(), right.data()};
    streams.inputStage(nullptr, outputs, blockSize, 0);
    float* const mix = streams.getBusBuffers(0, 2)[0];
    std::fill_n(mix, blockSize, 0.5f);
    int32_t flags = 0;
    // Input and output are the same bus, so whatever gain the patch applied would show in the mix
    // of 0.5. With a master patch the 0.3 must have no effect.
    patch->process(streams.getWorkBus(0), streams.getWorkBus(0), blockSize, &flags, 0);
    streams.outputStage();
    EXPECT_NEAR(left[blockSize - 1], 0.5f, 0.01f);
}

TEST_F(PatchRendering, TheGlobalSendLevelRampsWhatASendEffectReceives) {
    load("<AuxEffectPatch>Send 1</AuxEffectPatch><H3Part Type='H3Part'/>");
    render();
    patch->setParameter(PatchParameter::AuxMasterSend, 0.5f);  // a gain of 0.5
    // The fall starts from a gain of 1, which the send level has by default, so the first sample
    // is checked as well.
    float previous = 1.0f;
    for (int block = 0; block < 300; ++block) {
        float* outputs[] = {left.data(), right.data()};
        streams.inputStage(nullptr, outputs, blockSize, 0);
        std::fill_n(streams.getSendBus(0, 2)[0], blockSize, 1.0f);
        int32_t flags = 0;
        patch->process(streams.getWorkBus(0), streams.getWorkBus(0), blockSize, &flags, 0);
        streams.outputStage();
        // exchange returns the sample before and stores this one, so steps are also checked across
        // block borders. At no more than 0.002 each, the way from 1.0 to 0.5 takes at least 250
        // samples.
        for (const float sample : left) ASSERT_NEAR(sample, std::exchange(previous, sample), 0.002f) << block;
    }
    EXPECT_NEAR(previous, 0.5f, 0.001f);
}
