#pragma once

#include <algorithm>
#include <vector>

#include "ui/touch/buttons/TouchButtonContainerComponent.h"

namespace Zel {

// A control with several touch targets. Both queries return null if it has none.
class TouchMultiTargettable {
public:
    virtual ~TouchMultiTargettable() = default;

    virtual TouchTarget* getLeftmostTouchTarget() const = 0;
    virtual TouchTarget* getTopmostTouchTarget() const = 0;
};

// The part of TouchRadioButton that doesn't depend on the type of its values: a grid of toggle buttons.
class TouchRadioButtonBase : public TouchButtonContainerComponent, public TouchMultiTargettable {
public:
    enum class Style { Lines, HeaderAndLines, Header, Bare };  // the lines bracket the grid

    // With 0 columns all cells lie in one row.
    TouchRadioButtonBase(int columns, Style style, const juce::String& title, juce::Colour separatorColour);
    ~TouchRadioButtonBase() override;

    // Is laid out like a button, but not owned. Nothing here calls it.
    void addExtraComponent(juce::Component& component, int cell);

    TouchTarget* getLeftmostTouchTarget() const override;
    TouchTarget* getTopmostTouchTarget() const override;

    void paint(juce::Graphics& g) override;
    void resized() override;
    bool hitTest(int x, int y) override { return isEnabled() && Component::hitTest(x, y); }
    void mouseDown(const juce::MouseEvent& event) override;
    void setVisible(bool shouldBeVisible) override;
    void visibilityChanged() override { selectButton(getButtonOfValue()); }
    void enablementChanged() override;
    void focusGained(FocusChangeType) override;
    void focusLost(FocusChangeType) override;

    Signal<> focusGainedSignal, focusLostSignal;

protected:
    void addButton(std::unique_ptr<TouchDrawableToggleButton> button, int cell);
    void attachTouchTarget(TouchDrawableToggleButton& button, TouchTarget& target);
    void showValue();
    virtual TouchDrawableToggleButton* getButtonOfValue() const = 0;

private:
    struct Placed {
        SafePointer<Component> component;
        int cell;
        bool isFirstInCell;  // the others are hidden
    };

    void dragLeftGroup() override { selectButton(getButtonOfValue()); }
    void place(juce::Component& component, int cell);
    TouchTarget* findTargetWithLeast(int (Component::*coordinate)() const) const;
    bool hasHeader() const { return style == Style::HeaderAndLines || style == Style::Header; }

    const int columns;
    const Style style;
    const juce::Colour separatorColour;
    juce::Label headerLabel;
    std::vector<std::unique_ptr<TouchDrawableToggleButton>> buttons;
    std::vector<Placed> placed;
    std::vector<SafePointer<TouchTarget>> attachedTargets;
};

// A choice of one value among several, with a button for each. A finger can slide across them.
template <class T>
class TouchRadioButton : public TouchRadioButtonBase, public UIControl<T> {
public:
    using TouchRadioButtonBase::TouchRadioButtonBase;

    // Deletes the button if the value has one already.
    void addItem(std::unique_ptr<TouchDrawableToggleButton> button, T itemValue, int cell) {
        if (getButton(itemValue)) return;
        button->clickedSignal.connect(this, &TouchRadioButton::buttonClicked, itemValue);
        button->setValue(itemValue == this->getValue());
        items.push_back({itemValue, button.get()});
        addButton(std::move(button), cell);
    }

    TouchDrawableToggleButton* getButton(const T& itemValue) const {
        const auto item = std::ranges::find(items, itemValue, &Item::value);
        return item == items.end() ? nullptr : item->button;
    }

    // The target serves the value's button, and a slide may start on it.
    void setTouchTarget(const T& itemValue, TouchTarget& target) {
        if (auto* button = getButton(itemValue)) attachTouchTarget(*button, target);
    }

    void valueChanged() override { showValue(); }

private:
    struct Item {
        T value;
        TouchDrawableToggleButton* button;
    };

    TouchDrawableToggleButton* getButtonOfValue() const override { return getButton(this->getValue()); }
    void buttonClicked(T itemValue) {
        if (itemValue != this->getValue()) this->setValue(itemValue, Notification::Send);
    }

    std::vector<Item> items;
};

}  // namespace Zel
