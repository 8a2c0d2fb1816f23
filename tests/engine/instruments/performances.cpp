// Short performances over every instrument of the registry: what players do with keys, wheel and pedal, and
// what DAWs make of it when it all falls into one block. A new instrument is covered the day it is
// registered.
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

#include "engine/parameters/kxParameterType.h"
#include "engine/registry/DspRegistry.h"
#include "tests/support/InstrumentOnBench.h"

using namespace Zel::H3M;

namespace {

constexpr int32_t second = 48000;  // samples

// A MIDI message at a sample of the performance.
struct Message {
    int32_t sample;
    uint8_t status, data1, data2;
};
Message press(int32_t key, int32_t sample = 0) {
    return {sample, 0x90, uint8_t(key), 100};
}
Message release(int32_t key, int32_t sample = 0) {
    return {sample, 0x80, uint8_t(key), 0};
}
Message control(int32_t controller, int32_t value, int32_t sample = 0) {
    return {sample, 0xB0, uint8_t(controller), uint8_t(value)};
}
Message turnWheel(int32_t value, int32_t sample) {  // 64 is its centre
    return {sample, 0xE0, 0, uint8_t(value)};
}
std::vector<Message> strike(std::initializer_list<int32_t> keys, int32_t sample = 0, int32_t apart = 0) {
    std::vector<Message> messages;
    for (const int32_t key : keys) messages.push_back(press(key, std::exchange(sample, sample + apart)));
    return messages;
}

// An instrument in an engine, played by MIDI as a DAW sends it.
class Player {
public:
    explicit Player(const char* type) : bench(InstrumentOnBench::withContent(type)) {
        play({}, second / 10);  // what it has to load is there then
    }

    // Returns false when the instrument has no such parameter, or it has no such choice.
    bool choose(const char* key, std::string_view choice) {
        const int32_t index = bench.dsp->findParameter(key, 0);
        if (index < 0) return false;
        const kxParameterType& type = *bench.dsp->getParameterInfo(index)->type;
        const auto choices = type.getStrings();
        const auto found = std::ranges::find(choices, choice);
        if (found == choices.end()) return false;
        bench.setParameter(index, type.fromStep(int32_t(found - choices.begin())));
        return true;
    }
    // As if typed. Without such a parameter nothing happens.
    void enter(const char* key, std::string_view text) {
        if (const int32_t index = bench.dsp->findParameter(key, 0); index >= 0)
            bench.setParameter(index, rowOf(index).type->parseText(text, bench.dsp->getParameter(index)));
    }
    void setIfThere(const char* key, float value) {
        if (const int32_t index = bench.dsp->findParameter(key, 0); index >= 0)
            bench.setParameter(index, value);
    }
    const char* findVolume() const {
        for (const char* key :
             {"OutputVolume", "MasterLevel", "MasterVol", "MasterVolume", "Volume", "Level", "Amp"})
            if (bench.dsp->findParameter(key, 0) >= 0) return key;
        return "";
    }

    const kxParameterInfo& rowOf(int32_t index) const { return *bench.dsp->getParameterInfo(index); }
    std::vector<int32_t> findSwitches() const {
        std::vector<int32_t> found;
        for (int32_t index = 0; index < bench.dsp->getParameterCount(false); ++index)
            if (rowOf(index).type && rowOf(index).type->getStepCount() >= 1 &&
                rowOf(index).type->getStepCount() <= 12)
                found.push_back(index);
        return found;
    }
    void set(int32_t index, float value) { bench.setParameter(index, value); }
    void limitPatch(int32_t voices) {
        const int32_t index = PatchParameter::MaxPoly;
        bench.patch->setParameter(index, PatchParameter::table[index].type->fromStep(voices));
    }
    void transpose(int32_t semitones) {
        bench.patch->setParameter(PatchParameter::LiveTranspose, float(12 + semitones) / 24.0f);
    }

