#pragma once

#include <vector>

#include "engine/samples/SampleMap.h"

namespace Zel::H3M {

// Spreads samples over keys and velocities. Each zone holds a reference to its sample.
class MultiSampleMap : public SampleMap {
public:
    ~MultiSampleMap() override;

    const SampleZone* findZone(int32_t key, int32_t velocity) const final;
    bool hasZones() const { return !zones.empty(); }

protected:
    explicit MultiSampleMap(std::string path) : SampleMap(std::move(path), nullptr, 0) {}

    void addZone(const SampleZone& zone, ContentRef sample);  // zone.sample is taken from the reference
    void sortZones();                    // by lowest key, then lowest velocity; equal ones keep their order
    std::string_view getFolder() const;  // with its '/'

private:
    std::vector<SampleZone> zones;
};

}  // namespace Zel::H3M
