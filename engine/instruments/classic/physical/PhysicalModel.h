#pragma once

#include "engine/instruments/common/ReplaceableContent.h"
#include "engine/samples/RealtimeBufferCache.h"
#include "engine/voices/H3VoiceUser.h"
#include "engine/voices/Instrument.h"

namespace Zel::H3M {

// Plucked strings: a sample of the map that "Content" names excites a tuned delay line with losses. It plays
// the keys as they come, without transposition or bend.
class PhysicalModel final : public Instrument, public H3VoiceUser {
public:
    PhysicalModel(kxDSP_Parent* owner, H3ProcessContext* context);
    ~PhysicalModel() override { releaseVoices(); }

    // Message thread.
    bool setProperty(uint32_t code, const void* data, int32_t size) override;
    const void* getProperty(uint32_t code, int32_t* size) override;
    bool prepare(H3ProcessContext* context) override;  // audio stopped
    void idle() override;

    // Audio thread.
    void releaseVoices() override;
    void voiceReclaimed(H3Voice* voice, Declick* target) override;
    void stealVoice(H3Voice* voice, Declick* target) override;

private:
    struct Voice;

    bool play(const H3Event& event) override;
    void render(const AudioSlice& slice) override;
    void startVoice(const H3Event& note);
    void returnBuffer(Voice& voice);
    void endVoice(Voice& voice);

    RealtimeBufferCache delayLines;
    ReplaceableContent map;
};

}  // namespace Zel::H3M
