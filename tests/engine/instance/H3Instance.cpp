#include "engine/instance/H3Instance.h"

#include <gtest/gtest.h>

#include <atomic>
#include <functional>
#include <string>
#include <thread>
#include <vector>

#include "engine/registry/DspRegistry.h"
#include "tests/support/RealtimeGuard.h"
#include "tests/support/Signals.h"
#include "tests/support/TemporaryFolder.h"
#include "tools/host/EngineHost.h"

using namespace Zel::H3M;

namespace {

constexpr std::string_view testSynth = R"(<H3Patch><H3Part Type="TestSynth"/></H3Patch>)";
constexpr std::string_view probe = R"(<H3Patch><H3Part Type="InstanceProbe"/></H3Patch>)";

constexpr std::string_view synthAndProbe =
    R"(<H3Patch><H3Part Type="TestSynth"/><H3Part Type="InstanceProbe"/></H3Patch>)";

// Records the notifications of the latest object of its type, and how many there are.
struct InstanceProbe : kxDSP {
    InstanceProbe(kxDSP_Parent* owner, H3ProcessContext* context) : kxDSP(owner, context) { ++alive; }
    ~InstanceProbe() override { --alive; }
    bool prepare(H3ProcessContext* newContext) override {
        if (whilePrepared) whilePrepared();
        return kxDSP::prepare(newContext);
    }
    void notify(uint32_t flags, double) override { transport = flags; }
    void process(float**, float**, int32_t frames, int32_t*, int32_t) override { context->advance(frames); }
    const void* getProperty(uint32_t code, int32_t* size) override {
        return code == Property::partListB ? &(node = {}) : kxDSP::getProperty(code, size);
    }
    PropertyListNode node;
    static inline int alive = 0;
    static inline uint32_t transport = 0;
    static inline std::function<void()> whilePrepared;
};

struct Instance : testing::Test {
    static void SetUpTestSuite() {
        dspTypeList();
        addDspType("InstanceProbe", create<InstanceProbe>, DspKind::Instrument);
    }
    Stereo play(int32_t frames) {
        Stereo sound(frames);
        host.render(sound.left.data(), sound.right.data(), frames);
        return sound;
    }
    void idle(int times) {
        for (int i = 0; i < times; ++i) host.instance.idle();
    }
    EngineHost host{44100.0f};
};

}  // namespace

TEST_F(Instance, PlaysANote) {
    PatchRef patch = host.instance.loadPatchFromMemory(testSynth);
    host.send(0x90, 69, 100);
    EXPECT_EQ(peakOf(play(1000).left), 0.0f) << "not added yet";
    host.instance.addPatch(std::move(patch));
    host.send(0x90, 69, 100);
    const Stereo sound = play(44100);
    EXPECT_NEAR(peakOf(sound.left), 0.385f, 0.002f);
    EXPECT_GT(amplitudeAt(sound.left, 440.0), 0.35);
    EXPECT_EQ(sound.left, sound.right);
    host.send(0x80, 69, 0);
    play(5000);
    EXPECT_EQ(peakOf(play(1000).left), 0.0f);
}

TEST_F(Instance, RejectsWhatIsNotAPatch) {
    TemporaryFolder folder;
    EXPECT_EQ(host.instance.loadPatchFromMemory("<H3Part/>"), nullptr);
    EXPECT_EQ(host.instance.loadPatchFromFile(folder.path("missing")), nullptr);
    EXPECT_NE(host.instance.loadPatchFromFile(folder.write("patch", testSynth)), nullptr);
    EXPECT_EQ(host.addPatch(""), nullptr);
}

TEST_F(Instance, NotifiesANewPatchOfTheTransport) {
    host.addPatch(probe);
    play(64);
    EXPECT_EQ(InstanceProbe::transport, 0x68u);
    host.setPlaying(true);
    play(64);
    EXPECT_EQ(InstanceProbe::transport, Transport::started);
    host.addPatch(probe);
    play(64);
    EXPECT_EQ(InstanceProbe::transport, 0x6Cu);
    EXPECT_DOUBLE_EQ(host.context.position, 3 * 64 * host.context.beatsPerSample)
        << "however many parts move it";
}

