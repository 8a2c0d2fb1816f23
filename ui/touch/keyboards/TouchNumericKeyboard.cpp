/*
 * Turns taps on sixteen keys, and hardware commands, into the keyboard's signals. A digit key's
 * click goes through digitClicked to characterTyped, while the other keys pass theirs straight to
 * the signal given to addKey. The constructor has to fill every slot of keys before it adds them
 * as children and ties two of them to applyEnabled and toggleSignEnabled. The layout works in
 * whole pixels, with touch cells that together cover the keyboard.
 */
#include "ui/touch/keyboards/TouchNumericKeyboard.h"

#include "ui/touch/input/TouchControl.h"
#include "ui/touch/look/TouchImages.h"

namespace Zel {

// A key of the keypad. It emits its name, and is dimmed while disabled.
class TouchNumericKeyboard::AlphaNumericButtonBase : public BasicButtonBase {
public:
    using BasicButtonBase::BasicButtonBase;

    void enablementChanged() override {
        BasicButtonBase::enablementChanged();
        setAlpha(isEnabled() ? 1.0f : TouchControl::defaultDisabledAlpha);
        // A disabled key lets the mouse through to whatever lies behind it.
        setInterceptsMouseClicks(isEnabled(), isEnabled());
    }

private:
    // The name is also the payload: digitClicked takes its character from it, so renaming a digit
    // key changes what it types.
    void handleClick() override { clicked.emit(getName()); }
};

class TouchNumericKeyboard::AlphaNumericButton final : public AlphaNumericButtonBase {
public:
    using AlphaNumericButtonBase::AlphaNumericButtonBase;

private:
    void paintKey(juce::Graphics& g, TouchLookAndFeel& look, juce::Rectangle<float> area) override {
        look.drawKeyboardButtonBackground(area, g, isDown());
        look.drawKeyboardButtonText(area, g, getName());
    }
};

class TouchNumericKeyboard::ImageButton final : public AlphaNumericButtonBase {
public:
    ImageButton(const juce::String& name, TouchImage picture)
        : AlphaNumericButtonBase(name), image(touchImage(picture)) {}

private:
    void paintKey(juce::Graphics& g, TouchLookAndFeel& look, juce::Rectangle<float> area) override {
        look.drawKeyboardButtonBackground(area, g, isDown());
        look.drawKeyboardButtonImage(getLocalBounds(), g, image);
    }