    // Plays on for so many frames. Samples count from here; messages of the same one keep their order.
    std::vector<float> play(std::vector<Message> messages, int32_t frames) {
        constexpr int32_t blockSize = EngineHost::blockSize;
        std::ranges::stable_sort(messages, {}, &Message::sample);
        std::vector<float> left(size_t(frames), 0.0f), right = left;
        auto next = messages.begin();
        for (int32_t start = 0; start < frames; start += blockSize) {
            for (; next != messages.end() && next->sample < start + blockSize; ++next)
                bench.host.send(next->status, next->data1, next->data2, next->sample - start);
            bench.host.render(&left[size_t(start)], &right[size_t(start)],
                              std::min(blockSize, frames - start));
        }
        return left;
    }
    bool fallsSilent() {
        for (int32_t half = 0; half < 40 && bench.voices() + bench.reportedVoices() > 0; ++half)
            play({}, second / 2);
        return bench.voices() + bench.reportedVoices() == 0 && peakOf(play({}, 512)) < 0.0001f;
    }

private:
    InstrumentOnBench bench;
};

size_t onsetOf(std::span<const float> sound) {
    return size_t(std::ranges::find_if(sound, [](float x) { return std::abs(x) > 1e-6f; }) - sound.begin());
}

// In dB, at the pitch of a key or an octave above it.
double levelOf(int32_t key, std::span<const float> sound) {
    const double hz = 440.0 * std::exp2((key - 69) / 12.0);
    return 20.0 *
           std::log10(std::max(amplitudeAt(sound, hz, second), amplitudeAt(sound, 2.0 * hz, second)) + 1e-9);
}

class Performances : public testing::TestWithParam<const char*> {
protected:
    // Each key must be about as loud as when it is struck alone.
    void expectChord(std::initializer_list<int32_t> keys, std::span<const float> sound,
                     const std::function<void(Player&)>& prepare) {
        for (const int32_t key : keys) {
            Player alone(GetParam());
            prepare(alone);
            alone.play({press(key)}, second / 4);
            const double expected = levelOf(key, alone.play({}, second / 2));
            EXPECT_GT(levelOf(key, sound), expected - 30.0) << "key " << key;
        }
    }
};

std::vector<const char*> playedTypes() {
    std::vector<const char*> names;
    for (const DspTypeEntry& entry : dspTypeList())
        if (entry.kind == DspKind::Instrument && entry.name != std::string_view("TuningReference"))
            names.push_back(entry.name);
    return names;
}

bool isPolyphonic(std::string_view type) {
    constexpr std::string_view others[] = {"DrumSynth", "SH101", "Scratcher", "VintageBassline"};
    return std::ranges::find(others, type) == std::end(others);
}

void allowFourNotes(Player& player) {
    for (const char* key : {"Polyphony", "MaxPoly"}) player.enter(key, "4");
}

}  // namespace

TEST_P(Performances, StartANoteAtItsSample) {
    const auto onsetAfter = [](int32_t sample) {
        return int32_t(onsetOf(Player(GetParam()).play({press(60, sample)}, second)));
    };
    const int32_t latency = onsetAfter(0);
    ASSERT_LT(latency, 100);
    for (const int32_t sample : {300, 511, 700}) EXPECT_NEAR(onsetAfter(sample), latency + sample, 10);
}

TEST_P(Performances, StayInTuneWhenTheWheelReturnsInOneBlock) {
    std::vector<Message> messages{press(60)};
    for (int32_t i = 0; i < 300; ++i) messages.push_back(turnWheel(64 + i % 60, 100 + i));
    messages.push_back(turnWheel(64, 400));
    const auto levelAfter = [](const std::vector<Message>& messages) {
        Player player(GetParam());
        player.play(messages, second / 2);
        return levelOf(60, player.play({}, second));
    };
    EXPECT_NEAR(levelAfter(messages), levelAfter({press(60)}), 15.0);
}

// As when a DAW stops in the middle of a bend, in a song that is transposed.
TEST_P(Performances, StayInTuneWhenTheControllersAreReset) {
    const auto playAfter = [](const std::vector<Message>& messages) {
        Player player(GetParam());
        player.transpose(5);
        player.play(messages, second / 10);
        player.play({press(60)}, second / 2);
        return player.play({}, second);
    };
    const std::vector<float> usual = playAfter({});
    const std::vector<float> reset =
        playAfter({turnWheel(120, 100), control(Controller::resetAllControllers, 0, 200)});
    const int32_t heard = levelOf(65, usual) > levelOf(60, usual) ? 65 : 60;  // some can't be transposed
    EXPECT_NEAR(levelOf(heard, reset), levelOf(heard, usual), 15.0);
}

TEST_P(Performances, EndAllNotesBehindManyMessages) {
    Player player(GetParam());
    std::vector<Message> messages = strike({60, 63, 66});
    for (int32_t i = 0; i < 300; ++i) messages.push_back(control(Controller::modWheel, i % 100, 100));
    messages.push_back(control(Controller::allNotesOff, 0, 100));
    player.play(messages, second / 2);
    EXPECT_TRUE(player.fallsSilent());
}

