#include "ui/touch/keyboards/KeycapPageState.h"

namespace Zel {

void KeycapPageState::setAvailable(KeycapPages which, bool available) {
    pageAvailable[size_t(which)] = available;
    if (available || which != page.get()) return;
    for (size_t other = keycapPageCount; other-- > 0;)
        if (pageAvailable[other]) return page.set(KeycapPages(other));
}

void KeycapPageState::setShift(ShiftState mode) {
    const auto destination = mode == ShiftState::Off ? KeycapPages::Lowercase : KeycapPages::Uppercase;
    if (isOnSymbolPage() || !isAvailable(destination)) return;
    shiftState = mode;
    page.set(destination);
}

void KeycapPageState::tapShift(Clock::time_point now) {
    if (isOnSymbolPage()) {
        if (canShift()) page.set(getPartnerPage());
        return;
    }
    const auto sincePrevious = now - std::exchange(lastShiftTapTime, now);
    if (sincePrevious > Clock::duration::zero() && sincePrevious < std::chrono::milliseconds(200))
        setShift(ShiftState::Locked);
    else
        setShift(shiftState == ShiftState::Off ? ShiftState::Once : ShiftState::Off);
}

std::optional<KeycapPages> KeycapPageState::getAlternatePage() const {
    using enum KeycapPages;
    std::array choices{Symbols, MoreSymbols};
    if (isOnSymbolPage())
        choices = shiftState == ShiftState::Off ? std::array{Lowercase, Uppercase}
                                                : std::array{Uppercase, Lowercase};
    for (const KeycapPages choice : choices)
        if (isAvailable(choice)) return choice;
    return std::nullopt;
}

void KeycapPageState::tapAlternate() {
    if (const auto destination = getAlternatePage()) page.set(*destination);
}

}  // namespace Zel
