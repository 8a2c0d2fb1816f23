#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

#include "ui/binding/core/ElementInterface.h"

namespace Zel {

// How the name of a slot's parameter may be typed. It can't hold parentheses, which set off its detail.
class ParameterMapNameSetterData final : public ElementInterface::NameSetterDataInterface {
public:
    juce::String getAllowedCharacters() const override { return allowedCharacters; }
    bool allowsEmptyName() const override { return false; }
    bool trimsWhitespace() const override { return true; }
    juce::String filterNewText(juce::TextEditor& editor, const juce::String& newText) override {
        return static_cast<juce::TextEditor::InputFilter&>(restriction).filterNewText(editor, newText);
    }

private:
    static constexpr const char* allowedCharacters =
        "1234567890ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz ,.!$%^&*-=_+[]{};#:@~";

    juce::TextEditor::LengthAndCharacterRestriction restriction{32, allowedCharacters};
};

}  // namespace Zel
