#pragma once

#include <vector>

#include "engine/instruments/granular/GrainSource.h"
#include "engine/instruments/granular/GranularVoice.h"
#include "engine/voices/H3DrexSynth.h"

namespace Zel::H3M {

namespace Property {
// Set, get: the granular synthesizer's sample, as a text relative to the content folder. The SampleFile
// parameter replaces it whenever it is applied, so also at each prepare.
inline constexpr uint32_t sampleFileName = code("smpl");
}  // namespace Property

namespace Granular {

// A polyphonic synthesizer that plays clouds of short grains from one sample. Its grains are silent until the
// first idle.
class GranularSynth final : public H3DrexSynth {
public:
    GranularSynth(kxDSP_Parent* owner, H3ProcessContext* context);

    // Message thread.
    bool prepare(H3ProcessContext* context) override;  // audio stopped
    bool setProperty(uint32_t code, const void* data, int32_t size) override;
    const void* getProperty(uint32_t code, int32_t* size) override;
    void idle() override;

    // Any thread.
    const kxParameterInfo* getParameterInfo(int32_t index) const override;
    bool hasDynamicParameterInfo(int32_t index) const override;
    bool isParameterHidden(int32_t index) const override;

private:
    void applyParameter(int32_t index, float value) override;
    void render(const AudioSlice& slice) override;
    bool postProcess(float* left, float* right, int32_t frames, bool hasSound) override;
    void onNoteOn(const H3NoteOn& note) override;
    void onController(uint8_t controller, uint8_t value) override;
    void onPitchBend(const H3Event& event) override;
    void onChannelPressure(uint8_t pressure) override;
    void onPolyPressure(uint8_t key, uint8_t pressure) override;
    void onResetAllControllers() override;
    void adoptSource();

    GrainSource source;
    std::optional<std::array<float, 3>> windowShape;  // of the window that was built last; message thread
    SharedState shared;
    std::vector<Voice> voices;
};

}  // namespace Granular
}  // namespace Zel::H3M
