// Plays two instances of the plug-in, with 64 voices, in a ten-minute random soak test, faster than real
// time: notes, controllers, automation, programs, effects, locates, tempo, sample rates and block sizes
// change all the time. After each minute all keys are released, and the instances have to come to rest. See
// ./soak. Meanwhile both editors are open and operated at random.
#include <algorithm>
#include <array>
#include <atomic>
#include <chrono>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <mutex>
#include <random>
#include <thread>
#include <utility>
#include <vector>

#include "plugin/processor/PluginWrapperBase.h"
#include "tests/soak/RandomUser.h"
#include "tests/support/RealtimeGuard.h"
#include "tests/support/TemporaryFolder.h"
#include "tests/support/ui/VirtualDisplay.h"
#include "tools/host/HeapUse.h"

namespace {

constexpr float loudest = 4.0f;  // +12 dB
// The largest of the block sizes in meddle(), and the length of the buffer that playBlock() hands
// out, so no block may be longer.
constexpr int longestBlock = 2048;

// Takes its numbers straight from the engine, whose sequence the standard fixes, so a seed gives
// the same choices with every standard library.
class Random {
public:
    explicit Random(uint32_t seed) : engine(seed) {}
    int below(int count) { return int(engine() % uint32_t(count)); }
    float value() { return float(below(1001)) / 1000.0f; }
    // value() has 1001 steps, from 0.0 to 1.0 inclusive: in(0.002f) is true for 0.000 and 0.001,
    // about twice in a thousand.
    bool in(float share) { return value() < share; }

private:
    std::mt19937 engine;
};

// What a DAW's audio thread does with an instance.
class AudioThread final : private juce::AudioPlayHead {
public:
    AudioThread(Zel::PluginWrapperBase& plugin, uint32_t seed)
        : plugin(plugin),
          random(seed),
          level(find("Level")),
          polyphony(find("Polyphony")),
          playMode(find("PlayMode")),
          effects{&find("FxAType"), &find("FxBType"), &find("FxCType"), &find("FxM1Type"),
                  &find("FxM2Type")} {
        midi.ensureSize(4096);
        plugin.setPlayHead(this);
        prepare(48000.0, 512);
    }
    ~AudioThread() override { plugin.setPlayHead(nullptr); }

    // Between two blocks. Message thread.
    void prepare(double newRate, int newBlockSize) {
        // playRandomly() holds the same mutex for each of its blocks, so the plug-in is never
        // prepared anew while it processes one there.
        const std::lock_guard lock(betweenBlocks);
        sampleRate = newRate;
        blockSize = newBlockSize;
        plugin.releaseResources();
        plugin.prepareToPlay(sampleRate, blockSize);
    }

    void playRandomly(double seconds) {
        for (const double end = now + seconds; now < end;) {
            const std::lock_guard lock(betweenBlocks);
            const int frames = random.in(0.8f) ? blockSize : 1 + random.below(blockSize);
            moveTransport();
            playKeys(frames);
            playBlock(frames, random.in(0.1f) ? 200 : random.below(4));
        }
    }
    // Takes no lock, so it has to run after the audio thread is joined, as in rest(). It plays
    // whole blocks and may go on a little past the time asked for.
    void playSilence(double seconds) {
        for (const double end = now + seconds; now < end;) playBlock(blockSize, 0);
    }
    juce::String describePeak() const {
        juce::StringArray names;
        for (size_t i = 0; i < effects.size(); ++i)
            names.add(effects[i]->getText(effectsAtPeak[i], 0).trim());
        names.removeString("Off");
        return names.joinIntoString(", ");
    }
    // Controller 64 is the sustain pedal. playKeys() may have left it down, which would keep
    // voices sounding after their keys are released. The block played at the end delivers these
    // events to the plug-in.
    void releaseAll() {
        for (const int key : std::exchange(heldKeys, {}))
            midi.addEvent(juce::MidiMessage::noteOff(1, key), 0);
        midi.addEvent(juce::MidiMessage::controllerEvent(1, 64, 0), 0);
        playBlock(blockSize, 0);
    }

    // What has been found so far.
    float peak = 0.0f;
    std::array<float, 5> effectsAtPeak = {};  // their types
    bool isFinite = true;
    int violations = 0;
    const char* firstViolation = "";

private:
    juce::AudioProcessorParameter& find(const juce::String& key) const {
        int index = 0;
        while (plugin.getHostedParameter(index)->getParameterID() != key) ++index;
        return *plugin.getParameters()[index];
    }

    void moveTransport() {
        if (random.in(0.002f)) isPlaying = !isPlaying;
        if (random.in(0.002f)) beats = random.below(400) - 8.0;
        if (random.in(0.005f)) tempo = 20.0 + random.below(480);
    }

