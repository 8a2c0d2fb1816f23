/*
 * Combo boxes with nested menus, text colour and right-click handling. Items are filed into
 * submenus of the root menu, which showPopup() copies and shows without blocking. The choice comes
 * back later in a callback, which passes it to itemChosen() if the box still exists.
 * ExtendedComboBox builds on this with its own look and sends right clicks to a listener.
 */
#include "editor/widgets/ExtendedComboBox.h"

namespace Zel {

// An empty name stands for the menu itself, so callers needn't treat items without a submenu
// separately. With AnyDepth the search also enters nested menus, and the first match wins.
juce::PopupMenu& findOrAddSubMenu(juce::PopupMenu& menu, const juce::String& name, MenuSearch search) {
    if (name.isEmpty()) return menu;
    for (juce::PopupMenu::MenuItemIterator items(menu, search == MenuSearch::AnyDepth); items.next();)
        if (items.getItem().subMenu && items.getItem().text == name) return *items.getItem().subMenu;

    juce::PopupMenu::Item item;
    item.text = name;
    item.subMenu = std::make_unique<juce::PopupMenu>();
    // Taken before the item is moved. The move hands over the pointer, not the menu, so the
    // reference stays valid.
    juce::PopupMenu& subMenu = *item.subMenu;
    menu.addItem(std::move(item));
    return subMenu;
}

ComboBoxWithSubMenus::~ComboBoxWithSubMenus() {
    // An open menu would otherwise stay on screen without its box. This closes any other open JUCE
    // menu too.
    if (isMenuOpen) juce::PopupMenu::dismissAllActiveMenus();
}

void ComboBoxWithSubMenus::addItemToSubMenu(const juce::String& subMenuName, const juce::String& text,
                                            int itemId) {
    findOrAddSubMenu(*getRootMenu(), subMenuName, MenuSearch::AnyDepth).addItem(itemId, text);
}

void ComboBoxWithSubMenus::showPopup() {
    juce::Label* label = nullptr;
    for (juce::Component* child : getChildren())
        if (!label) label = dynamic_cast<juce::Label*>(child);
    // The look and feel needs the label to work out the menu's options, so without one no menu
    // opens.
    if (!label) return;

    isMenuOpen = true;
    // Shows a copy, so changes to the root menu don't affect one that is open.
    juce::PopupMenu menu = *getRootMenu();
    menu.setLookAndFeel(&getLookAndFeel());
    menu.showMenuAsync(getLookAndFeel().getOptionsForComboBoxPopupMenu(*this, *label),
                       [box = SafePointer(this)](int itemId) {
                           // The box may have been deleted while the menu was open.
                           if (!box) return;
                           box->isMenuOpen = false;
                           box->hidePopup();
                           // JUCE passes 0 when the menu was dismissed without a choice, and the
                           // selection then stays as it is.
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
    setWantsKeyboardFocus(false);  // the keyboard is the host's
}

void ExtendedComboBox::setTextColour(juce::Colour colour) {
    textColour = colour;
    setColour(textColourId, colour);
    repaint();
}

void ExtendedComboBox::setTextInset(int pixels) {
    textInset = pixels;
    // Called by hand, because a new inset doesn't change the size and so wouldn't cause a new
    // layout.
    resized();
}

void ExtendedComboBox::setEditableName(const NameRestrictions& restrictions) {
    // Stored before the label is created again at the end.
    editableName = restrictions;
    setEditableText(true);
    lookAndFeelChanged();  // creates the label again
}

void ExtendedComboBox::mouseDown(const juce::MouseEvent& event) {
    // A right click doesn't reach the base class, so it doesn't open the menu.
    if (event.mods.isRightButtonDown())
        rightClicked(this);
    else
        ComboBox::mouseDown(event);
}

void ExtendedComboBox::rightClicked(juce::Component*) {
    // Passes on the box itself, whichever component was clicked. Without a listener the click has
    // no effect.
    if (rightClickListener) rightClickListener->rightClicked(this);
}

}  // namespace Zel
