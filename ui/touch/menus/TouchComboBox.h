#pragma once

#include "ui/touch/buttons/TouchImageComponent.h"
#include "ui/touch/input/TouchControl.h"
#include "ui/touch/menus/MenuLauncher.h"
#include "ui/touch/values/NumericKeypadEntry.h"
#include "ui/touch/values/ThrottledCallScheduler.h"
#include "ui/touch/values/UIControl.h"

namespace Zel {

// Chooses one of a list of named values. A double tap or a long press opens its menu; on a control surface
// the encoder steps through the items and the number keys pick one.
class TouchComboBoxBase : public TouchControl, public TypedSignalListener<TouchComboBoxBase> {
public:
    // The first six show the header.
    enum class Style : uint8_t {
        Header,
        HeaderUnderlined,
        HeaderUnderlinedWithArrow,
        HeaderWithArrow,
        HeaderFilled,
        TwoColumns,
        Plain,
        Underlined,
        UnderlinedWithArrow,
        WithArrow,
        ValueOnly,
        Filled,
        NumberSeparated,
    };

    struct Options {
        juce::String headerText;
        bool menuViaSignal = false;  // emits menuRequested and leaves the rest to the owner
        int idOffset = 1;            // an item's id is its index plus this
        int typedNumberOffset = -1;  // an index is the typed number plus this
        float headerTextHeight = 20.0f, valueTextHeight = 34.0f;
        juce::Justification headerJustification = juce::Justification::left;
        juce::Justification valueJustification = juce::Justification::left;
        Style style = Style::HeaderUnderlinedWithArrow;  // also fixes the arrow's size and the highlight
        bool showNumber = false;
        juce::Colour numberColour = TouchPalette::white;
        bool showHeader = true;
        bool keepMenuOnClear = false;
    };

    TouchComboBoxBase(MenuLauncher& owner, const Options& options);  // the owner outlives the box
    ~TouchComboBoxBase() override;

    virtual void setSelectedIndex(int index, Notification notification) = 0;
    virtual int getSelectedIndex() const = 0;

    void setItem(int index, const juce::String& text);  // appends it
    void clearItems();
    void setSelectedText(const juce::String& text);  // renames the selected item
    juce::String getSelectedText() const { return valueLabel.getText(); }
    const std::shared_ptr<Menu>& getMenu() const { return menu; }

    void setHeaderText(const juce::String& text);
    void setStyle(Style newStyle);
    void setTextColour(juce::Colour colour) { setColour(juce::ComboBox::textColourId, colour); }
    // Nothing here calls it.
    void setStepThrottling(std::optional<float> delaySeconds) { throttleDelaySeconds = delaySeconds; }

    void openMenu();
    virtual void stepBy(int steps);  // skips disabled items
    virtual int getNumberBoxWidth() const;
    virtual juce::String getNumberText() const;

    void handleCommand(int command) override;
    void step(int direction, bool alternate) override;
    void touchDoubleTapped() override { openMenu(); }
    void touchLongPressed(bool stillInside) override;

    void paint(juce::Graphics& g) override;
    void resized() override;
    void colourChanged() override { updateValueColour(); }
    void visibilityChanged() override;
    void enablementChanged() override;
    void focusGained(FocusChangeType cause) override;
    void focusLost(FocusChangeType cause) override;

    Signal<> menuRequested, gotFocus, lostFocus;
    Property<bool> menuOpen{false};

protected:
    void refreshSelection();

private:
    int getSelectedId() const { return getSelectedIndex() + options.idOffset; }
    void selectId(int id) { setSelectedIndex(id - options.idOffset, Notification::Send); }
    void selectTypedNumber();
    void closeMenu();
    void updateKeypadDigits();

    // The looks, in TouchComboBoxLayout.cpp.
    void setUpLabels();
    void updateValueColour();
    void updateLayout();
    int getNumberWidth() const;
    int getValueTextWidth() const;
    void paintBackground(juce::Graphics& g);
    void paintNumber(juce::Graphics& g);
    void hwFocusGained() override { repaint(); }
    void hwFocusLost() override { repaint(); }

    MenuLauncher& owner;
    const Options options;
    Style style;
    const std::shared_ptr<Menu> menu;
    NumericKeypadEntry entry;

    juce::Label valueLabel, headerLabel{"headerLabel"};
    TouchDownArrowImageComponent arrow{TouchPalette::blueGrey, TouchPalette::grey18};
    TouchGesturesProcessor gestures{this, TouchGestureFlags::DoubleTap | TouchGestureFlags::LongPress};
    bool showsDisabledItem = false;

    ThrottledCallScheduler stepScheduler;
    std::optional<float> throttleDelaySeconds;
    int pendingSteps = 0;
};

// A combo box whose value is the index of the selected item.
template <class T>
class TouchComboBox : public TouchComboBoxBase, public UIControl<T> {
public:
    using TouchComboBoxBase::TouchComboBoxBase;

    void setSelectedIndex(int index, Notification notification) override {
        this->setValue(T(index), notification);
    }
    int getSelectedIndex() const override { return int(this->getValue()); }
    void valueChanged() override { refreshSelection(); }
};

}  // namespace Zel
