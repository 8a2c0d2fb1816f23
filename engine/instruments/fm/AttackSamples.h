#pragma once

#include <array>
#include <atomic>
#include <bitset>
#include <deque>
#include <string>
#include <string_view>
#include <vector>

#include "engine/content/H3ContentItem.h"
#include "engine/parameters/SteppedTypes.h"

namespace Zel::H3M {

class content;

// The short sounds that a note may begin with: hammers, picks, breath. The content folder lists them.
class AttackSamples {
public:
    static constexpr size_t mostSamples = 64;

    explicit AttackSamples(content* contentManager) : contentManager(contentManager) {
        types.emplace_back("Off");
    }

    // Reads the list of the folder, unless there is one already. Message thread.
    void setFolder(std::string_view folder);
    // "Off" and the names. Message thread.
    const kxParameterType& getType() const { return types.back(); }
    // Loads the sample that the parameter names. Once loaded it stays,
    // since notes may play it. Message thread.
    void load(float value);
    // Null for "Off", and until the sample is loaded. Audio.
    Sample* find(float value) const;

private:
    size_t indexOf(float value) const;  // from 1; 0 is "Off"

    content* const contentManager;
    std::string folder;
    std::string choices;
    std::vector<std::string> names;
    std::deque<kxParameterTypeString> types;  // the last one holds; editors may still show the one before it
    std::array<ContentRef, mostSamples> items;
    std::bitset<mostSamples> tried;  // to load

    // The message thread writes, any thread reads.
    std::atomic<size_t> count = 0;
    std::array<std::atomic<Sample*>, mostSamples> loaded = {};
};

}  // namespace Zel::H3M
