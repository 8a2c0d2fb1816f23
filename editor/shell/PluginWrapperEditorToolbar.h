#pragma once

#include "editor/shell/AboutWindow.h"
#include "editor/shell/EditorServices.h"
#include "editor/shell/RQ58LookAndFeel.h"
#include "editor/shell/ToolbarPresets.h"
#include "editor/shell/ToolbarUpdates.h"

namespace Zel {

// Whether this is the one product whose own editor rescales itself. It also brings its own presets.
bool hasResizableNativeEditor(const juce::PluginDescription& product);

// The strip along the top of the editor, with the main menu and the preset selector. Every menu, dialog and
// alert that it opens is asynchronous and closes with it. Message thread.
class PluginWrapperEditorToolbar final : public juce::Component {
public:
    static constexpr float scaleFactors[] = {0.5f, 0.6f, 0.7f, 0.8f, 0.9f, 1.0f,
                                             1.2f, 1.4f, 1.6f, 1.8f, 2.0f};

    explicit PluginWrapperEditorToolbar(const EditorServices& services);
    ~PluginWrapperEditorToolbar() override;

    // Its entries do nothing once the toolbar is gone.
    juce::PopupMenu createMenu();
    ToolbarPresets* getPresets() { return presets.get(); }  // null for a product that brings its own

    void resized() override;
    void parentHierarchyChanged() override;

    ConstProperty<float> scale{0.0f};  // the frame sets and applies it; the menu changes it

private:
    void showMenu();
    juce::PopupMenu createScaleMenu();
    std::function<void()> whileAlive(std::function<void()> action);
    MidiNoteMapOwner* findNoteMapOwner() const;

    void showNoteMapping();
    void openUserGuide();
    void showAboutWindow();

    const EditorServices services;
    const juce::PluginDescription product;
    const juce::SharedResourcePointer<RQ58LookAndFeel> look;

    ToolbarAlerts alerts{*this};
    ToolbarUpdates updates;
    std::unique_ptr<ToolbarPresets> presets;
    ImageTextButton menuButton;
    bool isMenuOpen = false;
    std::unique_ptr<AboutWindow> aboutWindow;
    std::unique_ptr<juce::Component> noteMapEditor;
};

}  // namespace Zel
