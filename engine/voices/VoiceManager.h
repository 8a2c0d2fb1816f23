#pragma once

#include <span>
#include <vector>

#include "engine/voices/H3DrexSynthVoiceBase.h"

namespace Zel::H3M {

// Knows which of a single H3DrexSynth's own voices are in use. It doesn't own them. Audio thread, except for
// `add`. The pool that all other instruments share is the H3VoiceManager.
class VoiceManager {
public:
    using Voice = H3DrexSynthVoiceBase;

    virtual ~VoiceManager() = default;

    void add(Voice& voice) { voices.push_back(&voice); }  // while the instrument is constructed

    virtual Voice* allocate();  // null when all are in use
    // The last active voice takes its place. A voice that isn't active is ignored.
    virtual void releaseVoice(Voice* voice);
    void reset();  // frees all

    // The quietest voice that may be stolen, of equally quiet ones the oldest; null when there is none. One
    // in its attack counts as loud, or the notes of a chord would steal each other.
    Voice* findStealCandidate(bool releasedOnly) const;

    std::span<Voice* const> active() const { return {voices.data(), activeCount}; }  // in no order
    size_t size() const { return voices.size(); }

private:
    std::vector<Voice*> voices;  // the active ones first
    size_t activeCount = 0;
};

}  // namespace Zel::H3M
