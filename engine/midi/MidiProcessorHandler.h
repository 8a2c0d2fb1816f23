#pragma once

#include <cstdint>

#include "engine/core/H3ProcessContext.h"

namespace Zel::H3M::Midi {

// The instrument, as its arpeggiator and its step sequencer see it. Offsets are samples into the block that
// is rendered next. Audio thread.
class MidiProcessorHandler {
public:
    virtual void noteOn(int32_t note, int32_t velocity, int32_t offset) = 0;
    virtual void noteOff(int32_t note, int32_t offset) = 0;
    virtual const H3ProcessContext& getProcessContext() const = 0;

protected:
    ~MidiProcessorHandler() = default;
};

}  // namespace Zel::H3M::Midi
