// What a musician may expect of every program that comes with the plug-in.
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <map>
#include <numbers>

#include "plugin/processor/PluginWrapperBase.h"
#include "tests/support/Hearing.h"
#include "tests/support/TemporaryFolder.h"
#include "tools/host/PluginHost.h"
#include "tools/host/Recording.h"

using namespace Zel;

namespace {

constexpr int sampleRate = 48000;

// A plug-in that plays one of the programs.
class Player {
public:
    explicit Player(int program) {
        plugin.setCurrentProgram(program);
        name = plugin.getProgramName(plugin.getCurrentProgram()).toStdString();
        // Programs with "Bass" in their name are tested from key 28 up, the others from key 48.
        lowKey = name.find("Bass") == name.npos ? 48 : 28;
        playsOneNote = parameter("PlayMode").getCurrentValueAsText().trim() != "Poly";
        // The blocks are rendered as fast as possible, not at the pace of an audio device, and the
        // plug-in is told so before it is prepared.
        plugin.setNonRealtime(true);
        restart();
    }

    // Tests call this between two notes, so that the second isn't measured together with the rest
    // of the first.
    void restart() { plugin.prepareToPlay(sampleRate, blockSize); }

    // Goes by the ID, not by the name that is shown. An unknown key throws, so a misspelled macro
    // fails the test instead of being passed over.
    juce::AudioProcessorParameter& parameter(const juce::String& key) {
        for (juce::AudioProcessorParameter* const candidate : plugin.getParameters())
            if (dynamic_cast<juce::HostedAudioProcessorParameter&>(*candidate).getParameterID() == key)
                return *candidate;
        throw std::out_of_range(key.toStdString());
    }
    // The value is normalised, from 0 to 1. The tenth of a second without new notes gives the
    // change time to settle before the next measurement.
    void turn(const juce::String& macro, float value) {
        parameter(macro).setValue(value);
        play({}, 0, 0.1);
    }

    // Holds the keys for a second.
    Recording play(std::initializer_list<int> keys, int velocity, double seconds) {
        Recording sound(sampleRate);
        sound.resize(size_t(seconds * sampleRate));
        // The rate of 48000 is 200 blocks of 240 frames, so one block starts exactly after a
        // second and carries the note-offs. With a block size that doesn't divide the rate, the
        // keys would never be released.
        for (int start = 0; start < int(sound.left.size()); start += blockSize) {
            juce::MidiBuffer midi;
            for (const int key : keys) {
                if (start == 0) midi.addEvent(juce::MidiMessage::noteOn(1, key, uint8_t(velocity)), 0);
                // A recording of one second or less ends before this point. Its keys stay down
                // into the next call, unless restart or silenceVoices comes between.
                if (start == sampleRate) midi.addEvent(juce::MidiMessage::noteOff(1, key), 0);
            }
            // The buffer refers to the recording's own memory, so the plug-in writes straight into
            // it. The last block may be shorter, to stay within its end.
            float* channels[] = {&sound.left[size_t(start)], &sound.right[size_t(start)]};
            juce::AudioBuffer<float> audio(channels, 2, std::min(blockSize, int(sound.left.size()) - start));
            plugin.processBlock(audio, midi);
        }
        return sound;
    }

    // Time goes on by one block, 5 ms, and the sound of it is dropped.
    void send(const juce::MidiMessage& message) {
        juce::MidiBuffer midi;
        midi.addEvent(message, 0);
        juce::AudioBuffer<float> audio(2, blockSize);
        plugin.processBlock(audio, midi);
    }
    // Ends all voices at once. What sounds on comes from the effects.
    void silenceVoices() {
        send(juce::MidiMessage::allSoundOff(1));
        play({}, 0, 0.1);
    }
    // The level of what the effects add after a short note, beside that of the note.
    float tailOf(int key) {
        // At 0.4 seconds the key is still down, so the voices have to be cut. The tail is then
        // measured over 0.3 seconds that begin about 0.1 seconds after the cut.
        const Recording note = play({key}, 100, 0.4);
        silenceVoices();
        return levelBetween(play({}, 0, 0.3).left, 20.0, 20000.0) - levelBetween(note.left, 20.0, 20000.0);
    }

    PluginWrapperBase plugin;
    std::string name;
    int lowKey;  // the bottom of its family's usual range
    bool playsOneNote;

private:
    static constexpr int blockSize = 240;
};

class FactoryPrograms : public testing::Test {
protected:
    // Both variables are set before a test makes its first plug-in, since it looks for its presets
    // as it is made.
    FactoryPrograms() {
        const auto libraries = PluginHost::bundle().findChildFiles(juce::File::findFiles, true, "*.so");
        ::setenv("KYT9_CONTENT", libraries[0].getParentDirectory().getFullPathName().toRawUTF8(), 1);
        ::setenv("HOME", home.path("").c_str(), 1);  // without programs of the user's own
    }
    ~FactoryPrograms() override { ::unsetenv("KYT9_CONTENT"); }

