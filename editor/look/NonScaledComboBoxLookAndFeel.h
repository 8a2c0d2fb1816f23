#pragma once

#include "editor/look/DrexLookAndFeel.h"

namespace Zel {

// Opens the menus of combo boxes at their normal size, however the page is scaled.
class NonScaledComboBoxLookAndFeel : public DrexLookAndFeel {
public:
    // Options for a menu at the target's screen bounds, or at the mouse when the target is null.
    static juce::PopupMenu::Options getPopupOptions(const juce::Component* target, int visibleItemId);

    juce::PopupMenu::Options getOptionsForComboBoxPopupMenu(juce::ComboBox& box, juce::Label&) override {
        return getPopupOptions(&box, box.getSelectedId());
    }
};

}  // namespace Zel
