/*
 * Puts a plug-in's own editor below the toolbar and keeps both sizes in step: resizing the frame
 * resizes the native editor, and a native editor that resizes itself resizes the frame. This comes
 * to rest because both directions agree on the same difference, the height of the toolbar.
 */
#include "editor/shell/PluginWrapperWrappedNativeEditor.h"

namespace Zel {

PluginWrapperWrappedNativeEditor::PluginWrapperWrappedNativeEditor(const EditorServices& services,
                                                                   std::unique_ptr<juce::Component> editor)
    : PluginWrapperEditorWithToolbar(services),
      forwardsScale(hasResizableNativeEditor(services.wrapper.getPluginDescription())),
      nativeEditor(std::move(editor)) {
    nativeEditor->addComponentListener(this);
    // Gives the frame its first size. The base constructor can't do it, as nativeEditor doesn't
    // exist at that point.
    setGuiScale(getGuiScale());
    addAndMakeVisible(*nativeEditor);
}

PluginWrapperWrappedNativeEditor::~PluginWrapperWrappedNativeEditor() {
    nativeEditor->removeComponentListener(this);
}

void PluginWrapperWrappedNativeEditor::resized() {
    PluginWrapperEditorWithToolbar::resized();
    nativeEditor->setBounds(getAreaBelowToolbar());
}

void PluginWrapperWrappedNativeEditor::setGuiScale(float scale) {
    PluginWrapperEditorWithToolbar::setGuiScale(scale);
    auto* const resizable = dynamic_cast<ResizableNativeEditor*>(nativeEditor.get());
    if (forwardsScale && resizable) resizable->setScale(scale);
    fitToNativeEditor();
}

void PluginWrapperWrappedNativeEditor::componentMovedOrResized(juce::Component&, bool, bool wasResized) {
    if (wasResized) fitToNativeEditor();
}

void PluginWrapperWrappedNativeEditor::fitToNativeEditor() {
    // A native editor of 600 by 400 makes the frame 600 by 435.
    setSize(nativeEditor->getWidth(), nativeEditor->getHeight() + toolbarHeight);
}

}  // namespace Zel
