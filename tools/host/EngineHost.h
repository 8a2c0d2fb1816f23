#pragma once

#include <cstdint>
#include <string_view>

#include "engine/instance/H3Instance.h"

// Plays the engine without a plug-in around it, and treats it as the plug-in's processor does: keeps the
// context current, passes MIDI and the transport, permits voices and calls idle.
class EngineHost {
public:
    // Longest block that the engine is given.
    static constexpr int32_t blockSize = 512;

    // With a content root, parts get it as their content folder, and relative paths start there.
    explicit EngineHost(float sampleRate = 48000.0f, int32_t outputChannels = 2,
                        std::string_view contentRoot = {});

    // Adds a patch from its XML text. Null when that can't be read.
    Zel::H3M::H3Patch* addPatch(std::string_view state);
    // Lets all parts that are there start voices: after each change of a patch's parts.
    static void permitVoices(Zel::H3M::H3Patch& patch);
    // How many voices a permitted part has reported as started and not yet as ended.
    static int32_t getReportedVoices(const Zel::H3M::kxDSP& part);

    void setTiming(double beatsPerMinute, double beatsPerBar);
    void setPlaying(bool playing);
    void send(uint8_t status, uint8_t data1, uint8_t data2, int32_t offset = 0);
    // Any number of frames, with the calls of idle that fall into their time.
    void render(float* left, float* right, int32_t frames);
    // The audio side alone: one block of all output channels.
    void processBlock(float** outputs, int32_t frames);

    Zel::H3M::H3ProcessContext context;
    Zel::H3M::content contentManager;
    Zel::H3M::H3Instance instance;

private:
    uint32_t transport = 0;  // changes that the engine hasn't been notified of
    int32_t framesToIdle = 0;
};