TEST_F(Instance, FadesOutAPatchAndFreesIt) {
    H3Patch* patch = host.addPatch(synthAndProbe);
    host.send(0x90, 40, 100);
    play(1000);
    const H3VoiceManager* voices = patch->getVoicePool();
    EXPECT_TRUE(host.instance.removePatch(patch, false));
    EXPECT_FALSE(host.instance.removePatch(patch, false));
    const Stereo sound = play(44100);
    EXPECT_LT(steepestStepOf(sound.left), 0.02f) << "no click";
    EXPECT_EQ(sound.left.back(), 0.0f);
    EXPECT_EQ(voices->getVoicesInUse(), 0);
    EXPECT_EQ(InstanceProbe::alive, 0);
}

TEST_F(Instance, AppliesChangesWithoutAudio) {
    play(64);
    host.instance.removePatch(host.addPatch(probe), false);
    host.addPatch(probe);
    EXPECT_EQ(InstanceProbe::alive, 2);
    idle(120);
    EXPECT_EQ(InstanceProbe::alive, 1);
    EXPECT_EQ(InstanceProbe::transport, 0x68u);
}

TEST_F(Instance, APatchInheritsTheMixerSettingsOfTheOneItReplaces) {
    H3Instance& instance = host.instance;
    H3Patch* first = instance.setPatch(2, instance.loadPatchFromMemory(probe), true, true);
    first->postParameter(PatchParameter::Pan, 0.2f);  // has yet to reach the audio side
    H3Patch* second = instance.setPatch(2, instance.loadPatchFromMemory(probe), true, true);
    EXPECT_FLOAT_EQ(second->getParameter(PatchParameter::Pan), 0.2f);
    play(10000);
    EXPECT_EQ(InstanceProbe::alive, 1);
    EXPECT_EQ(instance.setPatch(2, nullptr, false, true), nullptr);
    play(10000);
    EXPECT_EQ(InstanceProbe::alive, 0);
}

TEST_F(Instance, SilencesOthersForASoloedPatch) {
    H3Patch* soloed = host.addPatch(probe);
    host.addPatch(testSynth);
    soloed->postParameter(PatchParameter::Solo, 1.0f);
    host.send(0x90, 69, 100);
    play(44100);
    EXPECT_EQ(peakOf(play(1000).left), 0.0f);
    host.instance.removePatch(soloed, true);
    play(44100);
    EXPECT_GT(peakOf(play(1000).left), 0.38f);
}

TEST_F(Instance, PlaysOnWhileMasterEffectsComeAndGo) {
    constexpr std::string_view masterEffects =
        R"(<H3Patch><H3Part Type="H3Part"/><AuxEffectPatch>Master</AuxEffectPatch></H3Patch>)";
    H3Patch* master = host.addPatch(masterEffects);
    host.addPatch(testSynth);
    host.send(0x90, 69, 100);
    play(10000);
    // Blocks without idle: the message thread may be busy for long.
    const auto expectSound = [&](const char* when) {
        Stereo sound(EngineHost::blockSize);
        float* outputs[] = {sound.left.data(), sound.right.data()};
        for (int i = 0; i < 40; ++i) {
            host.processBlock(outputs, EngineHost::blockSize);
            ASSERT_GT(peakOf(sound.left), 0.3f) << when << ", block " << i;
        }
    };
    expectSound("through the master effects");
    const PatchRef spare = host.instance.loadPatchFromMemory(masterEffects);
    expectSound("with others that don't play yet");
    host.instance.removePatch(master, false);
    expectSound("while they fade and after it");
    const PatchRef unused = host.instance.loadPatchFromMemory(masterEffects);
    expectSound("with no others playing");
}

TEST_F(Instance, PlaysEffectsAfterWhatTheyWorkOnWhateverCameFirst) {
    for (const char* role : {"Master", "Send 1"}) {
        const std::string effects = "<H3Patch><H3Part Type=\"H3Part\"/><AuxEffectPatch>" + std::string(role) +
                                    "</AuxEffectPatch></H3Patch>";
        H3Instance& instance = host.instance;
        const bool isSend = role[0] == 'S';
        H3Patch* synth = instance.setPatch(1, instance.loadPatchFromMemory(testSynth), false, true);
        if (isSend) {
            synth->postParameter(PatchParameter::Send1Level, 1.0f);
            synth->postParameter(PatchParameter::OutputBus, 0.0f);  // none
        }
        play(64);
        host.send(0x90, 69, 100);
        play(1000);
        for (const bool now : {true, false}) {
            instance.setPatch(0, instance.loadPatchFromMemory(effects), false, now);
            play(20000);
            EXPECT_GT(peakOf(play(1000).left), 0.3f) << role << ", the former ones gone at once: " << now;
        }
        instance.setPatch(0, nullptr, false, true);
        play(1000);
    }
}

