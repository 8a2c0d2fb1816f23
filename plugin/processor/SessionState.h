#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "plugin/facade/PresetFile.h"

namespace Zel {

// What a host saves with its session: the sound and which program it came from.
struct SessionState {
    int32_t program = 0;
    std::string presetName;
    std::vector<std::pair<std::string, float>> values;  // of the parameters by their keys, 0..1
    // Names of what was chosen from lists that may have grown since, by the keys as well.
    std::vector<std::pair<std::string, std::string>> choices = {};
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
