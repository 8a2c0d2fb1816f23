#include "editor/shell/SimpleTextWindow.h"

namespace Zel {

void SimpleTextWindow::Button::paintButton(juce::Graphics& g, bool isHovered, bool isDown) {
    g.setColour(juce::Colour(isDown ? 0xff71787c : isHovered ? 0xff91989c : 0xffa1a8ac));
    g.fillRoundedRectangle(getLocalBounds().toFloat(), 4.0f);
    g.setColour(juce::Colours::lightgrey);
    g.drawText(getButtonText(), getLocalBounds(), juce::Justification::centred);
}

SimpleTextWindow::SimpleTextWindow(int width, int height) {
    constexpr int wholeWindow = 0x10000;
    constrainer.setMinimumOnscreenAmounts(wholeWindow, wholeWindow, wholeWindow, wholeWindow);
    okButton.onClick = [this] { close(); };
    addAndMakeVisible(okButton);
    setSize(width, height);
    setAlwaysOnTop(true);
}

void SimpleTextWindow::show(const juce::Component* relativeTo, bool modal) {
    addToDesktop(juce::ComponentPeer::windowIsTemporary | juce::ComponentPeer::windowHasDropShadow);
    // A window that lay off the screen would block the editor with its button out of reach.
    if (relativeTo)
        setBounds(getBounds()
                      .withCentre(relativeTo->getScreenBounds().getCentre())
                      .constrainedWithin(relativeTo->getParentMonitorArea()));
    setVisible(true);
    toFront(true);
    if (modal && !isCurrentlyModal(false)) enterModalState();
}

void SimpleTextWindow::close() {
    exitModalState(0);
    removeFromDesktop();
}

void SimpleTextWindow::paint(juce::Graphics& g) {
    const auto bounds = getLocalBounds().toFloat();
    g.setColour(juce::Colour(0xffe6e6e6));
    g.fillRoundedRectangle(bounds, 6.0f);
    g.setColour(juce::Colour(0xff555555));
    g.drawRoundedRectangle(bounds.reduced(0.5f), 6.0f, 1.0f);
    textLayout.draw(g, textArea.toFloat());
}

void SimpleTextWindow::resized() {
    auto area = getLocalBounds().reduced(30);
    textArea = area;
    okButton.setBounds(area.removeFromBottom(30));
}

void SimpleTextWindow::mouseDown(const juce::MouseEvent& event) {
    dragger.startDraggingComponent(this, event);
}

void SimpleTextWindow::mouseDrag(const juce::MouseEvent& event) {
    dragger.dragComponent(this, event, &constrainer);
}

bool SimpleTextWindow::keyPressed(const juce::KeyPress& key) {
    if (!key.isKeyCode(juce::KeyPress::escapeKey)) return false;
    close();
    return true;
}

}  // namespace Zel
