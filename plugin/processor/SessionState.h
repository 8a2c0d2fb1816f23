#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "plugin/facade/PresetFile.h"

namespace Zel {

// What a host saves with its session: the sound and which preset it came from.
struct SessionState {
    int32_t program = 0;  // among those that the host knew
    std::string presetName;
    std::vector<std::pair<std::string, float>> values;  // of the parameters by their keys, 0..1
    // Names of what was chosen from lists that may have grown since, by the keys as well.
    std::vector<std::pair<std::string, std::string>> choices = {};
    // Presets of different banks may have the same name. Empty: it lay in none; none: the session is older.
    std::optional<std::string> presetBank = {};
    bool isPresetModified = false;  // the values differ from those of the preset
};

std::vector<uint8_t> writeSessionState(const SessionState& state, std::string_view product,
                                       std::string_view version);

// Rejects a state that is damaged, of another product or of a version newer than this one.
struct SessionStateResult {
    LoadStatus status = LoadStatus::InvalidData;
    SessionState state = {};
};
SessionStateResult readSessionState(std::span<const uint8_t> bytes, std::string_view product,
                                    std::string_view version);

}  // namespace Zel
