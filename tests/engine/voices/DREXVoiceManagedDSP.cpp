#include "engine/voices/DREXVoiceManagedDSP.h"

#include <gtest/gtest.h>

#include <string>

#include "engine/voices/PatchVoices.h"

using namespace Zel::H3M;

namespace {

// Records what happens to it.
class Diary final : public DREXVoiceManagedDSP {
public:
    Diary(PatchVoices& patch, H3ProcessContext* context) : DREXVoiceManagedDSP(nullptr, context) {
        setPatch(&patch);
    }
    ~Diary() override { log.clear(); }

    bool handleEvent(const H3Event& event) override {
        if (event.kind() == EventKind::None) return false;
        log += (isHandlingQueued() ? "event " : "direct ") + std::to_string(event.key) + ", ";
        return true;
    }
    void play(int32_t frames) {
        float left[64] = {}, right[64] = {};
        float* outputs[] = {left, right};
        flags = ProcessFlag::outputSilent;
        process(outputs, outputs, frames, &flags, 0);
        first = left[0];
    }
    H3Voice* start(float loudness, int32_t tag = 7) {
        auto* voice = startVoice<H3Voice>(tag);
        voice->loudness = voice->level = voice->lastLeft = loudness;
        return voice;
    }
    std::string take() { return std::exchange(log, {}); }
    using DREXVoiceManagedDSP::hasQueuedNoteOff, DREXVoiceManagedDSP::postVoiceMessage,
        DREXVoiceManagedDSP::endVoice;
    using DREXVoiceManagedDSP::queueEvent, DREXVoiceManagedDSP::queueEventSorted, DREXVoiceManagedDSP::count;

    int32_t flags = 0;
    float first = 0.0f;

private:
    void renderVoices(float**, float** outputs, int32_t frames, int32_t* flags, int32_t offset) override {
        processVoiceMessages(frames);
        log += "render " + std::to_string(frames) + ", ";
        applyDeclick(outputs, frames, flags, offset);
    }
    void handleVoiceMessage(const H3VoiceMessage& message) override {
        log += "message " + std::to_string(message.code) + ", ";
    }
    std::string log;
};

struct Counter : kxObserver {
    explicit Counter(int32_t& sounding) : sounding(sounding) {}
    int32_t notify(kxDSP*, int32_t code, int32_t, float, void* data, int32_t) override {
        if (code == ObserverCode::mayVoiceStart) *static_cast<int32_t*>(data) = 1;
        if (code == ObserverCode::voiceStarted) sounding += *static_cast<int32_t*>(data);
        if (code == ObserverCode::voiceEnded) sounding -= *static_cast<int32_t*>(data);
        if (code == ObserverCode::voicesCleared) sounding = 0;
        return 0;
    }
    int32_t& sounding;
};

struct Managed : testing::Test {
    H3ProcessContext context;
    H3VoiceManager pool{4};
    PatchVoices patch{&pool};
    Diary dsp{patch, &context};
};

H3Event event(uint8_t key, uint8_t status = 0x40) {
    return {.status = status, .key = key};
}

}  // namespace

TEST_F(Managed, ActsOnEventsAtTheirSample) {
    context.setSampleRate(48000.0f);
    dsp.queueEventSorted(100, event(2));
    dsp.queueEventSorted(10, event(1));
    dsp.queueEventSorted(100, event(3));
    dsp.play(64);
    EXPECT_EQ(dsp.take(), "render 10, event 1, render 54, ");
    EXPECT_DOUBLE_EQ(context.position, 64 * context.beatsPerSample);
    dsp.play(0);
    dsp.play(64);
    EXPECT_EQ(dsp.take(), "render 36, event 2, event 3, render 28, ");
}

TEST_F(Managed, NeverLosesANoteOff) {
    for (int i = 0; i < 100; ++i) dsp.queueEvent(20, event(1));
    dsp.queueEvent(20, event(2));
    EXPECT_EQ(dsp.take(), "");
    dsp.queueEvent(20, event(3, 0x20));
    EXPECT_EQ(dsp.take(), "event 3, ");
    dsp.play(21);
    dsp.take();

    // The note has not even started: then it never does.
    dsp.queueEvent(10, event(60, 0x10));
    for (int i = 0; i < 99; ++i) dsp.queueEvent(20, event(1));
    dsp.queueEvent(20, event(60, 0x20));
    dsp.play(20);
    EXPECT_EQ(dsp.take(), "event 60, render 10, render 10, ");
    dsp.play(20);
    dsp.queueEvent(5, event(60, 0x20));
    EXPECT_TRUE(dsp.hasQueuedNoteOff(60, 5));
    EXPECT_FALSE(dsp.hasQueuedNoteOff(60, 4));
}

TEST_F(Managed, HandlesMessagesOfItsOwnVoicesOnly) {
    H3Voice* mine = dsp.start(1.0f);
    H3Voice* lost = dsp.start(0.1f);
    dsp.postVoiceMessage({.voice = mine, .code = 16}, false);
    dsp.postVoiceMessage({.voice = lost, .code = 17}, false);
    dsp.postVoiceMessage({.voice = mine, .code = 18}, true);
    EXPECT_EQ(mine->messageNumber, 1);
    Diary other(patch, &context);
    for (int i = 0; i < 3; ++i) other.start(5.0f);  // takes one
    dsp.play(8);
    EXPECT_EQ(dsp.take(), "message 16, message 18, render 8, ");
    for (int i = 0; i < 70; ++i) dsp.postVoiceMessage({.voice = mine, .code = i}, false);
    dsp.play(8);
    EXPECT_TRUE(dsp.take().ends_with("message 63, render 8, "));
}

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
    Diary other(patch, &context);
    for (int i = 0; i < 4; ++i) other.start(5.0f);
    EXPECT_EQ(sounding, 0) << "taken by another instrument";
    dsp.play(8);
    EXPECT_EQ(dsp.first, 0.2f) << "and fades";
    EXPECT_FALSE(dsp.flags & ProcessFlag::outputSilent);
    dsp.start(6.0f);
    dsp.releaseVoices();
    EXPECT_EQ(sounding, 0);
    EXPECT_EQ(pool.getVoicesInUse(), 3);
}

TEST(Declick, DecaysByItsFactorAcrossBlocksAndThenRests) {
    Declick declick{.left = 1.0f, .right = -0.5f};
    float left[32] = {}, right[32] = {};
    EXPECT_TRUE(declick.apply(left, right, 2, 0.5f));
    EXPECT_TRUE(declick.apply(left + 2, right + 2, 30, 0.5f));
    EXPECT_EQ(left[0], 1.0f);
    EXPECT_EQ(left[3], 0.125f);
    EXPECT_EQ(right[3], -0.0625f);
    EXPECT_FALSE(declick.apply(left, right, 32, 0.5f));
}
