#pragma once

#include "editor/shell/PluginWrapperEditorWithToolbar.h"

namespace Zel {

// A processor's own editor that can rescale itself.
class ResizableNativeEditor {
public:
    virtual ~ResizableNativeEditor() = default;
    virtual void setScale(float scale) = 0;
};

// The frame around an editor that the processor supplies. It follows that editor's size.
class PluginWrapperWrappedNativeEditor final : public PluginWrapperEditorWithToolbar,
                                               private juce::ComponentListener {
public:
    PluginWrapperWrappedNativeEditor(const EditorServices& services, std::unique_ptr<juce::Component> editor);
    ~PluginWrapperWrappedNativeEditor() override;

    void resized() override;

private:
    void setGuiScale(float scale) override;
    void componentMovedOrResized(juce::Component&, bool wasMoved, bool wasResized) override;
    void fitToNativeEditor();

    const bool forwardsScale;
    const std::unique_ptr<juce::Component> nativeEditor;
};

}  // namespace Zel
