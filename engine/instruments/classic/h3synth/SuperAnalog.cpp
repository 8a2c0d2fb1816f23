/*
 * Gives each voice an oscillator of its own and renders it into a single lane, hence the 1 passed
 * to the base.
 */
#include "engine/instruments/classic/h3synth/SuperAnalog.h"

namespace Zel::H3M {

namespace {

const GeneratedTable parameters([](GeneratedTable& table) {
    H3SynthParameter::addRows(table);
    table.addData("PrivateParameterPlaceholder", 0);
});

struct OscillatorVoice : H3SynthVoice {
    SuperAnalogOscillator oscillator;
};

}  // namespace

SuperAnalog::SuperAnalog(kxDSP_Parent* owner, H3ProcessContext* context)
    : H3Synth(owner, context, parameters, 1) {}

H3SynthVoice* SuperAnalog::startVoice(const H3Event&) {
    return allocateVoice<OscillatorVoice>(0, nullptr);
}

void SuperAnalog::renderSource(H3SynthVoice& voice, std::span<Float4> frames, int32_t lane) {
    // Pitch and detune come from the voice, where modulation can move them; shape and sub are read
    // from the parameters at every call, so all voices share them.
    const SuperAnalogOscillator::Settings settings{voice.cyclesPerSample, voice.detune,
                                                   getParameter(H3SynthParameter::Shape),
                                                   getParameter(H3SynthParameter::Sub)};
    static_cast<OscillatorVoice&>(voice).oscillator.render(impulseTable, settings, frames, lane);
}

}  // namespace Zel::H3M