    void playKeys(int frames) {
        // Counts down to 0 inclusive, so there is at least one event: 512 frames give 1 + 5 = 6
        // choices, hence 1 to 6 events.
        for (int event = random.below(1 + frames / 100); event >= 0; --event) {
            const int offset = random.below(frames);
            if (heldKeys.size() < 40 && random.in(0.6f)) {
                heldKeys.push_back(24 + random.below(80));
                // Starts at 1, as a note-on with velocity 0 means a note-off in MIDI.
                const auto velocity = uint8_t(1 + random.below(127));
                midi.addEvent(juce::MidiMessage::noteOn(1, heldKeys.back(), velocity), offset);
            } else if (!heldKeys.empty()) {
                const auto key = heldKeys.begin() + random.below(int(heldKeys.size()));
                midi.addEvent(juce::MidiMessage::noteOff(1, *key), frames - 1);  // after it was pressed
                heldKeys.erase(key);
            }
        }
        const int value = random.below(128), offset = random.below(frames);
        if (random.in(0.05f)) midi.addEvent(juce::MidiMessage::pitchWheel(1, value * 128), offset);
        if (random.in(0.05f)) midi.addEvent(juce::MidiMessage::channelPressureChange(1, value), offset);
        // Controllers stay below 120 because the numbers from there on are channel mode messages,
        // such as all notes off.
        if (random.in(0.05f))
            midi.addEvent(juce::MidiMessage::controllerEvent(1, random.below(120), value), offset);
    }

    void playBlock(int frames, int changes) {
        juce::AudioBuffer<float> block(audio.getArrayOfWritePointers(), 2, frames);
        {
            const RealtimeGuard guard;
            for (; changes > 0; --changes)
                plugin.getParameters()
                    .getUnchecked(random.below(plugin.getParameters().size()))
                    ->setValue(random.value());
            // Many voices. Most minutes peak at -8 dB, those with equalisers turned up at 0 dB and more.
            polyphony.setValue(1.0f);
            level.setValue(fixedLevel);
            if (random.in(0.01f)) playMode.setValue(0.0f);
            plugin.processBlock(block, midi);
            // Asked before the sum grows, so the name stays that of the first block with a
            // violation.
            if (violations == 0) firstViolation = guard.firstViolation();
            violations += guard.violations();
        }
        midi.clear();
        now += frames / sampleRate;
        // 512 frames at 48000 Hz and a tempo of 120 move the song on by 0.0107 s * 2 = 0.0213
        // beats.
        if (isPlaying) beats += frames / sampleRate * tempo / 60.0;
        for (int channel = 0; channel < 2; ++channel)
            for (int i = 0; i < frames; ++i) isFinite &= std::isfinite(block.getSample(channel, i));
        // This loudest is the block's own and hides the limit of the same name.
        if (const float loudest = block.getMagnitude(0, frames); loudest > peak) {
            peak = loudest;
            for (size_t i = 0; i < effects.size(); ++i) effectsAtPeak[i] = effects[i]->getValue();
        }
    }

    // JUCE lets a plug-in ask for this from within processBlock(), so it can run under the
    // RealtimeGuard too. The values change only between blocks.
    juce::Optional<PositionInfo> getPosition() const override {
        PositionInfo info;
        info.setBpm(tempo);
        info.setPpqPosition(beats);
        info.setIsPlaying(isPlaying);
        info.setTimeSignature(TimeSignature{4, 4});
        return info;
    }

    Zel::PluginWrapperBase& plugin;
    Random random;
    juce::AudioProcessorParameter &level, &polyphony, &playMode;
    const std::array<juce::AudioProcessorParameter*, 5> effects;
    const float fixedLevel = level.getValueForText("-24");

    std::mutex betweenBlocks;
    double sampleRate = 48000.0;
    int blockSize = 512;
    juce::AudioBuffer<float> audio{2, longestBlock};
    juce::MidiBuffer midi;
    std::vector<int> heldKeys;

    double now = 0.0;  // seconds played
    bool isPlaying = true;
    double tempo = 120.0;
    double beats = 0.0;
};

void runMessages(int milliseconds) {
    juce::MessageManager::getInstance()->runDispatchLoopUntil(milliseconds);
}

// An instance with the two threads of its host. Everything here is the message thread's.
class Track {
public:
    // The seed is inverted for this thread's own choices, so that they don't repeat the audio
    // thread's, which run at the same time.
    explicit Track(uint32_t seed) : audio(plugin, seed), random(~seed), user(plugin, seed) {
        plugin.getStateInformation(first);
    }

    void startMinute() {
        // Cleared before the thread exists; afterwards only the thread sets it. rest() has to
        // follow before the next start, as a std::thread that is still joinable must not be
        // assigned to.
        isOver = false;
        thread = std::thread([this] {
            audio.playRandomly(60.0);
            isOver = true;
        });
    }

