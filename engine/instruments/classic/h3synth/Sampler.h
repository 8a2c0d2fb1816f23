#pragma once

#include "engine/instruments/classic/h3synth/H3Synth.h"
#include "engine/instruments/common/ReplaceableContent.h"

namespace Zel::H3M {

// Plays the sample map that its "Content" names through a stereo low-pass. A note's speed is fixed at its
// start: bend, glide and pitch modulation move only the filter.
class Sampler final : public H3Synth {
public:
    Sampler(kxDSP_Parent* owner, H3ProcessContext* context);

    // Message thread. Notes that sound keep the map that they started with.
    bool setProperty(uint32_t code, const void* data, int32_t size) override;
    const void* getProperty(uint32_t code, int32_t* size) override;

private:
    void render(const AudioSlice& slice) override;
    H3SynthVoice* startVoice(const H3Event& note) override;
    void renderSource(H3SynthVoice& voice, std::span<Float4> frames, int32_t lane) override;
    bool hasSourceEnded(const H3SynthVoice& voice) const override;

    ReplaceableContent map;
};

}  // namespace Zel::H3M
