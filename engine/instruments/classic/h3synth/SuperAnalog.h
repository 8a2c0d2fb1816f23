#pragma once

#include "engine/instruments/classic/h3synth/H3Synth.h"
#include "engine/instruments/classic/h3synth/SuperAnalogOscillator.h"

namespace Zel::H3M {

// A thick stack of seven detuned saws or squares for each note, through a resonant low-pass.
class SuperAnalog final : public H3Synth {
public:
    SuperAnalog(kxDSP_Parent* owner, H3ProcessContext* context);

private:
    H3SynthVoice* startVoice(const H3Event& note) override;
    void renderSource(H3SynthVoice& voice, std::span<Float4> frames, int32_t lane) override;

    const SuperAnalogOscillator::ImpulseTable& impulseTable = SuperAnalogOscillator::getImpulseTable();
};

}  // namespace Zel::H3M
