#pragma once

#include "editor/shell/UpDownButton.h"
#include "editor/widgets/ExtendedComboBox.h"

namespace Zel {

class PluginWrapper;

// The preset selector: the current preset's name, a menu of all presets, and arrows to its neighbours. It
// only reports what the user picks; what it shows changes when its owner says so.
class PluginPresetComponent final : public juce::Component {
public:
    PluginPresetComponent();

    // The ids of the menu's items are program indices plus one.
    void setPresets(juce::PopupMenu menu, const juce::String& currentName);
    // Adds " *" to the name, or removes it.
    void setModifiedMark(bool isModified);

    void resized() override;

    UpDownButton upDownButton;
    Signal<> menuOpens;         // the last moment to call setPresets
    Signal<int> programChosen;  // also emitted for the program that is shown

private:
    class PresetCombo final : public ExtendedComboBox {
    public:
        explicit PresetCombo(PluginPresetComponent& owner);
        bool keyPressed(const juce::KeyPress& key) override;
        void showPopup() override;

    private:
        void itemChosen(int itemId) override { owner.programChosen.emit(itemId - 1); }

        PluginPresetComponent& owner;
    };

    PresetCombo combo{*this};
    juce::String presetName;
    bool hasModifiedMark = false;
};

// The programs of the plug-in, in sub-menus by bank and category when they are presets.
juce::PopupMenu buildPresetMenu(const PluginWrapper& wrapper);

// Makes the selector show the plug-in's programs, its current one, and whether that was edited.
void fillPresetSelector(PluginPresetComponent& selector, const PluginWrapper& wrapper);

}  // namespace Zel
