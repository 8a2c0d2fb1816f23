#include "ui/touch/buttons/TouchRadioButton.h"

#include "ui/touch/look/Drawing.h"
#include "ui/touch/look/TouchLookAndFeel.h"

namespace Zel {

namespace {

constexpr float radioHeaderShare = 0.309f;  // of the height of a row

}  // namespace

TouchRadioButtonBase::TouchRadioButtonBase(int columns, Style style, const juce::String& title,
                                           juce::Colour separatorColour)
    : TouchButtonContainerComponent(nullptr, true),
      columns(columns),
      style(style),
      separatorColour(separatorColour),
      headerLabel("headerLabel", title) {
    setWantsKeyboardFocus(true);
    setInterceptsMouseClicks(false, true);
    headerLabel.setColour(juce::Label::textColourId, TouchPalette::grey42);
    headerLabel.setFont(titilliumWebFont(FontStyle::SemiBold, fontHeightForCapHeight(20.0f)));
    headerLabel.setJustificationType(juce::Justification::centred);
    headerLabel.setInterceptsMouseClicks(false, false);
    if (hasHeader()) addAndMakeVisible(headerLabel);
}

TouchRadioButtonBase::~TouchRadioButtonBase() {
    for (auto& target : attachedTargets)
        if (target) target->removeMouseListener(this);
}

void TouchRadioButtonBase::addButton(std::unique_ptr<TouchDrawableToggleButton> button, int cell) {
    button->setStaysOnWhenPressed(true);
    button->disabledAlpha = 1.0f;  // the group is dimmed as a whole
    button->addMouseListener(this, false);
    buttons.push_back(std::move(button));
    place(*buttons.back(), cell);
}

void TouchRadioButtonBase::addExtraComponent(juce::Component& component, int cell) {
    place(component, cell);
}

void TouchRadioButtonBase::place(juce::Component& component, int cell) {
    const bool isFirstInCell = std::ranges::count(placed, cell, &Placed::cell) == 0;
    placed.push_back({&component, cell, isFirstInCell});
    addChildComponent(component);
    component.setVisible(isFirstInCell);
    resized();
}

void TouchRadioButtonBase::attachTouchTarget(TouchDrawableToggleButton& button, TouchTarget& target) {
    // JUCE calls the last listener first, and the button must see each event before the group does.
    target.addMouseListener(this, false);
    button.setTouchTarget(&target);
    attachedTargets.emplace_back(&target);
}

void TouchRadioButtonBase::showValue() {
    TouchDrawableToggleButton* chosen = getButtonOfValue();
    for (auto& button : buttons) {
        button->setValue(button.get() == chosen);
        if (button.get() != chosen) button->setDownLook(false);
    }
    selectButton(chosen);
}

TouchTarget* TouchRadioButtonBase::findTargetWithLeast(int (Component::*coordinate)() const) const {
    TouchTarget* least = nullptr;
    for (auto& button : buttons) {
        TouchTarget* target = button->getTouchTarget();
        if (target && (!least || (target->*coordinate)() <= (least->*coordinate)())) least = target;
    }
    return least;
}

TouchTarget* TouchRadioButtonBase::getLeftmostTouchTarget() const {
    return findTargetWithLeast(&Component::getX);
}

TouchTarget* TouchRadioButtonBase::getTopmostTouchTarget() const {
    return findTargetWithLeast(&Component::getY);
}

void TouchRadioButtonBase::paint(juce::Graphics& g) {
    if (buttons.empty() || (style != Style::Lines && style != Style::HeaderAndLines)) return;
    const auto drawLine = [&](float y, bool aboveItsEnds) {
        juce::Path path;
        TouchLookAndFeel::getFor(*this)->createHorizontalBentLine(path, g, separatorColour, 1.0f, {0.5f, y},
                                                                  {float(getWidth() - 1), y}, aboveItsEnds,
                                                                  TouchLookAndFeel::BothEnds, 5.0f, 5.0f);
    };
    const float top = hasHeader() ? std::trunc(float(buttons.front()->getHeight()) * radioHeaderShare) : 0.0f;
    drawLine(top + 0.5f, true);
    drawLine(float(getHeight()) - 0.5f, false);
}

void TouchRadioButtonBase::resized() {
    if (buttons.empty()) return;
    const int cellCount = int(std::ranges::count(placed, true, &Placed::isFirstInCell));
    const int perRow = columns > 0 ? columns : cellCount;
    const int rows = (cellCount + perRow - 1) / perRow;
    const float headerRows = hasHeader() ? radioHeaderShare : 0.0f;
    const float rowHeight = float(getHeight() - 6) / (float(rows) + headerRows);
    const float columnWidth = float(getWidth() - 6) / float(perRow);

    headerLabel.setBounds(0, 0, getWidth(), int(rowHeight / 5.0f));
    for (auto& [component, cell, isFirstInCell] : placed) {
        const juce::Rectangle<float> area(float(cell % perRow) * columnWidth + 3.0f,
                                          (float(cell / perRow) + headerRows) * rowHeight + 3.0f, columnWidth,
                                          rowHeight);
        if (component) component->setBounds(area.toNearestIntEdges());
    }
}

void TouchRadioButtonBase::mouseDown(const juce::MouseEvent& event) {
    selectButton(getButtonOfValue());
    TouchButtonContainerComponent::mouseDown(event);
    if (isShowing()) grabKeyboardFocus();
}

// The buttons follow, because their touch targets lie outside the group and must disappear with it.
void TouchRadioButtonBase::setVisible(bool shouldBeVisible) {
    for (auto& [component, cell, isFirstInCell] : placed)
        if (component) component->setVisible(shouldBeVisible && isFirstInCell);
    Component::setVisible(shouldBeVisible);
}

void TouchRadioButtonBase::enablementChanged() {
    if (isEnabled())
        for (juce::Component* child : getChildren()) child->setEnabled(true);
    setAlpha(isEnabled() ? 1.0f : TouchControl::defaultDisabledAlpha);
}

void TouchRadioButtonBase::focusGained(FocusChangeType) {
    repaint();
    focusGainedSignal.emit();
}

void TouchRadioButtonBase::focusLost(FocusChangeType) {
    repaint();
    focusLostSignal.emit();
}

}  // namespace Zel
