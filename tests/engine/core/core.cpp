#include <gtest/gtest.h>

#include <cmath>
#include <memory>
#include <vector>

#include "engine/blocks/filters/OnePole.h"
#include "engine/core/H3AudioBuffer.h"
#include "engine/core/Log.h"
#include "engine/core/Noise.h"
#include "engine/core/kxDSP.h"
#include "tests/support/RealtimeGuard.h"

using namespace Zel::H3M;

namespace {

const kxParameterInfo table[] = {
    {0, "Mute", 0, 0.0f, "Mute"}, {1, "Level", 0, 0.7f, "Level"}, {2, "Secret", 0, 0.2f}};

class Simple : public kxDSP {
public:
    explicit Simple(H3ProcessContext* context) : kxDSP(nullptr, context) { registerParameters(table, 2, 3); }
};

struct Notes : kxObserver {
    explicit Notes(std::vector<int32_t>& codes) : codes(codes) {}
    int32_t notify(kxDSP*, int32_t code, int32_t, float, void*, int32_t) override {
        codes.push_back(code);
        return 0;
    }
    std::vector<int32_t>& codes;
};

}  // namespace

TEST(Dsp, FindsParametersByKeyFromAHintOn) {
    H3ProcessContext context;
    const Simple dsp(&context);
    EXPECT_EQ(dsp.findParameter("Level", 1), 1);
    EXPECT_EQ(dsp.findParameter("Mute", 2), 0);
    EXPECT_EQ(dsp.findParameter("Secret", 500), 2);
    EXPECT_EQ(dsp.findParameter("mute", -1), -1);
    EXPECT_EQ(dsp.findParameter(nullptr, 0), -1);
}

TEST(Dsp, NotifiesItsObserverOfSetValuesButNotOfAReset) {
    H3ProcessContext context;
    std::vector<int32_t> codes;
    auto* dsp = new Simple(&context);
    dsp->setObserver(std::make_unique<Notes>(codes));
    dsp->setParameter(2, 0.9f);
    dsp->setParameter(3, 0.9f);  // beyond the table
    dsp->resetParametersToDefaults();
    EXPECT_EQ(dsp->getParameter(2), 0.2f);
    dsp->release();
    EXPECT_EQ(codes, (std::vector{ObserverCode::parameterChanged, ObserverCode::released}));
}

TEST(Dsp, ClearsInvalidOutputsOverItsFramesOnly) {
    H3ProcessContext context;
    Simple dsp(&context);
    float left[4] = {1, 1, 1, 1}, right[4] = {1, 1, 1, 1};
    float* outputs[] = {left, right};
    int32_t flags = ProcessFlag::outputsInvalid;
    dsp.process(outputs, outputs, 2, &flags, 1);
    dsp.process(outputs, outputs, 4, &flags, 0);
    EXPECT_EQ(flags, 0);
    EXPECT_EQ(std::vector(left, left + 4), (std::vector<float>{1, 0, 0, 1}));
}

TEST(ProcessFlag, NamesItsChannelCount) {
    EXPECT_EQ(channelCount(ProcessFlag::inputSilent), 2);
    EXPECT_EQ(channelCount(ProcessFlag::fourChannels), 4);
    EXPECT_EQ(channelCount(ProcessFlag::fiveChannels), 5);
    EXPECT_EQ(channelCount(ProcessFlag::sixChannels), 6);
    EXPECT_EQ(channelCount(ProcessFlag::eightChannels), 8);
}

TEST(ProcessContext, KnowsBeatsOnceARateOrTempoWasSet) {
    H3ProcessContext context;
    EXPECT_FALSE(context.setTempo(120.0));
    EXPECT_EQ(context.samplesPerBeat, 0.0);
    context.setSampleRate(44100.0f);
    EXPECT_EQ(context.beatsPerSample, 120.0 / 2646000.0);
    EXPECT_DOUBLE_EQ(context.samplesPerBeat, 22050.0);
    context.setSampleRate(0.0f);
    EXPECT_EQ(context.inverseSampleRate, 0.0f);
    EXPECT_EQ(context.samplesPerBeat, 0.0);
}

