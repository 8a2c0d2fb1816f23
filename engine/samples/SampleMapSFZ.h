#pragma once

#include "engine/samples/MultiSampleMap.h"

namespace Zel::H3M {

// The zones of an SFZ text.
class SampleMapSFZ final : public MultiSampleMap {
public:
    // Loads the samples that the text names. Message thread.
    SampleMapSFZ(std::string path, std::string_view text, content& manager);
};

// SFZ numbers. Each is taken off the text, which then starts with what ended it.
int32_t parseSfzInteger(std::string_view& text);  // "60", "-12" or a note such as "c#4"
float parseSfzFloat(std::string_view& text);

}  // namespace Zel::H3M
