#include "tools/content/ProgramText.h"

#include "engine/instruments/fm/SlotEffects.h"

namespace {

using Parameter = juce::HostedAudioProcessorParameter;

// The parameter of that key, or the one that an effect gives that name.
Parameter* findParameter(juce::AudioPluginInstance& plugin, const juce::String& group,
                         const juce::String& name) {
    for (juce::AudioProcessorParameter* const candidate : plugin.getParameters()) {
        auto* const parameter = dynamic_cast<Parameter*>(candidate);
        const juce::String key = parameter->getParameterID();
        const bool isInGroup = group.isNotEmpty() && key.startsWith(group);
        if (key == group + name || (isInGroup && parameter->getName(100).endsWith(": " + name)))
            return parameter;
    }
    return nullptr;
}

// Lets the engine apply what was set, and build the effect whose values come next.
void settle(juce::AudioPluginInstance& plugin) {
    juce::AudioBuffer<float> audio(2, plugin.getBlockSize());
    juce::MidiBuffer midi;
    for (int block = 0; block < 2; ++block) plugin.processBlock(audio, midi);
}

// Programs may call an effect by the name of its type, which isn't the one that musicians see.
juce::String shownFor(const juce::String& text) {
    for (const Zel::H3M::SlotEffects::Type& type : Zel::H3M::SlotEffects::types)
        if (text == type.name) return type.shownName;
    return text;
}

// Returns what is wrong with the setting, or nothing.
juce::String set(juce::AudioPluginInstance& plugin, const juce::String& group, const juce::String& setting) {
    const juce::String name = setting.upToFirstOccurrenceOf("=", false, false).trim();
    const juce::String text = setting.fromFirstOccurrenceOf("=", false, false).trim();
    Parameter* const parameter = findParameter(plugin, group, name);
    if (!parameter) return "There is no " + group + name + ".";
    parameter->setValue(parameter->getValueForText(text));
    settle(plugin);
    const juce::String shown = parameter->getCurrentValueAsText().trim();
    return shown == shownFor(text) ? "" : group + name + " = " + text + " would be shown as " + shown + ".";
}

}  // namespace

juce::StringArray ProgramText::apply(const juce::String& text, juce::AudioPluginInstance& plugin) {
    for (juce::AudioProcessorParameter* const parameter : plugin.getParameters())
        parameter->setValue(parameter->getDefaultValue());
    settle(plugin);

    juce::StringArray errors;
    for (const juce::String& line : juce::StringArray::fromLines(text)) {
        if (line.trim().isEmpty() || line.startsWith("#")) continue;
        const bool hasGroup = line.upToFirstOccurrenceOf("=", false, false).containsChar(':');
        const juce::String group = hasGroup ? line.upToFirstOccurrenceOf(":", false, false).trim() : "";
        const juce::String settings = hasGroup ? line.fromFirstOccurrenceOf(":", false, false) : line;
        for (const juce::String& setting : juce::StringArray::fromTokens(settings, ",", ""))
            errors.add(set(plugin, group, setting));
    }
    errors.removeEmptyStrings();
    return errors;
}
