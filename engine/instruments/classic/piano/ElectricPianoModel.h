#pragma once

#include <atomic>
#include <vector>

#include "engine/effects/modulation/VintageTremolo.h"
#include "engine/instruments/classic/piano/PianoVoice.h"
#include "engine/instruments/common/ClassicInstrument.h"

namespace Zel::H3M {

// A model of an electric piano with tines or reeds, and its tremolo, whose depth is on the mod wheel. It
// ignores the patch's transposition and All Sound Off.
class ElectricPianoModel final : public ClassicInstrument {
public:
    ElectricPianoModel(kxDSP_Parent* owner, H3ProcessContext* context);

    bool prepare(H3ProcessContext* context) override;  // message thread, audio stopped

    // Any thread.
    bool setProperty(uint32_t code, const void* data, int32_t size) override;
    bool hasDynamicParameterInfo(int32_t index) const override;
    const kxParameterInfo* getParameterInfo(int32_t index) const override;

    // Audio thread.
    void notify(uint32_t flags, double value) override { tremolo.notify(flags, value); }
    void setParameter(int32_t index, float value) override;

private:
    bool play(const H3Event& event) override;
    void render(const AudioSlice& slice) override;

    Piano::Controls controls() const { return {*this, context->sampleRate, bendRatio, volume}; }
    int32_t polyphony() const;
    float masterGainTarget() const;
    void updateTremolo();
    void noteOn(const H3Event& event);
    void noteOff(const H3Event& event);
    void control(uint8_t controller, uint8_t value);
    void setPedal(bool down);
    void applyMasterGain(int32_t frames);

    VintageTremolo tremolo;
    std::vector<float> left, right;  // the piano alone: gain and tremolo must not reach the parts before it
    std::atomic<bool> hasMoreVoices = false;  // any thread writes; it orders nothing
    float bendRatio = 1.0f;
    float volume = 1.0f;
    float masterGain = 0.0f;  // smoothed
    bool pedalDown = false;
};

}  // namespace Zel::H3M
