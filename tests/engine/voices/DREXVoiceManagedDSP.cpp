/*
 * Drives a minimal managed voice player against a pool of four slots and watches it through an
 * observer that keeps a running sum of tags. A voice start adds its tag, an end takes it off
 * again, and a voice lost to another player must count as an end too. What a lost voice last put
 * out has to fade through the declick, whose decay is also checked alone.
 */
#include "engine/voices/DREXVoiceManagedDSP.h"

#include <gtest/gtest.h>

#include "engine/voices/PatchVoices.h"

using namespace Zel::H3M;

namespace {

class Player final : public DREXVoiceManagedDSP {
public:
    Player(PatchVoices& patch, H3ProcessContext* context) : DREXVoiceManagedDSP(nullptr, context) {
        setPatch(&patch);
    }

    // Returns the first sample of a block.
    float hear() {
        float left[8] = {}, right[8] = {};
        float* outputs[] = {left, right};
        // Set to silent beforehand, so that a test can see process clear the flag when a fade is
        // still sounding.
        flags = ProcessFlag::outputSilent;
        process(outputs, outputs, 8, &flags, 0);
        return left[0];
    }
    H3Voice* start(float loudness, int32_t tag = 7) {
        auto* voice = startVoice<H3Voice>(tag);
        voice->loudness = voice->level = voice->lastLeft = loudness;
        return voice;
    }
    using DREXVoiceManagedDSP::endVoice, DREXVoiceManagedDSP::count;

    int32_t flags = 0;

private:
    bool play(const H3Event&) override { return false; }
    void render(const AudioSlice& slice) override { applyDeclick(slice); }
};

struct Counter : kxObserver {
    explicit Counter(int32_t& sounding) : sounding(sounding) {}
    int32_t notify(kxDSP*, int32_t code, int32_t, float, void* data, int32_t) override {
        // The answer goes back through data. With no observer set nobody writes it, and
        // mayStartVoice says no.
        if (code == ObserverCode::mayVoiceStart) *static_cast<int32_t*>(data) = 1;
        if (code == ObserverCode::voiceStarted) sounding += *static_cast<int32_t*>(data);
        if (code == ObserverCode::voiceEnded) sounding -= *static_cast<int32_t*>(data);
        if (code == ObserverCode::voicesCleared) sounding = 0;
        return 0;
    }
    int32_t& sounding;
};

struct Managed : testing::Test {
    // Members are destroyed in reverse order, so the player goes before the patch, pool and
    // context that it was given.
    H3ProcessContext context;
    H3VoiceManager pool{4};
    PatchVoices patch{&pool};
    Player dsp{patch, &context};
};

}  // namespace

TEST_F(Managed, StealsByLoudness) {
    dsp.start(0.2f);
    dsp.start(0.9f);
    static_cast<H3DREXVoiceManagedInterface&>(dsp).stealVoice(1, false);
    EXPECT_EQ(dsp.count, 2);
    static_cast<H3DREXVoiceManagedInterface&>(dsp).stealVoice(2, false);
    EXPECT_EQ(dsp.count, 1);
    static_cast<H3DREXVoiceManagedInterface&>(dsp).stealVoice(3, true);
    EXPECT_EQ(dsp.count, 0);
}

TEST_F(Managed, NotifiesTheObserverOfEveryStartAndEnd) {
    EXPECT_FALSE(dsp.mayStartVoice(7)) << "nobody to ask";
    int32_t sounding = 0;
    dsp.setObserver(std::make_unique<Counter>(sounding));
    EXPECT_TRUE(dsp.mayStartVoice(7));
    H3Voice* voice = dsp.start(1.0f);
    dsp.start(0.2f);
    EXPECT_EQ(voice->serial, 0);
    EXPECT_EQ(sounding, 14);
    dsp.endVoice(voice);
    EXPECT_EQ(sounding, 7);
    Player other(patch, &context);
    // One slot is still held by the voice at 0.2, so three of these starts find a free slot and
    // the fourth has to take that one.
    for (int i = 0; i < 4; ++i) other.start(5.0f);
    EXPECT_EQ(sounding, 0) << "taken by another instrument";
    EXPECT_EQ(dsp.hear(), 0.2f) << "and fades";
    EXPECT_FALSE(dsp.flags & ProcessFlag::outputSilent);
    dsp.start(6.0f);
    dsp.releaseVoices();
    EXPECT_EQ(sounding, 0);
    EXPECT_EQ(pool.getVoicesInUse(), 3);
}

TEST(Declick, DecaysByItsFactorAcrossBlocksAndThenRests) {
    Declick declick{.left = 1.0f, .right = -0.5f};
    float left[32] = {}, right[32] = {};
    // The value halves after each sample and carries over between calls: 1, 0.5, then 0.25, 0.125.
    // So left[3] is the second sample of the second call.
    EXPECT_TRUE(declick.apply(left, right, 2, 0.5f));
    EXPECT_TRUE(declick.apply(left + 2, right + 2, 30, 0.5f));
    EXPECT_EQ(left[0], 1.0f);
    EXPECT_EQ(left[3], 0.125f);
    EXPECT_EQ(right[3], -0.0625f);
    // After 32 halvings about 2e-10 would be left, which counts as rest.
    EXPECT_FALSE(declick.apply(left, right, 32, 0.5f));
}