    const juce::Image image;
};

class TouchNumericKeyboard::ApplyButton final : public AlphaNumericButtonBase {
public:
    ApplyButton() : AlphaNumericButtonBase("APPLY") {}

private:
    void paintKey(juce::Graphics& g, TouchLookAndFeel& look, juce::Rectangle<float> area) override {
        look.drawApplyButton(area, g, getName(), isDown());
    }
};

class TouchNumericKeyboard::DoItButton final : public AlphaNumericButtonBase {
public:
    DoItButton() : AlphaNumericButtonBase("DO IT") {}

private:
    void paintKey(juce::Graphics& g, TouchLookAndFeel& look, juce::Rectangle<float> area) override {
        look.drawDoItButton(area, g, getName(), isDown());
    }
};

TouchNumericKeyboard::TouchNumericKeyboard() {
    setOpaque(true);
    for (size_t digit = 0; digit <= 9; ++digit) {
        keys[digit] = std::make_unique<AlphaNumericButton>(juce::String(digit));
        keys[digit]->clicked.connect(this, &TouchNumericKeyboard::digitClicked);
    }
    // The lambda keeps a reference to the signal, which must outlive the button. Both belong to
    // this keyboard, whose keys are destroyed first.
    const auto addKey = [this](Key key, std::unique_ptr<BasicButtonBase> button, Signal<>& signal) {
        button->clicked.connect(this, [&signal] { signal.emit(); });
        keys[key] = std::move(button);
    };
    addKey(Back, std::make_unique<ImageButton>("BACK", TouchImage::Backspace), backspacePressed);
    addKey(TimesTwo, std::make_unique<ImageButton>("* 2", TouchImage::TimesTwo), timesTwoPressed);
    addKey(DivideByTwo, std::make_unique<ImageButton>("/ 2", TouchImage::DivideByTwo), divideByTwoPressed);
    addKey(ToggleSign, std::make_unique<ImageButton>("-/+", TouchImage::PlusMinus), toggleSignPressed);
    addKey(Apply, std::make_unique<ApplyButton>(), applyPressed);
    addKey(DoIt, std::make_unique<DoItButton>(), doItPressed);
    for (auto& key : keys) key->addTo(*this);

    // The callbacks dereference these two keys, which must therefore exist by now.
    applyEnabled.connectAndCall(this, [this](bool enabled) { keys[Apply]->setEnabled(enabled); });
    toggleSignEnabled.connectAndCall(this, [this](bool enabled) { keys[ToggleSign]->setEnabled(enabled); });
}

TouchNumericKeyboard::~TouchNumericKeyboard() = default;

void TouchNumericKeyboard::digitClicked(const juce::String& name) {
    // A listener may delete the keyboard while the character is typed, so this is checked before
    // any member is used again. JUCE expects a component that grabs the focus to be showing.
    const SafePointer<Component> alive(this);
    typeCharacter(name[0]);
    if (alive && isShowing()) grabKeyboardFocus();
}

void TouchNumericKeyboard::handleCommand(int command) {
    // This needs the digit commands to be numbered 0 to 9: command 7 gives '0' + 7, the character
    // 7.
    if (HWCommand::isDigit(command))
        typeCharacter(juce::juce_wchar('0' + command));
    else if (command == HWCommand::toggleSign)
        toggleSignPressed.emit();
    else if (command == HWCommand::enter)
        pressDoIt();
}

void TouchNumericKeyboard::paint(juce::Graphics& g) {
    if (auto* look = findTouchLook(*this)) look->drawNumericKeyboardBackground(getLocalBounds().toFloat(), g);
}

// The edges of the cells lie halfway between neighbouring keys.
void TouchNumericKeyboard::resized() {
    // Sizes are thousandths of the width or height, rounded down. At 1000 by 1800 the keys are 258
    // square, the columns start at 87, 376 and 665, and rows 0 to 4 start at 48, 343, 638, 933 and
    // 1228. The side follows the width alone; the height changes only the gaps between these rows
    // and their start.
    const int w = getWidth(), h = getHeight();
    const int side = w * 258 / 1000, gapX = w * 31 / 1000, gapY = h * 21 / 1000, confirmY = h * 888 / 1000;
    const auto keyX = [&](int column) { return w * 87 / 1000 + column * (side + gapX); };
    const auto keyY = [&](int row) { return row == 5 ? confirmY : h * 27 / 1000 + row * (side + gapY); };
    // Column 3 stands for the right edge. At width 1000 the boundary between columns 0 and 1 is
    // (87 + 258 + 376) / 2 = 360.
    const auto cellX = [&](int column) {
        return column == 0 ? 0 : column == 3 ? w : (keyX(column - 1) + side + keyX(column)) / 2;
    };
    const auto cellY = [&](int row) {
        return row == 0 ? 0 : row == 6 ? h : (keyY(row - 1) + side + keyY(row)) / 2;
    };
    const auto place = [&](int key, juce::Rectangle<int> bounds, int row, int cellLeft, int cellRight) {
        keys[size_t(key)]->setBounds(bounds.withY(keyY(row)));
        keys[size_t(key)]->setCell({cellLeft, cellY(row), cellRight - cellLeft, cellY(row + 1) - cellY(row)});
    };

    // A digit is its own index in keys, so digits and Key values can share this table.
    constexpr int grid[4][3] = {{7, 8, 9}, {4, 5, 6}, {1, 2, 3}, {ToggleSign, 0, Back}};
    for (int row = 0; row < 4; ++row)
        for (int column = 0; column < 3; ++column)
            place(grid[row][column], {keyX(column), 0, side, side}, row, cellX(column), cellX(column + 1));
    // This row has no middle key, so its two cells meet at half the width.
    place(DivideByTwo, {keyX(0), 0, side, side}, 4, 0, w / 2);
    place(TimesTwo, {keyX(2), 0, side, side}, 4, w / 2, w);
    place(Apply, {keyX(0), 0, w * 385 / 1000, h * 8 / 100}, 5, 0, w / 2);
    place(DoIt, {w * 517 / 1000, 0, w * 385 / 1000, h * 8 / 100}, 5, w / 2, w);
}

}  // namespace Zel
