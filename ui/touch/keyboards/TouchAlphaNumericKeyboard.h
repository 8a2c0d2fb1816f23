#pragma once

#include <memory>
#include <vector>

#include "ui/touch/input/HWFocusable.h"
#include "ui/touch/keyboards/KeycapPageState.h"
#include "ui/touch/keyboards/TouchKeyboard.h"

namespace Zel {

// The text keyboard: two pages of letters and two of digits and symbols. A character key's component name is
// what it types now; the others are "Shift", "Alternate", "Space", "Backspace" and "DO IT". Touching it
// leaves the keyboard focus where it is.
class TouchAlphaNumericKeyboard : public TouchKeyboard, public HWFocusable {
public:
    using KeycapPages = Zel::KeycapPages;

    TouchAlphaNumericKeyboard();
    ~TouchAlphaNumericKeyboard() override;

    // Disables the other character keys, and the pages that have none left. An empty text allows all.
    void setAllowedCharacters(const juce::String& allowed);
    const KeycapPageState& getPageState() const { return state; }

    void paint(juce::Graphics& g) override;
    void resized() override;

private:
    class Keycap;
    class AlphaNumericKeycap;
    class AltKeycap;
    class ShiftKeycap;
    class DoItKeycap;

    void createKeycaps();
    void characterClicked(const juce::String& text);
    void shiftClicked();
    void pageChanged();

    KeycapPageState state;
    std::vector<std::unique_ptr<AlphaNumericKeycap>> characterKeys;  // in the order of the layout
    const std::unique_ptr<Keycap> altKey, shiftKey, spaceKey, backspaceKey, doItKey;
};

}  // namespace Zel
