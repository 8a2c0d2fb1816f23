#pragma once

#include "editor/shell/PluginPresetComponent.h"
#include "editor/shell/ToolbarAlerts.h"
#include "plugin/facade/PluginWrapper.h"

namespace Zel {

// The toolbar's presets: keeps the selector up to date, and loads and saves what the user chooses. A load or
// a save that fails shows an alert and changes nothing. Message thread.
class ToolbarPresets final : public TypedSignalListener<void>,
                             public PluginWrapperListener,
                             private ThreadEnqueuer {
public:
    ToolbarPresets(PluginWrapper& wrapper, PluginThreadQueues& queues, ToolbarAlerts& alerts);
    ~ToolbarPresets() override;

    PluginPresetComponent& getSelector() { return selector; }
    void refillSelector() { fillPresetSelector(selector, wrapper); }

    void loadProgram(int index);  // does nothing beyond the ends of the list
    void showLoadPresetDialog();
    void showSavePresetDialog();

    // What the dialogs do with the chosen file.
    void loadFile(const juce::File& file);
    void saveFile(const juce::File& chosenFile);  // adds the extension, and asks before overwriting

private:
    void processorChanged(PluginWrapper*) override { refillSelector(); }
    void presetModifiedChanged();  // any thread
    void listPresets();

    void chooseFile(const juce::String& title, int modeFlag,
                    void (ToolbarPresets::*action)(const juce::File&));
    void writeFile(const juce::File& file);
    void reportPresetLoadResult(const juce::String& name);

    PluginWrapper& wrapper;
    AudioPluginInstanceWithPresets* const presets;  // null for a processor without presets
    ToolbarAlerts& alerts;
    PluginPresetComponent selector;
    std::unique_ptr<juce::FileChooser> chooser;
};

}  // namespace Zel
