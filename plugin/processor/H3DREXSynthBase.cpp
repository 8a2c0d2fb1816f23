#include "plugin/processor/H3DREXSynthBase.h"

#include <algorithm>
#include <climits>
#include <cmath>

#include "plugin/facade/ContentFolders.h"

namespace Zel {

using namespace H3M;

namespace {

constexpr int longestSlice = 1024;  // frames that the engine renders at a time

// A host that reports more beats is wrong, and sweeps that follow the song are not made for it.
constexpr double longestSong = 1e7;

// Patches and instruments name files by their place in the content folder. The engine's content manager must
// know it from the start.
H3ProcessContext* withContentPaths(H3ProcessContext* context) {
    setPathHandlerFactory([]() -> std::unique_ptr<H3PathHandler> {
        return std::make_unique<FolderPathHandler>(contentRoot().getFullPathName().toStdString());
    });
    return context;
}

}  // namespace

H3DREXSynthBase::H3DREXSynthBase(std::string_view patchState)
    : AudioPluginInstanceWithPresets(
          BusesProperties().withOutput("Output", juce::AudioChannelSet::stereo(), true)),
      engine(withContentPaths(&context)),
      patch(engine.addPatch(engine.loadPatchFromMemory(patchState))) {
    delayed.ensureSize(delayedBytes);
    const std::string folder = contentRoot().getFullPathName().toStdString();
    for (int32_t part = 0; part < patch->getPartCount(); ++part)
        patch->getPartDsp(part)->setProperty(Property::contentFolder, folder.c_str(),
                                             int32_t(folder.size()) + 1);
}

H3DREXSynthBase::~H3DREXSynthBase() = default;

bool H3DREXSynthBase::isBusesLayoutSupported(const BusesLayout& layout) const {
    return layout.inputBuses.isEmpty() && layout.getMainOutputChannelSet() == juce::AudioChannelSet::stereo();
}

void H3DREXSynthBase::prepareEngine(double sampleRate, int blockSize) {
    context.blockSize = std::max(1, blockSize);
    context.setSampleRate(float(sampleRate));
    engine.prepare(&context);
}

bool H3DREXSynthBase::delay(const juce::MidiBuffer& midi) {
    constexpr int largestHeader = 8;
    for (const juce::MidiMessageMetadata message : midi) {
        if (message.numBytes > 3) continue;
        if (delayed.data.size() + largestHeader + message.numBytes > delayedBytes) {
            delayed.clear();
            return false;
        }
        delayed.addEvent(message.data, message.numBytes, 0);
    }
    return true;
}

void H3DREXSynthBase::render(juce::AudioBuffer<float>& audio, const juce::MidiBuffer& midi) {
    followHost();
    sendMidi(delayed.begin(), delayed.end(), 0, INT_MAX);
    delayed.clear();
    const int frames = audio.getNumSamples();
    const int slice = std::min(longestSlice, context.blockSize);
    auto event = midi.begin();
    for (int start = 0; start < frames; start += slice) {
        const int count = std::min(slice, frames - start);
        const bool isLast = start + count == frames;
        event = sendMidi(event, midi.end(), start, isLast ? INT_MAX : start + count);
        float* outputs[] = {audio.getWritePointer(0, start), audio.getWritePointer(1, start)};
        int32_t flags = ProcessFlag::inputSilent | ProcessFlag::outputSilent | ProcessFlag::outputsInvalid;
        engine.process(nullptr, outputs, count, &flags, 0);
    }
    if (frames == 0) sendMidi(event, midi.end(), 0, INT_MAX);
}

juce::MidiBufferIterator H3DREXSynthBase::sendMidi(juce::MidiBufferIterator event,
                                                   juce::MidiBufferIterator end, int start, int stop) {
    for (; event != end && (*event).samplePosition < stop; ++event) {
        const juce::MidiMessageMetadata message = *event;
        if (message.numBytes > 3 || message.data[0] >= 0xF0) continue;
        const auto byte = [&](int index) {
            return index < message.numBytes ? message.data[index] : uint8_t(0);
        };
        engine.handleEvent(MidiRecord::at(message.samplePosition - start, byte(0), byte(1), byte(2)));
    }
    return event;
}

// The bend wheel returns by itself, and so does the pressure of the keys. The modulation wheel and the
// expression pedal stay where they are, and hosts don't send them again. But exports of a song must not
// depend on where they were left.
void H3DREXSynthBase::silenceNotes() {
    constexpr uint8_t allSoundOff = 120, resetControllers = 121;
    for (uint8_t channel = 0; channel < 16; ++channel) {
        if (isNonRealtime()) engine.handleEvent(MidiRecord::at(0, 0xB0 | channel, resetControllers, 0));
        engine.handleEvent(MidiRecord::at(0, 0xB0 | channel, allSoundOff, 0));
        engine.handleEvent(MidiRecord::at(0, 0xD0 | channel, 0, 0));
        engine.handleEvent(MidiRecord::at(0, 0xE0 | channel, 0, 64));
    }
}

void H3DREXSynthBase::followHost() {
    const juce::AudioPlayHead* const playHead = getPlayHead();
    const auto position = playHead ? playHead->getPosition() : juce::nullopt;
    if (!position) return;

    uint32_t changes = 0;
    double jump = 0.0;
    const bool isPlaying = position->getIsPlaying();
    if (isPlaying != context.playing) changes |= isPlaying ? Transport::started : Transport::stopped;
    context.playing = isPlaying;

    const double tempo = position->getBpm().orFallback(0.0);
    if (tempo > 0.0 && context.setTempo(tempo)) changes |= Transport::tempoChanged;

    if (const auto meter = position->getTimeSignature();
        meter && meter->numerator > 0 && meter->denominator > 0 &&
        context.setBeatsPerBar(4.0 / meter->denominator * meter->numerator))
        changes |= Transport::meterChanged;

    if (const auto beats = position->getPpqPosition(); isPlaying && beats && std::abs(*beats) < longestSong) {
        jump = *beats - context.position;
        if (std::abs(jump) > 0.1) changes |= Transport::jumped;
        context.setPosition(*beats);
    }
    if (changes != 0) engine.notify(changes, jump);
}

}  // namespace Zel