    template <class Examine>
    void forEach(Examine&& examine) {
        const int count = PluginWrapperBase().getNumPrograms();
        EXPECT_GE(count, 33) << "songs may know each of them";
        for (int program = 0; program < count; ++program) {
            // Each program gets a plug-in of its own, so turned macros and sounding notes don't
            // carry over to the next one.
            Player player(program);
            EXPECT_EQ(player.plugin.getCurrentProgram(), program);
            examine(player);
        }
    }

    // Without the one that only begins a sound.
    template <class Examine>
    void forEachFinished(Examine&& examine) {
        forEach([&](Player& player) {
            if (player.name.find("Blank Page") == player.name.npos) examine(player);
        });
    }

    const juce::ScopedJuceInitialiser_GUI juce;
    const TemporaryFolder home;
};

// How loud each half octave is as a note begins and while it is held, in three octaves of the keyboard. In
// decibels below the whole note.
std::vector<float> timbreOf(Player& player) {
    // The levels are relative to the whole note, so a program isn't told apart by being louder.
    // The floor of -50 keeps bands that are almost silent from ruling the comparison.
    std::vector<float> timbre;
    for (const int octave : {0, 12, 24}) {
        player.restart();
        // The recording needs a name of its own, because the spans below only point into it.
        const Recording recording = player.play({player.lowKey + octave}, 110, 1.0);
        const std::span<const float> note = recording.left;
        const float whole = levelBetween(note, 20.0, 20000.0);
        // The first 0.2 seconds are the beginning and the other 0.8 the held part. From 40 Hz to
        // below 14000 Hz there are 17 half octaves, so each timbre has 3 x 2 x 17 = 102 values in
        // the same order.
        for (const std::span<const float> part : {note.first(sampleRate / 5), note.subspan(sampleRate / 5)})
            for (double hertz = 40.0; hertz < 14000.0; hertz *= std::numbers::sqrt2)
                timbre.push_back(
                    std::max(levelBetween(part, hertz, hertz * std::numbers::sqrt2) - whole, -50.0f));
    }
    return timbre;
}

}  // namespace

TEST_F(FactoryPrograms, AreEquallyLoud) {
    // Sorted by level, so the first entry is the softest and the last the loudest. Programs of
    // exactly equal level share an entry, which doesn't change the distance between the ends.
    std::map<float, std::string> levels;
    forEach([&](Player& player) {
        // The average over three octaves counts, less 6 dB for a program that plays one note: its
        // -12 dB are equal to -18 dB of the others.
        float sum = 0.0f;
        for (const int octave : {0, 12, 24}) {
            const Recording note = player.play({player.lowKey + octave}, 100, 4.0);
            sum += loudnessOf(note.left, note.right);
        }
        // The others leave room for eight notes.
        levels[sum / 3.0f - (player.playsOneNote ? 6.0f : 0.0f)] = player.name;
    });
    const auto [softest, loudest] = std::pair(*levels.begin(), *levels.rbegin());
    EXPECT_LT(loudest.first - softest.first, 3.0f)
        << loudest.second << " is at " << loudest.first << " dB, " << softest.second << " at "
        << softest.first << ": change the Level of the new one";
}

TEST_F(FactoryPrograms, HaveHeadroomForEightLoudNotes) {
    forEach([](Player& player) {
        const int key = player.lowKey;
        const Recording chord =
            player.play({key, key + 7, key + 12, key + 19, key + 24, key + 28, key + 31, key + 36}, 127, 2.0);
        // Full scale is 1.0. The peak is taken over one second with all keys held and one after
        // their release.
        EXPECT_LT(chord.peak(), 1.0f) << player.name << " clips";
    });
}

// A frequency modulator that is turned up too far takes the fundamental away: a bass loses its ground.
TEST_F(FactoryPrograms, BrightenWithTheirFirstMacroAndKeepTheirFundamental) {
    forEachFinished([](Player& player) {
        player.turn("Macro2", 0.0f);  // movement
        // A bass keeps its 28, while the others go down from 48 to 36.
        const int lowKey = player.lowKey < 40 ? player.lowKey : 36;
        // Key 36 is about 65.4 Hz. The band measured below, from 0.7 to 1.35 times that, is 46 to
        // 88 Hz and leaves out the second partial at 131 Hz.
        const double hertz = juce::MidiMessage::getMidiNoteInHertz(lowKey);
        std::vector<float> sharpness, fundamentals;
        // The middle value is the program's own, read once before the macro is first turned. It
        // must lie between the ends, or one of the comparisons of sharpness fails.
        for (const float value : {0.0f, player.parameter("Macro1").getValue(), 1.0f}) {
            player.turn("Macro1", value);
            sharpness.push_back(sharpnessOf(player.play({60}, 100, 1.0).left));
            player.restart();
            fundamentals.push_back(
                levelBetween(player.play({lowKey}, 127, 1.0).left, 0.7 * hertz, 1.35 * hertz));
            player.restart();
        }
        const std::string dull = "Macro 1 doesn't brighten " + player.name;
        EXPECT_GT(sharpness[1], sharpness[0]) << dull;
        EXPECT_GT(sharpness[2], sharpness[1]) << dull;
        EXPECT_GT(sharpness[2], sharpness[0] + 0.08f) << dull;
        // A loss of 6 dB, about half the amplitude, is the most that is allowed.
        EXPECT_GT(std::min(fundamentals[1], fundamentals[2]), fundamentals[0] - 6.0f)
            << "Macro 1 takes the fundamental of " << player.name;
    });
}

