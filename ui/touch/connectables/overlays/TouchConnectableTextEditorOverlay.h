#pragma once

#include "ui/touch/connectables/ConnectableComponent.h"
#include "ui/touch/connectables/overlays/TitlebarMouseListener.h"
#include "ui/touch/keyboards/TextEditField.h"
#include "ui/touch/keyboards/TouchAlphaNumericKeyboard.h"
#include "ui/touch/records/touch/TouchConnectableTextEditorOverlayData.h"

namespace Zel {

// Renames an element with an on-screen keyboard. A press on the title bar dismisses it without renaming.
class TouchConnectableTextEditorOverlay final : public TouchConnectableOverlay, public ConnectableComponent {
public:
    using Data = TouchConnectableTextEditorOverlayData;

    TouchConnectableTextEditorOverlay(const BoundsData& bounds, const Data& data, PageAssets& assets,
                                      const ResolvedHandles& handles, const OverlayActionList& actions,
                                      OverlaySupport& support);
    ~TouchConnectableTextEditorOverlay() override;

    bool isAvailable() const override { return accessor.supportsRenaming(); }
    void resized() override;

private:
    using NameRules = ElementInterface::NameSetterDataInterface;

    class NameSetterDataAdapter final : public juce::TextEditor::InputFilter {
    public:
        explicit NameSetterDataAdapter(NameRules& rules) : rules(rules) {}

        juce::String filterNewText(juce::TextEditor& editor, const juce::String& newInput) override {
            return rules.filterNewText(editor, newInput);
        }

    private:
        NameRules& rules;
    };

    void rename(juce::String newName);

    const DataModelElementAccessor accessor;
    const std::shared_ptr<NameRules> nameRules;  // may be null
    TouchAlphaNumericKeyboard keyboard;
    TextEditField field{&keyboard};
    TouchOverlayTitlebar titlebar;
    TitlebarMouseListener titlebarListener{titlebar, *this};
};

}  // namespace Zel
