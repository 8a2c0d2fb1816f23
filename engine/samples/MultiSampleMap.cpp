/*
 * Keeps the zones in a list, each owning one reference to its sample, and answers lookups with the
 * first zone that holds the key and velocity, so where zones overlap the order of the list
 * decides.
 */
#include "engine/samples/MultiSampleMap.h"

#include <algorithm>
#include <cmath>

#include "engine/samples/Sample.h"

namespace Zel::H3M {

MultiSampleMap::~MultiSampleMap() {
    for (const SampleZone& zone : zones) zone.sample->release();
}

const SampleZone* MultiSampleMap::findZone(int32_t key, int32_t velocity) const {
    for (const SampleZone& zone : zones)
        if (zone.holds(key, velocity)) return &zone;
    return nullptr;
}

// The reference passes from sample to the zone without changing the count; the destructor gives it
// back.
void MultiSampleMap::addZone(const SampleZone& zone, ContentRef sample) {
    zones.push_back(zone);
    SampleZone& added = zones.back();
    added.rootKey = std::clamp(added.rootKey, 0, 127);
    if (!std::isfinite(added.tune)) added.tune = 0.0f;
    if (!std::isfinite(added.gain)) added.gain = 1.0f;
    added.sample = sample.release()->asSample();
}

void MultiSampleMap::sortZones() {
    // Key 60 with velocity 5 gives 7685, before key 61 with velocity 0 at 7808.
    const auto place = [](const SampleZone& zone) { return zone.lowKey * 128 + zone.lowVelocity; };
    std::stable_sort(zones.begin(), zones.end(),
                     [&](const SampleZone& a, const SampleZone& b) { return place(a) < place(b); });
}

std::string_view MultiSampleMap::getFolder() const {
    // Without a separator npos + 1 wraps to 0, which gives an empty folder.
    return std::string_view(path).substr(0, path.find_last_of("/\\") + 1);
}

}  // namespace Zel::H3M
