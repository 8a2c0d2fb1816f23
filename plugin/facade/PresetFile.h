#pragma once

#include <juce_audio_processors/juce_audio_processors.h>

#include <span>

namespace Zel {

class AudioPluginInstanceWithPresets;

// The result of loading a preset or a host's state. Whatever is not Valid has changed nothing.
enum class LoadStatus : int {
    Valid,
    ParseError,
    OtherPlugin,
    InvalidData,
    NewerVersion,
    UnknownVersion,
    ParameterMismatch,
    NotReady = 9
};

// The message for the user; empty for an unknown code.
juce::String getLoadStatusText(int code);
inline juce::String getLoadStatusText(LoadStatus status) {
    return getLoadStatusText(int(status));
}

// Reads an ".xpl" file into the processor, which may be null.
LoadStatus loadPresetFile(const juce::File& file, AudioPluginInstanceWithPresets* processor);

struct PresetWriteResult {
    int code = 0;  // 0 when the file is there
    juce::String message;
};

// Writes the state as an ".xpl" file. When that fails, a file that was there stays as it was.
PresetWriteResult writePresetFile(const juce::File& file, std::span<const uint8_t> state,
                                  const juce::PluginDescription& plugin, const juce::String& name);

}  // namespace Zel
