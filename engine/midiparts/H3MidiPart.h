#pragma once

#include "engine/core/kxDSP.h"

namespace Zel::H3M {

class H3Patch;
struct H3PartTreeEntry;

// A part that stands above others in a patch: it passes events on to the parts below it and lets them play.
class H3MidiPart : public kxDSP {
public:
    H3MidiPart(kxDSP_Parent* owner, H3ProcessContext* context);

    // Property::partEntry gives it the parts below it. Until then it plays nothing. Audio.
    bool setProperty(uint32_t code, const void* data, int32_t size) override;
    bool handleEvent(const H3Event& event) override;
    void process(float** inputs, float** outputs, int32_t frames, int32_t* flags, int32_t offset) override;

protected:
    const H3PartTreeEntry* getEntry() const { return entry; }

private:
    H3Patch* const patch;
    const H3PartTreeEntry* entry = nullptr;  // its own place in the tree
};

}  // namespace Zel::H3M
