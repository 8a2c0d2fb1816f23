#include <gtest/gtest.h>

#include <atomic>
#include <thread>

#include "engine/instruments/classic/modern/ModernAnalogV2.h"
#include "tests/engine/instruments/classic/ClassicBench.h"
#include "tests/support/Folders.h"
#include "tests/support/TemporaryFolder.h"

using namespace Zel::H3M;

namespace {

// Plays notes on an audio thread, while this one works and calls idle.
template <class Work>
void playDuring(ClassicBench& bench, Work work) {
    std::atomic<bool> done = false;
    std::thread audio([&] {
        Stereo block(64);
        float* outputs[] = {block.left.data(), block.right.data()};
        for (uint32_t i = 0; !done; ++i) {
            bench.host.send(0x80, uint8_t(48 + (i + 8) % 12), 0);
            bench.host.send(0x90, uint8_t(48 + i % 12), 100);
            bench.host.processBlock(outputs, 64);
        }
    });
    for (int round = 0; round < 200; ++round) {
        work(round);
        bench.idle();
        std::this_thread::sleep_for(std::chrono::microseconds(200));
    }
    done = true;
    audio.join();
}

TEST(ClassicInstrumentThreads, MapsAreReplacedWhileNotesPlay) {
    const TemporaryFolder folder;
    for (int i = 0; i < 20; ++i) folder.write(std::to_string(i) + ".wav", sineFile(200.0, 2000));
    for (const char* type : {"Sampler", "PhysicalModel"}) {
        ClassicBench bench(type);
        playDuring(bench, [&](int round) {
            EXPECT_TRUE(bench.load(folder.path(std::to_string(round % 20) + ".wav")));
        });
    }
}

TEST(ClassicInstrumentThreads, ShapesAreLoadedAndSoundsSavedWhileNotesPlay) {
    ClassicBench bench("ModernAnalogV2");
    bench.setText(ModernAnalogV2::ContentRoot, builtContent());
    playDuring(bench, [&](int round) {
        bench.setText(ModernAnalogV2::Bank1, round % 3 ? "Bank A" : "Bank B");
        for (const char* key : {"Mod1Preset", "Shape1", "LFO1Sync", "BendRangeUp"})
            bench.patch->postPartParameter(0, bench.indexOf(key), float(round % 9) / 16.0f);
        if (round % 20 == 0) bench.patch->setPartState(0, bench.patch->getPartState(0, false), false, false);
    });
}

}  // namespace