TEST_F(Instance, PlaysAPatchThatWasAddedWhileASoloEnded) {
    H3Patch* soloed = host.addPatch(probe);
    soloed->postParameter(PatchParameter::Solo, 1.0f);
    play(1000);
    InstanceProbe::whilePrepared = [&] {  // preparing may take many blocks
        soloed->postParameter(PatchParameter::Solo, 0.0f);
        play(1000);
    };
    H3Patch* added = host.addPatch(probe);
    InstanceProbe::whilePrepared = nullptr;
    play(1000);
    EXPECT_EQ(added->getParameter(PatchParameter::SoloActive), 0.0f);
}

TEST_F(Instance, KeepsItsSettings) {
    H3Instance& instance = host.instance;
    EXPECT_EQ(instance.getGlobalSetting(GlobalSetting::MaxPolyphony), 1.0f);
    instance.setGlobalSetting(GlobalSetting::MaxPolyphony, 0.01f);
    EXPECT_EQ(instance.getGlobalSetting(GlobalSetting::MaxPolyphony), 0.0f) << "in whole voices";
    EXPECT_FLOAT_EQ(instance.getGlobalSetting(GlobalSetting::Knob1DefaultCC), 91.0f / 119.0f);
    instance.setGlobalSetting(GlobalSetting::MasterVolume, 0.25f);
    instance.setProperty(GlobalSetting::ViewGroupName1 + 2, "Pads", 5);

    int32_t size = 0;
    const std::string text =
        static_cast<const char*>(instance.getProperty(Property::instanceSettings, &size));
    EXPECT_EQ(size, int32_t(text.size()));
    EXPECT_NE(text.find("<MaxCPUUsage>0.0000</MaxCPUUsage>"), text.npos);

    EngineHost other;
    other.instance.setProperty(Property::instanceSettings, text.data(), size);
    EXPECT_EQ(other.instance.getGlobalSetting(GlobalSetting::MasterVolume), 0.25f);
    EXPECT_STREQ(
        static_cast<const char*>(other.instance.getProperty(GlobalSetting::ViewGroupName1 + 2, &size)),
        "Pads");
    EXPECT_EQ(size, 5);
}

TEST_F(Instance, SurvivesDamagedSettings) {
    H3Patch* patch = host.addPatch(testSynth);
    for (const std::string_view text :
         {"", "<H3Instance", "<Other><MasterVolume>0.1</MasterVolume></Other>",
          "<H3Instance><MaxPolyphony>-1</MaxPolyphony><MasterVolume>1e30</MasterVolume></H3Instance>",
          "<H3Instance><MasterVolume>nan</MasterVolume><OctaveDisplay>inf</OctaveDisplay><Odd/></"
          "H3Instance>"}) {
        host.instance.setProperty(Property::instanceSettings, text.data(), int32_t(text.size()));
        host.send(0x90, 69, 100);
        EXPECT_TRUE(allFinite(play(1000).left)) << text;
        for (int32_t index = 0; index <= GlobalSetting::count; ++index) {
            EXPECT_GE(host.instance.getGlobalSetting(index), 0.0f) << text;
            EXPECT_LE(host.instance.getGlobalSetting(index), 1.0f) << text;
        }
    }
    EXPECT_EQ(patch->getVoicePool()->getMaxVoices(), 32);
}

// Blocks end exactly where the engine's buffers do, and hosts bring fewer channels than the engine would use.
TEST_F(Instance, StaysWithinItsBuffersAndItsHosts) {
    for (const int32_t channels : {1, 2, 6}) {
        EngineHost narrow(44100.0f, channels);
        narrow.addPatch(testSynth);
        narrow.send(0x90, 69, 100, EngineHost::blockSize - 1);
        std::vector<std::vector<float>> samples(channels, std::vector<float>(EngineHost::blockSize));
        std::vector<float*> outputs;
        for (auto& channel : samples) outputs.push_back(channel.data());
        for (int i = 0; i < 20; ++i) narrow.processBlock(outputs.data(), EngineHost::blockSize);
        EXPECT_GT(peakOf(samples[0]), 0.38f) << channels;
    }
}

