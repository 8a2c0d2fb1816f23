// Plays a phrase, or a MIDI file, into a WAV file: through the built plug-in, or through a patch of the
// engine.

#include <algorithm>
#include <cctype>
#include <chrono>
#include <cmath>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <set>
#include <sstream>
#include <string>
#include <vector>

#include "engine/parameters/kxParameterType.h"
#include "engine/patch/PatchDocument.h"
#include "engine/registry/DspRegistry.h"
#include "engine/util/Numbers.h"
#include "engine/xml/XmlTree.h"
#include "tools/host/ChannelHosts.h"
#include "tools/host/EngineHost.h"
#include "tools/host/PluginHost.h"
#include "tools/host/Recording.h"
#include "tools/host/Song.h"

using namespace Zel::H3M;

namespace {

constexpr int sampleRate = 48000;
constexpr const char* usage = "usage: play [SONG.mid] [-o OUT.wav] [--program NAME | --patch FILE.xml ...]";

constexpr int longestTail = 10 * sampleRate;  // frames

// Whether the recording is silent from a frame on.
bool isQuiet(const Recording& recording, int64_t start, int64_t count) {
    const auto quiet = [](float sample) { return std::abs(sample) < 0.0001f; };
    return std::all_of(&recording.left[start], &recording.left[start] + count, quiet) &&
           std::all_of(&recording.right[start], &recording.right[start] + count, quiet);
}

// Plays the song and its tail into a preallocated buffer. Returns the number of frames.
template <class Host>
int64_t play(Host& host, const Song& song, Recording& recording) {
    const int64_t frames = recording.left.size() - longestTail;
    auto event = song.events.begin();
    auto timing = song.timings.begin();
    host.setPlaying(true);
    for (int64_t start = 0; start < frames; start += Host::blockSize) {
        const auto count = int32_t(std::min<int64_t>(frames - start, Host::blockSize));
        const auto offset = [&](double seconds) { return int64_t(seconds * sampleRate) - start; };
        for (; timing != song.timings.end() && offset(timing->seconds) < count; ++timing)
            host.setTiming(timing->beatsPerMinute, timing->beatsPerBar);
        for (; event != song.events.end() && offset(event->seconds) < count; ++event)
            host.send(event->bytes[0], event->bytes[1], event->bytes[2], int32_t(offset(event->seconds)));
        host.render(&recording.left[start], &recording.right[start], count);
    }
    host.setPlaying(false);
    for (uint8_t channel = 0; channel < 16; ++channel)
        host.send(0xB0 | channel, 123, 0);  // notes that the song left hanging

    constexpr int32_t piece = sampleRate / 4;
    int64_t end = frames;
    do {
        host.render(&recording.left[end], &recording.right[end], piece);
        end += piece;
    } while (end < frames + longestTail && !isQuiet(recording, end - piece, piece));
    return end;
}

std::string listPrograms(juce::AudioPluginInstance& plugin, const std::string& unknown) {
    std::string text = "There is no program \"" + unknown + "\". These are:";
    for (int index = 0; index < plugin.getNumPrograms(); ++index)
        text += "\n  " + plugin.getProgramName(index).toStdString();
    return text;
}

int fail(const std::string& message) {
    std::fprintf(stderr, "%s\n", message.c_str());
    return 1;
}

std::string readFile(const std::string& path) {
    std::ostringstream contents;
    contents << std::ifstream(path, std::ios::binary).rdbuf();
    return contents.str();
}

// What was played, and how long that took.
struct Take {
    Recording recording{sampleRate};
    double seconds = 0.0;
};

template <class Host>
void record(Host& host, const Song& song, Take& take) {
    Recording piece(sampleRate);
    piece.resize(size_t(song.seconds * sampleRate) + 1 + longestTail);
    const auto start = std::chrono::steady_clock::now();
    piece.resize(size_t(play(host, song, piece)));
    take.seconds += std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
    Recording& all = take.recording;
    all.left.insert(all.left.end(), piece.left.begin(), piece.left.end());
    all.right.insert(all.right.end(), piece.right.begin(), piece.right.end());
}

// A WAV file would clip what is louder than 0 dB.
void turnDownIfTooLoud(Recording& recording) {
    const float peak = recording.peak();
    if (peak <= 1.0f || std::isinf(peak)) return;
    for (std::vector<float>* channel : {&recording.left, &recording.right})
        for (float& sample : *channel) sample /= peak;
    std::printf("The song is too loud for this sound, and was turned down by %.1f dB.\n",
                20.0 * std::log10(peak));
}

// Returns the program's exit code.
int write(Take& take, const std::string& output) {
    turnDownIfTooLoud(take.recording);
    const float peak = take.recording.peak();
    if (!take.recording.writeWav(output)) return fail(output + " can't be written.");
    std::printf("%s: %.1f s, peak %.1f dB, played %.0f times faster than real time\n", output.c_str(),
                take.recording.seconds(), 20.0 * std::log10(peak), take.recording.seconds() / take.seconds);
    if (std::isinf(peak)) return fail("It holds samples that aren't finite.");
    return peak < 0.0001f ? fail("It is silent.") : 0;
}

std::string listTypes(const std::string& unknown) {
    std::string text = "There is no type \"" + unknown + "\". These are:";
    for (const DspTypeEntry& type : dspTypeList()) text += std::string("\n  ") + type.name;
    return text;
}

std::string listParameters(const kxDSP& part, const std::string& type, const std::string& unknown) {
    std::string text = type + " has no parameter \"" + unknown + "\". These are:";
    for (int32_t index = 0; index < part.getParameterCount(true); ++index)
        if (const kxParameterInfo* info = part.getParameterInfo(index); info && info->key)
            text += std::string("\n  ") + info->key;
    return text;
}

// Whether a child of a patch or a part is the value of a parameter.
bool isValue(const H3XmlNode& child) {
    constexpr std::string_view others[] = {"H3Part", "H3Assign", "H3System"};
    constexpr std::string_view namesOfControls[] = {"CCName", "KnobName", "KeyName"};  // and a number
    return !child.isAttribute &&
           std::ranges::none_of(others, [&](auto name) { return child.nameIs(name); }) &&
           std::ranges::none_of(namesOfControls, [&](auto name) { return child.name.starts_with(name); });
}

// What is wrong with the text of a value; empty if the part can read it.
std::string checkValue(kxDSP& part, const kxParameterInfo& info, const std::string& text) {
    const std::string key = info.key, quoted = "\"" + text + "\"";
    if (info.group == ParameterGroup::text && !text.empty() &&
        !part.setProperty(uint32_t(info.index), text.c_str(), int32_t(text.size()) + 1))
        return key + " can't be " + quoted + ": there is no such file below " + KYT9_BUILT_CONTENT +
               ", or it is of another kind.";
    if (!info.type) return "";

    const int32_t steps = info.type->getStepCount(), first = info.type->getFirstStep();
    if (steps > 0 && !info.type->getStrings().empty()) {
        // What can't be parsed leaves the value as it is.
        if (text.empty() || info.type->parseText(text, 0.0f) == info.type->parseText(text, 1.0f)) return "";
        std::string message = key + " can't be " + quoted + ". Its choices are:";
        for (const std::string_view choice : info.type->getStrings()) message.append("\n  ").append(choice);
        return message;
    }
    if (steps > 0) {
        if (parseInteger(text)) return "";
        return key + " is a whole number from " + std::to_string(first) + " to " +
               std::to_string(first + steps) + ", not " + quoted + ".";
    }
    const bool hasUnit =
        std::ranges::any_of(text, [](unsigned char c) { return std::isalpha(c) || c == '%'; });
    const std::optional<float> value = parseDecimal(text);
    if (value && *value >= 0.0f && *value <= 1.0f && !hasUnit) return "";
    const std::string meant =
        value ? "; that would be " + formatFixed(info.type->parseText(text, 0.0f), 3).string() : "";
    return key + " is a value from 0 to 1, not " + quoted + meant + ".";
}

// What is wrong with the first value that a patch or part doesn't know or can't read; empty if there is none.
std::string findWrongValue(const H3XmlNode& element, kxDSP& part, const std::string& type) {
    for (const H3XmlNode& value : element.children) {
        if (!isValue(value)) continue;
        const int32_t index = part.findParameter(value.name.c_str(), 0);
        if (index < 0) return listParameters(part, type, value.name);
        std::string mistake = checkValue(part, *part.getParameterInfo(index), value.text.value_or(""));
        if (!mistake.empty()) return mistake;
    }
    return "";
}

// The first mistake in the document of a patch; empty if there is none. The engine itself passes over it,
// since it may come from a newer version.
std::string findMistake(const H3XmlNode& document, H3Patch& patch) {
    int32_t index = 0;
    for (const H3XmlNode& part : document.children) {
        if (!part.nameIs("H3Part")) continue;
        const std::string type = PatchDocument::textOf(PatchDocument::findAttribute(part, "Type"));
        if (!findDspType(type)) return listTypes(type);
        std::string mistake = findWrongValue(part, *patch.getPartDsp(index++), type);
        if (!mistake.empty()) return mistake;
    }
    return findWrongValue(document, patch, "H3Patch");
}

int recordPatches(const std::vector<std::string>& files, const Song& song, const std::string& output) {
    EngineHost host(sampleRate, 2, KYT9_BUILT_CONTENT);
    for (const std::string& file : files) {
        const std::string text = readFile(file);
        H3Patch* const patch = host.addPatch(text);
        if (!patch) return fail(file + " can't be opened or is no patch document.");
        if (const std::string mistake = findMistake(*parseXml(text), *patch); !mistake.empty())
            return fail(mistake);
    }
    host.instance.idle();  // some instruments load their content there
    Take take;
    record(host, song, take);
    return write(take, output);
}

// The channels that have notes. The drums on channel 10 would be low notes of a program, so they are left out
// unless the song has nothing else.
std::set<int> channelsToPlay(const Song& song) {
    constexpr int drums = 9;
    std::set<int> channels;
    for (const Song::Event& event : song.events)
        if (event.bytes[0] < 0xA0) channels.insert(event.bytes[0] & 0x0F);
    if (channels.size() > 1 && channels.erase(drums) > 0)
        std::printf("The drums on channel 10 are left out.\n");
    return channels;
}

// The plug-in with a program, or with its first if the name is empty. Null after a message that says why.
std::unique_ptr<PluginHost> loadPlugin(const std::string& program) {
    juce::String error;
    std::unique_ptr<PluginHost> host = PluginHost::load(error, sampleRate);
    if (host && !program.empty() && !host->choose(program)) {
        error = listPrograms(host->getPlugin(), program);
        host.reset();
    }
    if (!host) fail(error.toStdString());
    return host;
}

bool recordSong(const std::string& program, const Song& song, Take& take) {
    ChannelHosts hosts;
    for (const int channel : channelsToPlay(song)) {
        std::unique_ptr<PluginHost> host = loadPlugin(program);
        if (!host) return false;
        hosts.add(channel, std::move(host));
    }
    record(hosts, song, take);
    return true;
}

// Without a program, it plays those that show the instrument best.
bool recordPhrases(const std::string& program, Take& take) {
    std::vector<std::string> programs = {program};
    if (program.empty())
        programs = {"Amber Tines",  "Knuckle Street", "Rosin and Rain",
                    "Elbow Grease", "Neon Heron",     "Slow Aurora"};
    for (const std::string& name : programs) {
        const std::unique_ptr<PluginHost> host = loadPlugin(name);
        if (!host) return false;
        juce::AudioPluginInstance& plugin = host->getPlugin();
        record(*host, phraseFor(plugin.getProgramName(plugin.getCurrentProgram()).toStdString()), take);
    }
    return true;
}

int recordPlugin(const std::string& program, const std::optional<Song>& song, const std::string& output) {
    const juce::ScopedJuceInitialiser_GUI juce;
    Take take;
    if (!(song ? recordSong(program, *song, take) : recordPhrases(program, take))) return 1;
    const std::string bundle = PluginHost::bundle().getFullPathName().toStdString();
    // A DAW may have the old one open, so that its file must be removed, not overwritten.
    std::printf(
        "The plug-in is %s\n"
        "DAWs find it after: mkdir -p ~/.vst3 && rm -rf ~/.vst3/Kyt-9.vst3 && cp -r \"%s\" ~/.vst3/\n",
        bundle.c_str(), bundle.c_str());
    return write(take, output);
}

}  // namespace

int main(int count, char** arguments) {
    std::string input, output, program;
    std::vector<std::string> patches;
    for (int i = 1; i < count; ++i) {
        const std::string argument = arguments[i];
        if (argument == "-o" && i + 1 < count)
            output = arguments[++i];
        else if (argument == "--program" && i + 1 < count && patches.empty())
            program = arguments[++i];
        else if (argument == "--patch" && i + 1 < count && program.empty())
            patches.push_back(arguments[++i]);
        else if (argument.starts_with("-") || !input.empty())
            return fail(usage);
        else
            input = argument;
    }
    if (output.empty())
        output = "out/" + (input.empty() ? "phrase" : std::filesystem::path(input).stem().string()) + ".wav";

    std::optional<Song> song;
    if (!input.empty()) {
        const std::string bytes = readFile(input);
        song = readMidiFile({reinterpret_cast<const uint8_t*>(bytes.data()), bytes.size()});
        if (!song) return fail(input + " can't be opened or is no MIDI file.");
    }
    if (song && song->seconds > 7200.0)
        return fail("The song is longer than two hours: a WAV file can't hold it.");
    return patches.empty() ? recordPlugin(program, song, output)
                           : recordPatches(patches, song ? *song : phraseFor(""), output);
}
