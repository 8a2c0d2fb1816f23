#pragma once

#include <array>
#include <chrono>
#include <optional>

#include "plugin/signals/Property.h"

namespace Zel {

enum class KeycapPages { Lowercase, Uppercase, Symbols, MoreSymbols };
inline constexpr size_t keycapPageCount = 4;

enum class ShiftState { Off, Once, Locked };

// Which page the text keyboard shows, and where its shift and alternate keys lead.
class KeycapPageState {
public:
    using Clock = std::chrono::steady_clock;

    bool isOnSymbolPage() const { return page.get() >= KeycapPages::Symbols; }
    ShiftState getShiftState() const { return shiftState; }

    bool isAvailable(KeycapPages which) const { return pageAvailable[size_t(which)]; }
    void setAvailable(KeycapPages which, bool available);  // leaves the page if it is the present one

    void setShift(ShiftState mode);        // does nothing on a symbol page
    void tapShift(Clock::time_point now);  // a quick second tap is caps lock
    void tapAlternate();

    bool canShift() const { return isAvailable(getPartnerPage()); }
    std::optional<KeycapPages> getAlternatePage() const;  // empty if the alternate key leads nowhere

    Property<KeycapPages> page{KeycapPages::Lowercase};

private:
    KeycapPages getPartnerPage() const { return KeycapPages(int(page.get()) ^ 1); }

    ShiftState shiftState = ShiftState::Off;  // the symbol pages keep it
    std::array<bool, keycapPageCount> pageAvailable{true, true, true, true};
    Clock::time_point lastShiftTapTime;
};

}  // namespace Zel