    // Does what users and hosts do while the audio runs. False when the minute is over.
    bool meddle() {
        mostVoices = std::max(mostVoices, countVoices());
        user.act();
        // A state is empty until case 1 has filled it, so case 2 also loads nothing at times.
        juce::MemoryBlock& state = states[random.below(4)];
        constexpr double rates[] = {44100.0, 48000.0, 96000.0};
        constexpr int blockSizes[] = {32, 64, 100, 256, 512, 1024, longestBlock};
        switch (random.below(8)) {
            case 0:
                plugin.setCurrentProgram(random.below(plugin.getNumPrograms()));
                break;
            case 1:
                plugin.getStateInformation(state);
                break;
            case 2:
                plugin.setStateInformation(state.getData(), int(state.getSize()));
                break;
            case 3:
                // Waits for the end of the current block, then changes rate and size under the
                // running audio thread.
                audio.prepare(rates[random.below(3)], blockSizes[random.below(7)]);
                break;
            default:
                plugin.getParameters()[random.below(plugin.getParameters().size())]->getCurrentValueAsText();
        }
        return !isOver;
    }

    // Releases all keys, and returns how many voices are left after the longest release.
    int rest() {
        // Comes first: from here on the message thread alone plays the instance.
        thread.join();
        user.closeEditor();
        audio.releaseAll();
        // Runs once even if no voice is left, and at most 24 times, which makes 120 seconds.
        for (int seconds = 0; seconds == 0 || (countVoices() > 0 && seconds < 120); seconds += 5) {
            audio.playSilence(5.0);
            runMessages(120);
        }
        // Counted before the first state is loaded, which could itself end voices.
        const int voices = countVoices();
        // As it was at first, so that its memory can be compared.
        for (juce::MemoryBlock& state : states) state.reset();
        plugin.setStateInformation(first.getData(), int(first.getSize()));
        audio.prepare(48000.0, 512);
        audio.playSilence(1.0);
        runMessages(200);
        return voices;
    }

    // Declared before audio and user, which refer to it and let go of it in their destructors.
    Zel::PluginWrapperBase plugin;
    AudioThread audio;
    int mostVoices = 0;

private:
    int countVoices() { return int(plugin.getInfoValue(2)); }

    Random random;
    RandomUser user;
    std::thread thread;
    std::atomic<bool> isOver = false;
    juce::MemoryBlock first, states[4];
};

int soak(int minutes, uint32_t seed) {
    const VirtualDisplay display;
    // Built in place, as a plug-in keeps a pointer to its AudioThread. Seed 1 gives tracks 2 and
    // 3, seed 2 gives 4 and 5, so no two runs share one.
    Track tracks[] = {Track(2 * seed), Track(2 * seed + 1)};
    bool isFine = true;
    int64_t firstUse = 0;
    std::printf(
        "minute  peak dB  voices  left at the end  KB in use  times real time  effects at the peak\n");
    for (int minute = 1; minute <= minutes; ++minute) {
        const auto start = std::chrono::steady_clock::now();
        for (Track& track : tracks) track.startMinute();
        for (bool runs = true; runs;) {
            runMessages(20);
            runs = false;
            // The operator evaluates both sides, so every track is meddled with in each round,
            // even once its minute is over.
            for (Track& track : tracks) runs |= track.meddle();
        }
        const std::chrono::duration<double> taken = std::chrono::steady_clock::now() - start;

        int voices = 0, left = 0;
        float peak = 0.0f;
        juce::String effects;
        for (Track& track : tracks) {
            left += track.rest();
            voices += std::exchange(track.mostVoices, 0);
            // Read before the next line sets the track's peak back to 0 for the coming minute.
            if (track.audio.peak > peak) effects = track.audio.describePeak();
            peak = std::max(peak, std::exchange(track.audio.peak, 0.0f));
        }
        const int64_t use = heapUse();
        // Measured after both tracks are back in their first state. Later minutes may use at most
        // 5 % more than this, so slow growth from minute to minute adds up to a failure.
        if (minute == 1) firstUse = use;
        // A sanitizer has a heap of its own, so both figures are 0 there.
        isFine &= left == 0 && peak < loudest && double(use) <= 1.05 * double(firstUse);
        std::printf("%6d  %7.1f  %6d  %15d  %9.0f  %15.0f  %s\n", minute, 20.0 * std::log10(peak), voices,
                    left, double(use) / 1024.0, 60.0 / taken.count(), effects.toRawUTF8());
        std::fflush(stdout);
    }
    // These two findings are never reset, so they are judged once for the whole run.
    for (const Track& track : tracks) {
        isFine &= track.audio.isFinite && track.audio.violations == 0;
        if (!track.audio.isFinite) std::printf("There were samples that are no finite numbers.\n");
        if (track.audio.violations)
            std::printf("The audio thread called %s and others, %d times in all.\n",
                        track.audio.firstViolation, track.audio.violations);
    }
    std::printf(isFine ? "All is well.\n" : "That is not as it should be.\n");
    return isFine ? 0 : 1;
}

}  // namespace

int main(int count, char** arguments) {
    // Becomes HOME before the first instance is made, so that what goes by HOME does not reach the
    // user's own folder.
    const TemporaryFolder home;
    ::setenv("HOME", home.path("").c_str(), 1);
    ::setenv("KYT9_CONTENT", KYT9_BUILT_CONTENT, 0);
    return soak(count > 1 ? std::atoi(arguments[1]) : 10, count > 2 ? uint32_t(std::atoi(arguments[2])) : 1);
}
