#pragma once

#include <juce_audio_processors/juce_audio_processors.h>

#include <memory>

// Loads the built VST3 bundle and treats it as a DAW does: plays it, sends it MIDI, the tempo and the
// transport, and renders faster than real time.
class PluginHost final : private juce::AudioPlayHead {
public:
    static constexpr int blockSize = 256;
    static juce::File bundle();

    // Null when the bundle can't be loaded: error says why. The caller's thread is the message thread.
    static std::unique_ptr<PluginHost> load(juce::String& error, double sampleRate = 48000.0);
    ~PluginHost() override;

    juce::AudioPluginInstance& getPlugin() { return *plugin; }
    // Chooses a program by its name, with or without its categories. False when there is none of that name.
    bool choose(const juce::String& program);

    void setTiming(double beatsPerMinute, double beatsPerBar);
    void setPlaying(bool nowPlaying) { isPlaying = nowPlaying; }
    // The offset counts from the next frame to be rendered.
    void send(uint8_t status, uint8_t data1, uint8_t data2, int offset = 0);
    void render(float* left, float* right, int frames);

private:
    PluginHost(std::unique_ptr<juce::AudioPluginInstance> plugin, double sampleRate);
    juce::Optional<PositionInfo> getPosition() const override;

    const std::unique_ptr<juce::AudioPluginInstance> plugin;
    const double sampleRate;
    juce::MidiBuffer midi;

    bool isPlaying = false;
    double tempo = 120.0;
    double beatsPerBar = 4.0;
    double beats = 0.0;
    juce::int64 position = 0;  // frames
};
