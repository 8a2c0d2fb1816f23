#pragma once

#include <array>
#include <memory>

#include "ui/touch/input/HWFocusable.h"
#include "ui/touch/keyboards/TouchKeyboard.h"

namespace Zel {

// The keypad of the numeric editors. Its keys have the component names "0" to "9", "BACK", "* 2", "/ 2",
// "-/+", "APPLY" and "DO IT".
class TouchNumericKeyboard : public TouchKeyboard, public HWFocusable {
public:
    TouchNumericKeyboard();
    ~TouchNumericKeyboard() override;

    void handleCommand(int command) override;  // also for keys that are disabled
    void paint(juce::Graphics& g) override;
    void resized() override;

    Signal<> timesTwoPressed, divideByTwoPressed, toggleSignPressed;
    Property<bool> applyEnabled{false}, toggleSignEnabled{false};

private:
    class AlphaNumericButtonBase;
    class AlphaNumericButton;
    class ImageButton;
    class ApplyButton;
    class DoItButton;

    enum Key { Back = 10, TimesTwo, DivideByTwo, ToggleSign, Apply, DoIt, keyCount };  // after the digits

    void digitClicked(const juce::String& name);

    std::array<std::unique_ptr<BasicButtonBase>, keyCount> keys;
};

}  // namespace Zel