TEST_F(FactoryPrograms, AreDryWithoutTheirFourthMacroAndHaveATailWithIt) {
    forEachFinished([](Player& player) {
        player.turn("Macro4", 0.0f);
        // The tail is relative to the note: -50 dB is about 0.3 percent of its amplitude, and the
        // -40 dB asked for below are 1 percent.
        EXPECT_LT(player.tailOf(60), -50.0f) << player.name << " has a tail without Macro 4";
        player.turn("Macro4", 1.0f);
        player.restart();
        EXPECT_GT(player.tailOf(60), -40.0f) << "Macro 4 gives no tail to " << player.name;
    });
}

TEST_F(FactoryPrograms, OpenUpWhenTheyArePlayedHard) {
    forEachFinished([](Player& player) {
        const float soft = sharpnessOf(player.play({60}, 40, 1.0).left);
        player.restart();
        EXPECT_GT(sharpnessOf(player.play({60}, 127, 1.0).left), soft + 0.04f)
            << player.name << " gets no brighter: give a modulator or the cutoff more velocity";
    });
}

// The second partial of an electric piano comes up with the force of the hand.
TEST_F(FactoryPrograms, BeginWithAnElectricPianoThatBarks) {
    Player player(0);
    // Gives the second partial relative to the first, so that the greater loudness of a hard note
    // cancels out. For key 60, at 261.6 Hz, the bands are 445 to 602 Hz and 183 to 340 Hz.
    const auto secondPartial = [&](int key, int velocity) {
        player.restart();
        const std::vector<float> note = player.play({key}, velocity, 0.5).left;
        const double hertz = juce::MidiMessage::getMidiNoteInHertz(key);
        return levelBetween(note, 1.7 * hertz, 2.3 * hertz) - levelBetween(note, 0.7 * hertz, 1.3 * hertz);
    };
    for (const int key : {48, 60, 72}) {
        // Together the two limits ask for a rise of more than 5 dB from velocity 40 to 127.
        EXPECT_GT(secondPartial(key, 127), -7.0f) << "key " << key;
        EXPECT_LT(secondPartial(key, 40), -12.0f) << "key " << key;
    }
}

TEST_F(FactoryPrograms, DifferFromEachOther) {
    std::map<std::string, std::vector<float>> timbres;
    forEach([&](Player& player) {
        const std::vector<float> timbre = timbreOf(player);
        // Compares with the programs before this one, which is stored only afterwards, so each
        // pair is examined once: 33 programs make 528 pairs.
        for (const auto& [name, other] : timbres) {
            float sum = 0.0f;
            for (size_t i = 0; i < timbre.size(); ++i) sum += std::fabs(timbre[i] - other[i]);
            // The mean distance per value, in decibels. With 102 values, the sum has to exceed
            // about 245.
            EXPECT_GT(sum / float(timbre.size()), 2.4f) << player.name << " sounds like " << name;
        }
        timbres[player.name] = timbre;
    });
}

TEST_F(FactoryPrograms, ChangeUnderAftertouch) {
    forEachFinished([](Player& player) {
        // Half a second is too short for the note-off, so the key is still down when the pressure
        // comes and during the 0.8 seconds that are returned.
        const auto heldNote = [&](int pressure) {
            player.restart();
            player.play({player.lowKey + 12}, 100, 0.5);
            player.send(juce::MidiMessage::channelPressureChange(1, pressure));
            return player.play({}, 0, 0.8).left;
        };
        const std::vector<float> plain = heldNote(0);
        std::vector<float> change = heldNote(127);
        // The two runs differ only in their pressure, so the difference of the samples is what the
        // pressure does. At -25 dB it has about 6 percent of the amplitude of the plain note.
        for (size_t i = 0; i < plain.size(); ++i) change[i] -= plain[i];
        EXPECT_GT(levelBetween(change, 20.0, 20000.0) - levelBetween(plain, 20.0, 20000.0), -25.0f)
            << player.name << " hardly notices the pressure on its keys";
    });
}

TEST_F(FactoryPrograms, FallSilentAfterTheirNotes) {
    forEach([](Player& player) {
        // One second is held and eleven are left to die away. The limit for the half second after
        // that is about -70 dB.
        player.play({player.lowKey + 12}, 127, 12.0);
        EXPECT_LT(player.play({}, 0, 0.5).peak(), 0.0003f) << player.name << " rings on";
    });
}