TEST_P(Performances, PlayAllNotesOfAChord) {
    if (!isPolyphonic(GetParam())) return;
    for (const int32_t apart : {0, 100}) {  // in one block, and over two
        Player player(GetParam());
        allowFourNotes(player);
        player.play(strike({60, 63, 66, 69}, 300, apart), second / 4);
        expectChord({60, 63, 66, 69}, player.play({}, second / 2), allowFourNotes);
    }
}

TEST_P(Performances, PlayAllNotesOfAChordOverAnother) {
    if (!isPolyphonic(GetParam())) return;
    const struct {
        int32_t apart;  // samples from key to key
        float attack;
        int32_t patchLimit = 0;  // voices; 0 for any number
    } cases[] = {{0, 0.0f},    {40, 0.0f},    {1000, 0.0f},    {1000, 0.3f},
                 {0, 0.0f, 4}, {40, 0.0f, 4}, {1000, 0.0f, 4}, {1000, 0.3f, 4}};
    for (const auto& [apart, attack, patchLimit] : cases) {
        const auto prepare = [attack, patchLimit](Player& player) {
            allowFourNotes(player);
            player.limitPatch(patchLimit);
            if (attack > 0.0f)
                for (const char* key : {"AmpAttack", "Op1Attack", "EnvAttack", "Attack"})
                    player.setIfThere(key, attack);
        };
        Player player(GetParam());
        prepare(player);
        player.play(strike({61, 64, 67, 70}, 300, apart), second / 2);
        player.play(strike({60, 63, 66, 69}, 300, apart), second / 4);
        SCOPED_TRACE(testing::Message()
                     << apart << " samples apart, attack " << attack << ", patch limit " << patchLimit);
        expectChord({60, 63, 66, 69}, player.play({}, second / 2), prepare);
    }
}

TEST_P(Performances, EndAChordKeyByKeyAfterASwitchToMono) {
    if (!isPolyphonic(GetParam())) return;
    Player player(GetParam());
    allowFourNotes(player);
    player.play(strike({60, 64, 67}), second / 8);
    player.setIfThere("Mono", 1.0f);
    player.setIfThere("Legato", 1.0f);
    for (const char* key : {"Polyphony", "PlayMode", "PolyMode"})
        player.choose(key, "Legato") || player.choose(key, "Mono");
    player.play({}, second / 8);  // some cut the chord off
    const double before = levelOf(60, player.play({}, second / 8));
    player.play({release(67)}, second / 8);
    EXPECT_NEAR(levelOf(60, player.play({}, second / 8)), before, 15.0);
    player.play({release(64), release(60)}, second / 8);
    EXPECT_TRUE(player.fallsSilent());
}

// As a DAW plays it: each chord ends at the sample at which the next begins.
TEST_P(Performances, HoldTheBassWhileChordsChange) {
    if (!isPolyphonic(GetParam())) return;
    Player player(GetParam());
    allowFourNotes(player);
    player.play({press(36)}, second / 10);
    player.play(strike({60, 64, 67}, 300), second / 4);
    player.play({release(60, 300), release(64, 300), release(67, 300), press(62, 300), press(65, 300),
                 press(69, 300)},
                second / 4);
    expectChord({36}, player.play({}, second / 2), allowFourNotes);
}

// Keys that are down matter more than what only the pedal holds, however softly they are struck.
TEST_P(Performances, PlaySoftKeysOverLoudNotesUnderThePedal) {
    if (!isPolyphonic(GetParam())) return;
    const auto prepare = [](Player& player) {
        allowFourNotes(player);
        player.setIfThere("Op1Vel", 1.0f);
    };
    Player player(GetParam());
    prepare(player);
    std::vector<Message> messages = strike({48, 52, 55, 59}, 10);
    messages.push_back(control(Controller::sustain, 127));
    for (const int32_t key : {48, 52, 55, 59}) messages.push_back(release(key, 9000));
    player.play(messages, second / 4);
    for (const int32_t key : {61, 63, 66, 70}) player.play({{300, 0x90, uint8_t(key), 45}}, 2000);
    expectChord({61, 63, 66, 70}, player.play({}, second / 2), prepare);
}

// "Legato" glides lead from one key to the next while the first is held, but not within a chord that a DAW
// has put on the grid.
TEST_P(Performances, StrikeAChordInPlaceAfterAnotherNote) {
    const auto glideSlowly = [](Player& player) {
        allowFourNotes(player);
        for (const char* key : {"GlideTime", "PortamentoTime"}) player.setIfThere(key, 1.0f);
        return player.choose("GlideMode", "Legato") || player.choose("PortamentoMode", "Legato");
    };
    Player player(GetParam());
    if (!glideSlowly(player)) return;
    player.play({press(84), release(84, second / 4)}, second);
    player.play(strike({60, 63, 66}, 300), second / 4);
    const std::vector<float> chord = player.play({}, second / 2);
    if (isPolyphonic(GetParam()))
        expectChord({60, 63, 66}, chord, glideSlowly);
    else
        expectChord({66}, chord, glideSlowly);
}

