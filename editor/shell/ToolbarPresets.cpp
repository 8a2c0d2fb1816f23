#include "editor/shell/ToolbarPresets.h"

#include "plugin/facade/AudioPluginInstanceWithPresets.h"
#include "plugin/facade/ContentFolders.h"

namespace Zel {

namespace {

juce::TextEditor* findTextEditor(juce::Component& parent) {
    for (juce::Component* child : parent.getChildren()) {
        if (auto* editor = dynamic_cast<juce::TextEditor*>(child)) return editor;
        if (auto* editor = findTextEditor(*child)) return editor;
    }
    return nullptr;
}

// Where the desktop has no file dialog, JUCE shows its own, and nothing in it would take what is typed.
void letFileNameBeTyped() {
    auto* const dialog =
        dynamic_cast<juce::FileChooserDialogBox*>(juce::Component::getCurrentlyModalComponent());
    juce::TextEditor* const fileName = dialog ? findTextEditor(*dialog) : nullptr;
    if (!fileName) return;
    dialog->setWantsKeyboardFocus(false);
    // JUCE 8 gives the focus while the window is still a pixel large, and the buttons lie above all else.
    for (juce::Component* part = fileName; part != dialog; part = part->getParentComponent())
        part->setExplicitFocusOrder(1);
}

}  // namespace

ToolbarPresets::ToolbarPresets(PluginWrapper& facade, PluginThreadQueues& queues, ToolbarAlerts& alerts)
    : ThreadEnqueuer(&queues), wrapper(facade), presets(facade.getInstanceWithPresets()), alerts(alerts) {
    selector.menuOpens.connect(this, &ToolbarPresets::listPresets);
    selector.programChosen.connect(this, &ToolbarPresets::loadProgram);
    selector.upDownButton.previous.connect(this, [this] { loadProgram(wrapper.getCurrentProgram() - 1); });
    selector.upDownButton.next.connect(this, [this] { loadProgram(wrapper.getCurrentProgram() + 1); });
    wrapper.presetModified.connect(this, &ToolbarPresets::presetModifiedChanged);
    wrapper.addListener(this);
    refillSelector();
}

ToolbarPresets::~ToolbarPresets() {
    wrapper.removeListener(this);
    wrapper.presetModified.disconnect(this);
    cancelCalls();
}

void ToolbarPresets::presetModifiedChanged() {
    callOnMessageThread([this] { selector.setModifiedMark(wrapper.presetModified.get()); });
}

// Another instance may have saved some.
void ToolbarPresets::listPresets() {
    if (presets) presets->refreshPresetList();
    refillSelector();
}

void ToolbarPresets::loadProgram(int index) {
    if (!presets || !juce::isPositiveAndBelow(index, wrapper.getNumPrograms())) return;
    if (presets->presetFileExists(index)) {
        wrapper.setCurrentProgram(index);
        reportPresetLoadResult(presets->getPresetName(index));
    } else {
        presets->refreshPresetList();
        alerts.showMessage("Load Error", "Preset file no longer exists.");
    }
    refillSelector();
}

void ToolbarPresets::loadFile(const juce::File& file) {
    if (!presets) return;
    presets->loadPreset(file);
    reportPresetLoadResult(file.getFileName());
    refillSelector();
}

// A load that worked clears the modified mark; one that failed shows why.
void ToolbarPresets::reportPresetLoadResult(const juce::String& name) {
    const LoadStatus status = presets->getLastLoadResult();
    if (status == LoadStatus::Valid)
        wrapper.presetModified.set(false);
    else
        alerts.showMessage("Load Error",
                           "Unable to load preset " + name + "\nError: " + getLoadStatusText(status));
}

// Not every file chooser adds the extension, so the question about overwriting can't be left to it.
void ToolbarPresets::saveFile(const juce::File& chosenFile) {
    const juce::File file =
        chosenFile.hasFileExtension(".xpl") ? chosenFile : juce::File(chosenFile.getFullPathName() + ".xpl");
    if (file.existsAsFile())
        alerts.confirm("Save Preset", file.getFileName() + " already exists. Do you want to overwrite it?",
                       "Overwrite", [this, file] { writeFile(file); });
    else
        writeFile(file);
}

void ToolbarPresets::writeFile(const juce::File& file) {
    juce::MemoryBlock state;
    wrapper.getProcessor()->getStateInformation(state);
    const juce::String name = file.getFileNameWithoutExtension();
    const PresetWriteResult result =
        writePresetFile(file, {static_cast<const uint8_t*>(state.getData()), state.getSize()},
                        wrapper.getPluginDescription(), name);
    if (result.code != 0) {
        alerts.showMessage("Save Error", result.message);
        return;
    }
    if (presets) presets->refreshPresetList(file);
    wrapper.presetModified.set(false);
    refillSelector();
}

void ToolbarPresets::showLoadPresetDialog() {
    chooseFile("Load Preset", juce::FileBrowserComponent::openMode, &ToolbarPresets::loadFile);
}

void ToolbarPresets::showSavePresetDialog() {
    chooseFile("Save Preset", juce::FileBrowserComponent::saveMode, &ToolbarPresets::saveFile);
}

void ToolbarPresets::chooseFile(const juce::String& title, int modeFlag,
                                void (ToolbarPresets::*action)(const juce::File&)) {
    const juce::PluginDescription product = wrapper.getPluginDescription();
    const PresetFolderKind kind =
        product.isInstrument ? PresetFolderKind::Instruments : PresetFolderKind::InsertEffects;
    const juce::File folder =
        hostPresetFolder(kind, PresetRootKind::UserDocuments, product.manufacturerName, product, true);

    chooser = std::make_unique<juce::FileChooser>(title, folder, "*.xpl");
    chooser->launchAsync(modeFlag | juce::FileBrowserComponent::canSelectFiles,
                         [this, action](const juce::FileChooser& finished) {
                             if (const juce::File file = finished.getResult(); file != juce::File())
                                 (this->*action)(file);
                         });
    letFileNameBeTyped();
}

}  // namespace Zel
