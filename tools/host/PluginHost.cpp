#include "tools/host/PluginHost.h"

#include <algorithm>

juce::File PluginHost::bundle() {
    const juce::File library(juce::String::fromUTF8(KYT9_VST3));  // bundle/Contents/platform/library
    return library.getParentDirectory().getParentDirectory().getParentDirectory();
}

std::unique_ptr<PluginHost> PluginHost::load(juce::String& error, double sampleRate) {
    juce::VST3PluginFormat format;
    juce::OwnedArray<juce::PluginDescription> found;
    format.findAllTypesForFile(found, bundle().getFullPathName());
    if (found.isEmpty()) {
        error = bundle().getFullPathName() + " holds no plug-in.";
        return nullptr;
    }
    auto plugin = format.createInstanceFromDescription(*found[0], sampleRate, blockSize, error);
    if (!plugin) return nullptr;
    return std::unique_ptr<PluginHost>(new PluginHost(std::move(plugin), sampleRate));
}

PluginHost::PluginHost(std::unique_ptr<juce::AudioPluginInstance> loaded, double sampleRate)
    : plugin(std::move(loaded)), sampleRate(sampleRate) {
    plugin->setPlayHead(this);
    plugin->setNonRealtime(true);
    plugin->prepareToPlay(sampleRate, blockSize);
}

PluginHost::~PluginHost() {
    plugin->releaseResources();
    plugin->setPlayHead(nullptr);
}

bool PluginHost::choose(const juce::String& program) {
    for (int index = 0; index < plugin->getNumPrograms(); ++index) {
        const juce::String name = plugin->getProgramName(index);
        if (name != program && !name.endsWith("-" + program)) continue;
        plugin->setCurrentProgram(index);
        return true;
    }
    return false;
}

void PluginHost::setTiming(double beatsPerMinute, double newBeatsPerBar) {
    tempo = beatsPerMinute;
    beatsPerBar = newBeatsPerBar;
}

void PluginHost::send(uint8_t status, uint8_t data1, uint8_t data2, int offset) {
    const uint8_t message[] = {status, data1, data2};
    midi.addEvent(message, juce::MidiMessage::getMessageLengthFromFirstByte(status), offset);
}

void PluginHost::render(float* left, float* right, int frames) {
    juce::MidiBuffer block;
    for (int start = 0; start < frames; start += blockSize) {
        const int count = std::min(frames - start, blockSize);
        float* channels[] = {left + start, right + start};
        juce::AudioBuffer<float> audio(channels, 2, count);
        block.clear();
        block.addEvents(midi, start, count, -start);
        plugin->processBlock(audio, block);
        position += count;
        if (isPlaying) beats += count * tempo / (60.0 * sampleRate);
    }
    midi.clear();
}

juce::Optional<juce::AudioPlayHead::PositionInfo> PluginHost::getPosition() const {
    PositionInfo info;
    info.setTimeInSamples(position);
    info.setBpm(tempo);
    info.setTimeSignature(TimeSignature{int(beatsPerBar * 2.0 + 0.5), 8});
    info.setPpqPosition(beats);
    info.setIsPlaying(isPlaying);
    return info;
}
