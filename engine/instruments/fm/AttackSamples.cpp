#include "engine/instruments/fm/AttackSamples.h"

#include <algorithm>

#include "engine/content/content.h"
#include "engine/samples/Sample.h"

namespace Zel::H3M {

void AttackSamples::setFolder(std::string_view newFolder) {
    if (!names.empty() || !contentManager || newFolder.empty()) return;
    folder = std::string(newFolder) + "/Attacks/";
    const ContentRef list = contentManager->load(folder + "list.txt", false);
    if (!list) return;
    std::string_view text = list->getText();
    text = text.substr(0, text.find_first_of("\r\n"));
    while (!text.empty() && names.size() < mostSamples) {
        const std::string_view name = text.substr(0, text.find('|'));
        text.remove_prefix(std::min(name.size() + 1, text.size()));
        // A list must not lead out of its folder.
        const bool isPlain = name.find_first_of("/\\:") == name.npos && name.find("..") == name.npos;
        if (!name.empty() && isPlain) names.emplace_back(name);
    }
    if (names.empty()) return;
    choices = "Off";
    for (const std::string& name : names) choices += "|" + name;
    types.emplace_back(choices);
    count.store(names.size(), std::memory_order_relaxed);
}

size_t AttackSamples::indexOf(float value) const {
    const size_t last = count.load(std::memory_order_relaxed);
    return std::min(size_t(value * float(last) + 0.5f), last);
}

void AttackSamples::load(float value) {
    const size_t index = indexOf(value);
    if (index == 0 || tried[index - 1]) return;
    tried.set(index - 1);
    ContentRef& item = items[index - 1];
    item = contentManager->loadSample(folder + names[index - 1] + ".wav", true);
    if (!item) return;
    loaded[index - 1].store(item->asSample(), std::memory_order_release);  // pairs with the acquire in find
}

Sample* AttackSamples::find(float value) const {
    const size_t index = indexOf(value);
    return index == 0 ? nullptr : loaded[index - 1].load(std::memory_order_acquire);
}

}  // namespace Zel::H3M
