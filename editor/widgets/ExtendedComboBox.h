#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

#include <optional>

#include "editor/style/ComboBoxStyle.h"

namespace Zel {

class RightClickListener {
public:
    virtual ~RightClickListener() = default;
    virtual void rightClicked(juce::Component* source) = 0;
};

enum class MenuSearch { TopLevel, AnyDepth };

// Returns the first sub-menu of that name, or a new one at the end of the menu. For an empty name it returns
// the menu itself.
juce::PopupMenu& findOrAddSubMenu(juce::PopupMenu& menu, const juce::String& name,
                                  MenuSearch search = MenuSearch::TopLevel);

// A combo box that shows its menu exactly as it was built: with sub-menus, and without a tick.
class ComboBoxWithSubMenus : public juce::ComboBox {
public:
    using juce::ComboBox::ComboBox;
    ~ComboBoxWithSubMenus() override;  // closes its menu

    // Creates the sub-menu if there is none of that name. An empty name adds a plain item.
    void addItemToSubMenu(const juce::String& subMenuName, const juce::String& text, int itemId);

    void showPopup() override;

protected:
    // Called when the user has picked an item from the menu. Selects it and notifies asynchronously.
    virtual void itemChosen(int itemId);

private:
    bool isMenuOpen = false;  // the base class only knows of menus that its own mouse and key handlers open
};

// The editor's combo box. It carries the drawing options that the editor's looks read.
class ExtendedComboBox : public ComboBoxWithSubMenus, public RightClickListener {
public:
    using Style = ComboBoxStyle;

    // What may be typed into a box whose name is editable.
    struct NameRestrictions {
        int maximumLength = 0;  // 0 accepts any text
        juce::String allowedCharacters;
    };

    ExtendedComboBox(const juce::String& name, Style style, juce::Colour textColour, const juce::Font& font);

    Style getStyle() const { return style; }
    const juce::Font& getFont() const { return font; }

    juce::Colour getTextColour() const { return textColour; }
    void setTextColour(juce::Colour colour);

    // The gap to the left and right of the text, in pixels.
    int getTextInset() const { return textInset; }
    void setTextInset(int pixels);

    const std::optional<NameRestrictions>& getEditableName() const { return editableName; }
    // Nothing here calls these two.
    void setEditableName(const NameRestrictions& restrictions);
    // The listener isn't owned. Without one, a right click does nothing.
    void setRightClickListener(RightClickListener* listener) { rightClickListener = listener; }

    void mouseDown(const juce::MouseEvent& event) override;
    void rightClicked(juce::Component* source) override;

private:
    const Style style;
    const juce::Font font;
    juce::Colour textColour;
    int textInset = 2;
    std::optional<NameRestrictions> editableName;
    RightClickListener* rightClickListener = nullptr;
};

}  // namespace Zel