TEST_P(Performances, ForgetNoKeyThatIsRepeatedUnderThePedal) {
    Player player(GetParam());
    std::vector<Message> messages{control(Controller::sustain, 127), press(60), press(63)};
    for (int32_t i = 0; i < 24; ++i) {
        messages.push_back(press(69, 1000 + 2000 * i));
        messages.push_back(release(69, 2000 + 2000 * i));
    }
    player.play(messages, 2 * second);
    player.play({release(60), release(63), control(Controller::sustain, 0, 10)}, second);
    EXPECT_TRUE(player.fallsSilent());
}

TEST_P(Performances, EndNoOtherNoteByRepeatingAKey) {
    if (!isPolyphonic(GetParam())) return;
    const auto chordAfter = [](int32_t repeats) {
        Player player(GetParam());
        allowFourNotes(player);
        std::vector<Message> messages = strike({60, 63, 66});
        messages.push_back(control(Controller::sustain, 127));
        for (int32_t i = 1; i <= repeats; ++i) {
            messages.push_back(press(69, 4000 * i));
            messages.push_back(release(69, 4000 * i + 2000));
        }
        player.play(messages, second);
        return player.play({}, second / 2);
    };
    const std::vector<float> alone = chordAfter(0), repeated = chordAfter(6);
    for (const int32_t key : {60, 63, 66})
        EXPECT_NEAR(levelOf(key, repeated), levelOf(key, alone), 30.0) << key;
}

TEST_P(Performances, StopWithoutAJump) {
    for (const int32_t controller : {Controller::allSoundOff, Controller::allNotesOff}) {
        for (const int32_t sample : {300, 330, 370, 420}) {
            Player player(GetParam());
            const std::vector<float> before = player.play({press(48)}, second / 4);
            const std::vector<float> after = player.play({control(controller, 0, sample)}, 1000);
            EXPECT_LE(steepestStepOf(after), 1.5f * steepestStepOf(before) + 0.1f * peakOf(before))
                << controller;
        }
    }
}

TEST_P(Performances, FollowTheVolumeWithoutAJump) {
    Player player(GetParam());
    const char* const key = player.findVolume();
    player.setIfThere(key, 1.0f);
    const std::vector<float> before = player.play({press(48)}, second / 4);
    std::vector<float> moved = before;
    for (int32_t i = 0; i < 10; ++i) {
        player.setIfThere(key, float(i % 2));
        for (const float sample : player.play({}, 1000)) moved.push_back(sample);
    }
    EXPECT_LE(steepestStepOf(moved), 1.5f * steepestStepOf(before) + 0.05f * peakOf(before));
}

// Held low notes through a dull filter, and up to five choices of each list.
TEST_P(Performances, TurnSwitchesWithoutAJump) {
    for (const int32_t index : Player(GetParam()).findSwitches()) {
        Player player(GetParam());
        for (const char* key : {"Cutoff", "LpfCutoff", "VcfCutoff", "FltCutoff", "FCutoff", "Filter1Cutoff"})
            player.setIfThere(key, 0.3f);
        player.play(strike({33, 45}), second / 3);
        float usual = steepestStepOf(player.play({}, second / 8));
        const int32_t last = std::min(player.rowOf(index).type->getStepCount(), 4);
        for (int32_t step = 0; step <= last; ++step) {
            player.play({}, 177);  // so that each change meets the wave elsewhere
            std::vector<float> change = player.play({}, 24);
            player.set(index, float(step) / float(last));
            for (const float sample : player.play({}, 576)) change.push_back(sample);
            player.play({}, second / 10);
            const float next = steepestStepOf(player.play({}, second / 12));
            EXPECT_LE(steepestStepOf(change), 3.0f * std::max(usual, next) + 0.001f)
                << player.rowOf(index).key << " to choice " << step;
            usual = next;
        }
    }
}

GTEST_ALLOW_UNINSTANTIATED_PARAMETERIZED_TEST(Performances);
INSTANTIATE_TEST_SUITE_P(Instruments, Performances, testing::ValuesIn(playedTypes()),
                         [](const auto& name) { return std::string(name.param); });
