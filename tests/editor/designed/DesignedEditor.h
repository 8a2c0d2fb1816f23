#pragma once

#include "tests/ui/pages/editor/PluginWithPages.h"
#include "ui/touch/connectables/ConnectableComponent.h"

namespace Zel {

// A control of the open editor, with what the page files say about it.
struct PlacedControl {
    template <class Record>
    const Record* as() const {
        return std::get_if<Record>(record);
    }
    int parameterIndex() const;  // of its first handle; -1 if that is no parameter
    juce::Label* label() const { return findDescendant<juce::Label>(*component); }
    bool showsName() const;
    bool showsValue() const;

    ConnectableComponent* component;
    const ComponentDataVariant* record;
    const CustomComponentDefinition* definition;  // of a custom component
    std::vector<juce::String> handles;            // after remapping
    std::vector<juce::String> enablingHandles;
};

int effectNamed(std::string_view name);  // its place in the list of a slot

// The plug-in with the content of the build, and its editor in a window.
struct DesignedEditor : PluginWithPages {
    static constexpr const char* views[] = {"Synth", "Modulation", "Effects"};

    void SetUp() override;

    std::vector<PlacedControl> allControls();  // builds those that haven't been shown yet
    std::vector<PlacedControl> builtControls() const;
    // Those on the screen whose centre a press would reach, or which lie directly under what it would reach.
    std::vector<PlacedControl> controlsInSight();
    void showView(const juce::String& name);
    void loadProgram(const juce::String& name);
    void chooseEffect(int slot, int type);
    // Waits until every label has its parameter's name or text, and returns those that don't.
    std::string staleTexts();

    PageDescription page;
};

}  // namespace Zel
