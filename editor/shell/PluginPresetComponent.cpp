/*
 * Lists a plug-in's programs as a menu and shows the current one in a combo box beside the arrows.
 * The text on display is composed from two stored values, the plain name and the modified flag, so
 * that either can change without the other. Item ids run on in program order across the sub-menus,
 * which is what leads from a chosen item back to its program.
 */
#include "editor/shell/PluginPresetComponent.h"

#include "editor/style/Fonts.h"
#include "plugin/facade/AudioPluginInstanceWithPresets.h"
#include "plugin/facade/PluginWrapper.h"

namespace Zel {
namespace {

// A processor without presets has programs without a bank or a category.
PresetList listPrograms(const PluginWrapper& wrapper) {
    if (const AudioPluginInstanceWithPresets* const presets = wrapper.getInstanceWithPresets())
        return presets->getPresetList();
    PresetList programs(size_t(wrapper.getNumPrograms()));
    for (size_t index = 0; index < programs.size(); ++index)
        programs[index].name = wrapper.getProgramName(int(index));
    return programs;
}

// Gives a nameless program something to click on, and the selector the same text as the menu.
juce::String displayedProgramName(const juce::String& name) {
    return name.isEmpty() ? "<?>" : name;
}

}  // namespace

PluginPresetComponent::PresetCombo::PresetCombo(PluginPresetComponent& owner)
    : ExtendedComboBox("presetCombo", Style::simple, juce::Colours::white,
                       robotoFont(FontStyle::Regular, 15.0f)),
      owner(owner) {
    // In a host, the keyboard is the host's.
    setWantsKeyboardFocus(juce::JUCEApplicationBase::isStandaloneApp());
}

void PluginPresetComponent::PresetCombo::showPopup() {
    // Has to come before the base call: a listener may replace the root menu here, and the popup
    // is then made from the new one.
    owner.menuOpens.emit();
    ExtendedComboBox::showPopup();
}

// The combo box's own stepping would lose its place as soon as the text has the modified mark.
bool PluginPresetComponent::PresetCombo::keyPressed(const juce::KeyPress& key) {
    if (key == juce::KeyPress::upKey || key == juce::KeyPress::leftKey)
        owner.upDownButton.previous.emit();
    else if (key == juce::KeyPress::downKey || key == juce::KeyPress::rightKey)
        owner.upDownButton.next.emit();
    else
        return ComboBox::keyPressed(key);
    // Consumes the arrow keys, so that neither ComboBox nor a parent component acts on them as
    // well.
    return true;
}

PluginPresetComponent::PluginPresetComponent() {
    addAndMakeVisible(upDownButton);
    addAndMakeVisible(combo);
}

void PluginPresetComponent::setPresets(juce::PopupMenu menu, const juce::String& currentName) {
    combo.clear(juce::dontSendNotification);
    *combo.getRootMenu() = std::move(menu);
    presetName = currentName;
    // Clearing the combo box has emptied its text. This writes the new name with the mark as it
    // last was.
    setModifiedMark(hasModifiedMark);
}

void PluginPresetComponent::setModifiedMark(bool isModified) {
    hasModifiedMark = isModified;
    // The mark never gets into presetName, so setting it twice still gives "Lead *" and not "Lead
    // * *".
    combo.setText(isModified ? presetName + " *" : presetName, juce::dontSendNotification);
}

void PluginPresetComponent::resized() {
    auto area = getLocalBounds();
    upDownButton.setBounds(area.removeFromLeft(24));
    combo.setBounds(area);
}

juce::PopupMenu buildPresetMenu(const PluginWrapper& wrapper) {
    juce::PopupMenu menu;
    int itemId = 0;
    for (const PresetListEntry& preset : listPrograms(wrapper))
        findOrAddSubMenu(findOrAddSubMenu(menu, preset.bank), preset.category)
            .addItem(++itemId, displayedProgramName(preset.name));
    // This entry is disabled, so its id never reaches itemChosen.
    if (itemId == 0) menu.addItem(-1, "(no presets available)", false);
    return menu;
}

void fillPresetSelector(PluginPresetComponent& selector, const PluginWrapper& wrapper) {
    selector.setPresets(buildPresetMenu(wrapper),
                        displayedProgramName(wrapper.getProgramName(wrapper.getCurrentProgram())));
    // Comes second, because setPresets shows the mark of the previous program.
    selector.setModifiedMark(wrapper.presetModified.get());
}

}  // namespace Zel
