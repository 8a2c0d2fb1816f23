#pragma once

#include <optional>

#include "ui/pages/files/PageData.h"

namespace Zel {

// Legacy files give most values as the text of a child element. A missing one is empty, 0 or the default
// colour.
juce::String childText(const juce::XmlElement& element, const char* name);
int childInteger(const juce::XmlElement& element, const char* name);
juce::Colour childColour(const juce::XmlElement& element, const char* name);

// Turns the controls of a legacy file's panels into component definitions.
class LegacyControlReader {
public:
    using Definitions = std::vector<ComponentDefinition>;

    // Pictures are looked for in the page's folder, and the items of combo boxes go into its replacement
    // strings.
    explicit LegacyControlReader(PageData& page) : page(page) {}

    Definitions readControls(const juce::XmlElement& panel);
    // Throws when the file has made too many controls.
    ComponentDefinition& append(Definitions& definitions, ComponentDataVariant data,
                                juce::Rectangle<float> bounds);
    // Nothing for a picture that doesn't load.
    std::optional<juce::Rectangle<int>> sizeOfImage(const juce::String& name);

private:
    struct LegacyParameter;

    void readKnob(const LegacyParameter& control, Definitions& definitions);
    void readButton(const LegacyParameter& control, Definitions& definitions);
    void readRadioGroup(const LegacyParameter& control, Definitions& definitions);
    void readComboBox(const LegacyParameter& control, Definitions& definitions);
    void readSlider(const LegacyParameter& control, Definitions& definitions);
    void appendButtons(const LegacyParameter& control, Definitions& definitions, int count, int firstId);

    PageData& page;
    std::map<juce::File, juce::Rectangle<int>> imageSizes;
    int64_t controlCount = 0;
};

}  // namespace Zel
