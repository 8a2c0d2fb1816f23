#include "editor/widgets/ExtendedComboBox.h"

namespace Zel {

void ComboBoxWithSubMenus::addItemToSubMenu(const juce::String& subMenuName, const juce::String& text,
                                            int itemId) {
    if (subMenuName.isEmpty()) {
        addItem(text, itemId);
        return;
    }
    for (juce::PopupMenu::MenuItemIterator items(*getRootMenu(), true); items.next();) {
        const juce::PopupMenu::Item& item = items.getItem();
        if (item.subMenu && item.text == subMenuName) {
            item.subMenu->addItem(itemId, text);
            return;
        }
    }
    juce::PopupMenu subMenu;
    subMenu.addItem(itemId, text);
    getRootMenu()->addSubMenu(subMenuName, subMenu);
}

void ComboBoxWithSubMenus::showPopup() {
    juce::Label* label = nullptr;
    for (juce::Component* child : getChildren())
        if (!label) label = dynamic_cast<juce::Label*>(child);
    if (!label) return;

    juce::PopupMenu menu = *getRootMenu();
    menu.setLookAndFeel(&getLookAndFeel());
    menu.showMenuAsync(getLookAndFeel().getOptionsForComboBoxPopupMenu(*this, *label),
                       [box = SafePointer(this)](int itemId) {
                           if (!box) return;
                           box->hidePopup();
                           if (itemId != 0) box->itemChosen(itemId);
                       });
}

void ComboBoxWithSubMenus::itemChosen(int itemId) {
    setSelectedId(itemId, juce::sendNotificationAsync);
}

ExtendedComboBox::ExtendedComboBox(const juce::String& name, Style style, juce::Colour textColour,
                                   const juce::Font& font)
    : ComboBoxWithSubMenus(name), style(style), font(font), textColour(textColour) {
    setColour(textColourId, textColour);
    setColour(arrowColourId, textColour);
    setColour(backgroundColourId, juce::Colour(40, 40, 43));
}

void ExtendedComboBox::setTextColour(juce::Colour colour) {
    textColour = colour;
    setColour(textColourId, colour);
    repaint();
}

void ExtendedComboBox::setTextInset(int pixels) {
    textInset = pixels;
    resized();
}

void ExtendedComboBox::setEditableName(const NameRestrictions& restrictions) {
    editableName = restrictions;
    setEditableText(true);
    lookAndFeelChanged();  // creates the label again
}

void ExtendedComboBox::mouseDown(const juce::MouseEvent& event) {
    if (event.mods.isRightButtonDown())
        rightClicked(this);
    else
        ComboBox::mouseDown(event);
}

void ExtendedComboBox::rightClicked(juce::Component*) {
    if (rightClickListener) rightClickListener->rightClicked(this);
}

}  // namespace Zel
