#pragma once

#include <juce_audio_processors/juce_audio_processors.h>

#include <cstdint>
#include <utility>

namespace Zel {

// What a processor may offer beyond the framework's own interface. The facade and the editor look for these
// with a dynamic cast. Indices are those of the host's parameters.

class AudioPluginInstanceWithPresets;

struct AudioPluginInstanceWithPresetsWrapper {
    virtual ~AudioPluginInstanceWithPresetsWrapper() = default;
    virtual AudioPluginInstanceWithPresets* getInstanceWithPresets() = 0;
};

struct AudioPluginInstanceExtendedParameterText {
    virtual ~AudioPluginInstanceExtendedParameterText() = default;
    virtual juce::String getTextForValue(int index, float value) = 0;
};

struct AudioPluginInstanceExtendedParameterTextToValue {
    virtual ~AudioPluginInstanceExtendedParameterTextToValue() = default;
    virtual float getValueForText(int index, const juce::String& text) = 0;
};

// Texts of values that are chosen in menus: that of the sub-menu first, then that of the item.
struct AudioPluginInstanceExtendedParameterHierarchicalText {
    virtual ~AudioPluginInstanceExtendedParameterHierarchicalText() = default;
    virtual juce::StringArray getHierarchicalText(int index, float value) = 0;
};

struct AudioPluginInstanceExtendedParameters {
    virtual ~AudioPluginInstanceExtendedParameters() = default;
    virtual juce::String getParameterGroupName(int index) = 0;  // empty for none
    // What divides the text of a value into sub-menu and item; 0 for nothing.
    virtual juce::juce_wchar getParameterSubMenuCharacter(int index) = 0;
};

// Hosts read a parameter's description once, so they get one that always holds. An editor gets the present
// one, which for the value of an effect slot is that of the chosen effect.
struct AudioPluginInstanceExtendedPresentDescription {
    virtual ~AudioPluginInstanceExtendedPresentDescription() = default;
    virtual juce::String getPresentName(int index) = 0;  // empty while the parameter has no effect
    virtual int getPresentNumSteps(int index) = 0;
    virtual float getPresentDefault(int index) = 0;
};

// Parameters that have no effect as the instrument is set at present.
struct AudioPluginInstanceExtendedParameterShouldBeHidden {
    virtual ~AudioPluginInstanceExtendedParameterShouldBeHidden() = default;
    virtual bool shouldBeHidden(int index) = 0;
};

// A processor whose incoming notes the user can remap. Message thread.
struct MidiNoteMapOwner {
    virtual ~MidiNoteMapOwner() = default;
    virtual bool offersNoteMapping() const = 0;
    virtual std::unique_ptr<juce::Component> createNoteMapEditor() = 0;  // may return null
};

// Things to show that are no parameters, such as meters. Message thread.
struct AudioPluginInstanceExtendedInformation {
    enum Type { Number, Text, StringList, FloatArray };

    virtual ~AudioPluginInstanceExtendedInformation() = default;
    virtual int getNumInfos() = 0;
    virtual juce::String getInfoName(int info) = 0;
    virtual Type getInfoType(int info) = 0;
    virtual float getInfoValue(int info) = 0;
    virtual std::pair<float, float> getInfoRange(int info) { return {0.0f, 1.0f}; }
    virtual juce::String getInfoText(int info) = 0;
    virtual juce::StringArray getInfoStrings(int info) { return {}; }
    virtual std::pair<const float*, int64_t> getInfoFloats(int info) { return {}; }
    // Is incremented when anything in the table changes.
    virtual uint32_t getInfoChangeCounter() = 0;
    bool hasAnyInfoChangedSince(uint32_t counter) { return getInfoChangeCounter() > counter; }
    bool hasInfoChangedSince(int info, uint32_t counter) { return hasAnyInfoChangedSince(counter); }
};

}  // namespace Zel
