#pragma once

#include <span>

#include "engine/samples/MultiSampleMap.h"
#include "engine/util/ByteReader.h"

namespace Zel::H3M {

// The zones of a Halion program saved as a preset file.
class SampleMapHalion final : public MultiSampleMap {
public:
    // Loads the samples that the program names. Message thread.
    SampleMapHalion(std::string path, std::span<const uint8_t> bytes, content& manager);

private:
    ContentRef loadSample(std::string_view name, content& manager) const;
};

}  // namespace Zel::H3M
