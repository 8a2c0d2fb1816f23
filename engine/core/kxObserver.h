#pragma once

#include <cstdint>
#include <optional>

namespace Zel::H3M {

class kxDSP;

// Is notified of what happens inside a kxDSP. Most calls come from the audio thread: an observer may set
// flags or push to a ring buffer there, nothing else.
class kxObserver {
public:
    virtual ~kxObserver() = default;

    // code: see ObserverCode.
    virtual int32_t notify(kxDSP* sender, int32_t code, int32_t index, float value, void* data,
                           int32_t size) = 0;
    // Message thread.
    virtual void idle() {}
    // A value that the audio side will set when its next block begins.
    virtual std::optional<float> getPostedValue(int32_t index) const { return std::nullopt; }
};

}  // namespace Zel::H3M
