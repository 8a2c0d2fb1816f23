#include "ui/touch/connectables/overlays/TouchConnectableTextEditorOverlay.h"

#include "ui/touch/look/TouchLookAndFeel.h"

namespace Zel {

TouchConnectableTextEditorOverlay::TouchConnectableTextEditorOverlay(const BoundsData& bounds,
                                                                     const Data& data, PageAssets&,
                                                                     const ResolvedHandles& handles,
                                                                     const OverlayActionList& actions,
                                                                     OverlaySupport& support)
    : TouchConnectableOverlay(actions, support),
      ConnectableComponent(data.name, handles, bounds),
      accessor(handles.getElement(data.handleName), nullptr),
      nameRules(accessor.getNameSetterData()),
      titlebar("Rename " + accessor.getName()) {
    for (juce::Component* child : std::initializer_list<juce::Component*>{&keyboard, &field, &titlebar}) {
        child->setLookAndFeel(TouchLookAndFeel::getInstance());  // a page's own look can't draw them
        addAndMakeVisible(child);
    }
    setInterceptsMouseClicks(false, true);

    field.setText(accessor.getName());
    field.selectAll();
    if (nameRules) {
        keyboard.setAllowedCharacters(nameRules->getAllowedCharacters());
        field.setInputFilter(new NameSetterDataAdapter(*nameRules), true);
    }
    field.textEntered.connect(this, &TouchConnectableTextEditorOverlay::rename);
    field.closed.connect(this, [this] { runCloseActions(); });
}

TouchConnectableTextEditorOverlay::~TouchConnectableTextEditorOverlay() {
    field.closed.disconnect(this);  // the field may lose the focus while its siblings are destroyed
}

void TouchConnectableTextEditorOverlay::rename(juce::String newName) {
    if (nameRules && nameRules->trimsWhitespace()) newName = newName.trim();
    const BailOutChecker checker(this);
    if (!nameRules || newName.isNotEmpty() || nameRules->allowsEmptyName()) accessor.setName(newName);
    if (!checker.shouldBailOut()) runCloseActions();
}

void TouchConnectableTextEditorOverlay::resized() {
    constexpr int top = TouchOverlayTitlebar::standardHeight;
    const int width = getWidth(), height = getHeight() - top;
    const int fieldWidth = width * 852 / 1000;
    titlebar.setBounds(0, 0, width, top);
    field.setBounds((width - fieldWidth) / 2, top + height * 167 / 1000, fieldWidth, height * 154 / 1000);
    keyboard.setBounds(getLocalBounds().withTrimmedTop(top + height * 423 / 1000));
}

}  // namespace Zel
