#pragma once

#include <string_view>

#include "engine/instance/H3Instance.h"
#include "plugin/facade/AudioPluginInstanceWithPresets.h"

namespace Zel {

// An instrument that is one patch of the engine: gives it the host's MIDI, transport and audio buffers.
class H3DREXSynthBase : public AudioPluginInstanceWithPresets {
public:
    ~H3DREXSynthBase() override;

    bool isBusesLayoutSupported(const BusesLayout& layout) const override;
    bool acceptsMidi() const override { return true; }
    bool producesMidi() const override { return false; }
    double getTailLengthSeconds() const override { return 30.0; }  // of long reverbs

protected:
    explicit H3DREXSynthBase(std::string_view patchState);

    // The audio side does nothing meanwhile.
    void prepareEngine(double sampleRate, int blockSize);
    // Plays one block into the first two channels, which it overwrites. Audio side.
    void render(juce::AudioBuffer<float>& audio, const juce::MidiBuffer& midi);
    void silenceNotes();  // at once; audio side
    // Keeps the MIDI of a block that can't be rendered for the next one. False when there is too much of it:
    // then none is kept. Audio side, or whoever is to become it.
    bool delay(const juce::MidiBuffer& midi);

    H3M::H3ProcessContext context;
    H3M::H3Instance engine;
    H3M::H3Patch* const patch;  // in the engine

private:
    static constexpr int delayedBytes = 16384;

    void followHost();

    juce::MidiBufferIterator sendMidi(juce::MidiBufferIterator event, juce::MidiBufferIterator end, int start,
                                      int stop);

    juce::MidiBuffer delayed;  // audio
};

}  // namespace Zel