TEST(ProcessContext, IgnoresTimesThatAreNotFinite) {
    H3ProcessContext context;
    for (const double value : {std::nan(""), HUGE_VAL, -HUGE_VAL}) {
        EXPECT_FALSE(context.setTempo(value));
        EXPECT_FALSE(context.setBeatsPerBar(value));
        EXPECT_FALSE(context.setPosition(value));
    }
    EXPECT_EQ(context.tempo, 120.0);
    EXPECT_EQ(context.beatsPerBar, 4.0);
    EXPECT_EQ(context.position, 0.0);
}

TEST(ProcessContext, KeepsTemposThatEffectsCanFollow) {
    H3ProcessContext context;
    const std::pair<double, double> cases[] = {{999.0, 999.0},  {2000.0, 2000.0}, {1e7, 5000.0},
                                               {-90.0, 5000.0}, {0.0, 0.0},       {1e-300, 1.0},
                                               {20.0, 20.0}};
    for (const auto& [reported, kept] : cases) {
        context.setTempo(reported);
        EXPECT_EQ(context.tempo, kept) << reported;
    }
    EXPECT_TRUE(context.setTempo(1e7));
    EXPECT_FALSE(context.setTempo(1e8));
}

TEST(Event, ReadsEngineAndMidiFormsAlike) {
    EXPECT_EQ((H3Event{0x21}.kind()), EventKind::NoteOff);
    EXPECT_EQ((H3Event{0x81}.kind()), EventKind::NoteOff);
    EXPECT_EQ((H3Event{0xB0}.kind()), EventKind::Controller);
    EXPECT_EQ((H3Event{0x90}.kind()), EventKind::NoteOn);
    EXPECT_EQ(MidiRecord::at(133, 0x90, 60, 100).bytes[4], 1);
    EXPECT_EQ(MidiRecord::at(133, 0x90, 60, 100).bytes[5], 5);
}

TEST(Noise, FollowsItsSequences) {
    setWhiteNoiseState(1);
    EXPECT_EQ(whiteNoise(), 48271.0f / 4194304.0f - 1.0f);
    SimpleNoise noise;
    EXPECT_FLOAT_EQ(noise.nextBipolar(), 22467.0f / 32767.5f - 1.0f);
    EXPECT_NEAR(onePoleCoefficient(0.5f), 0.9291f, 0.0001f);
}

TEST(AudioBuffer, KeepsItsDataWhenItsTotalStays) {
    H3AudioBuffer buffer;
    buffer.setSize(100, 4, false);
    buffer[5] = 1.0f;
    buffer.setSize(100, 4, false);
    EXPECT_EQ(buffer[5], 1.0f);
    buffer.setSize(100, 4, true);
    EXPECT_EQ(buffer[5], 0.0f);
}

TEST(Log, WritesLevelsOfItsMaskAndErrorsAlways) {
    static std::vector<std::string> lines;
    h3SetDebugSink([](const char* text) { lines.push_back(text); });
    h3DebugPrint(LogLevel::content, "hidden");
    h3SetDebugMask(LogLevel::content);
    h3DebugPrint(LogLevel::content, "content %d", 1);
    h3SetDebugMask(0);
    h3DebugPrint(LogLevel::always, "error");
    h3SetDebugSink(nullptr);
    EXPECT_EQ(lines, (std::vector<std::string>{"content 1", "error"}));
}

#ifndef KYT9_SANITIZED
TEST(RealtimeGuard, CountsWhatMayBlock) {
    RealtimeGuard guard;
    auto value = std::make_unique<std::vector<int>>(100);
    value.reset();
    const int violations = guard.violations();
    EXPECT_EQ(violations, 4);
    EXPECT_STREQ(guard.firstViolation(), "malloc");
}
#endif