TEST_F(Instance, NeitherAllocatesNorLocksWhilePlaying) {
    H3Patch* patch = host.addPatch(testSynth);
    H3Patch* leaving = host.addPatch(testSynth);
    host.instance.removePatch(leaving, true);
    Stereo sound(EngineHost::blockSize);
    float* outputs[] = {sound.left.data(), sound.right.data()};
    RealtimeGuard guard;
    for (int i = 0; i < 100; ++i) {
        host.send(0x90, uint8_t(20 + i), 100);
        host.send(0xE0, 0, uint8_t(i));
        patch->setParameter(PatchParameter::Pan, float(i) * 0.01f);
        host.processBlock(outputs, EngineHost::blockSize);
    }
    EXPECT_EQ(guard.violations(), 0) << guard.firstViolation();
}

// Plays notes in small blocks on a thread of its own until it is destroyed.
class AudioThread {
public:
    explicit AudioThread(EngineHost& host) : thread([this, &host] { run(host); }) {}
    ~AudioThread() {
        done = true;
        thread.join();
    }

private:
    void run(EngineHost& host) {
        float left[64], right[64];
        float* outputs[] = {left, right};
        for (int block = 0; !done; ++block) {
            host.send(block % 3 ? 0x90 : 0x80, uint8_t(40 + block % 40), 100, block % 64);
            host.processBlock(outputs, 64);
        }
    }
    std::atomic<bool> done = false;
    std::thread thread;
};

TEST(InstanceThreads, PatchesComeAndGoWhileTheyPlay) {
    dspTypeList();
    addDspType("InstanceProbe", create<InstanceProbe>, DspKind::Instrument);
    EngineHost host;
    H3Instance& instance = host.instance;
    H3Patch* first = host.addPatch(testSynth);
    const H3VoiceManager* voices = first->getVoicePool();
    {
        AudioThread audio(host);
        for (int i = 0; i < 300; ++i) {
            instance.setPatch(i % 3, i % 7 ? instance.loadPatchFromMemory(synthAndProbe) : nullptr, i % 2,
                              i % 5 > 0);
            instance.setGlobalSetting(i % GlobalSetting::count, float(i % 11) * 0.1f);
            instance.idle();
            if (i % 10 == 0) std::this_thread::yield();
        }
        for (int slot = 0; slot < 3; ++slot) instance.setPatch(slot, nullptr, false, true);
    }
    instance.removePatch(first, true);
    for (int i = 0; i < 120; ++i) instance.idle();
    EXPECT_EQ(InstanceProbe::alive, 0);
    EXPECT_EQ(voices->getVoicesInUse(), 0);
}

TEST(InstanceThreads, AudioMayStopAndComeBackWhileIdleRuns) {
    EngineHost host;
    std::atomic<bool> done = false;
    std::thread message([&] {
        for (int i = 0; !done; ++i) {
            host.instance.setPatch(0, host.instance.loadPatchFromMemory(testSynth), false, i % 2);
            for (int calls = 0; calls < 60; ++calls) host.instance.idle();
        }
    });
    for (int i = 0; i < 50; ++i) {
        {
            AudioThread audio(host);
        }
        std::this_thread::sleep_for(std::chrono::milliseconds(2));
    }
    done = true;
    message.join();
}

TEST(InstanceThreads, InstancesShowTheirOwnTexts) {
    const auto readTexts = [](float value) {
        EngineHost host;
        H3Patch* patch = host.addPatch(testSynth);
        patch->postParameter(PatchParameter::Mod1Dest, value);
        float left[64], right[64];
        host.render(left, right, 64);
        const std::string unit = value > 0.0f ? "semi" : "%";
        for (int i = 0; i < 2000; ++i) {
            patch->getParameterInfo(PatchParameter::Edit1)->type->formatText(0.3f);
            patch->getParameterInfo(PatchParameter::Mod1Rate)->type->formatText(0.3f);
            ASSERT_EQ(patch->getParameterInfo(PatchParameter::Mod1Depth)->type->formatUnit(0.3f).string(),
                      unit);
        }
    };
    std::thread other(readTexts, 0.2f);
    readTexts(0.0f);
    other.join();
}

TEST_F(Instance, ChainsTheListsOfItsSlots) {
    for (const int32_t slot : {0, 2, 3})
        host.instance.setPatch(slot, host.instance.loadPatchFromMemory(slot == 2 ? testSynth : probe), false,
                               true);
    for (int request = 0; request < 2; ++request) {
        int32_t size = 0, length = 0;
        auto* node =
            static_cast<const PropertyListNode*>(host.instance.getProperty(Property::partListB, &size));
        for (; node && length < 9; node = node->next) ++length;
        EXPECT_EQ(length, 2);
        EXPECT_EQ(size, 8);
        EXPECT_EQ(host.instance.getProperty(Property::partListA, &size), nullptr);
    }
}
