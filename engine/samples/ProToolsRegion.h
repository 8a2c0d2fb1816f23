#pragma once

#include "engine/content/H3PathHandler.h"
#include "engine/samples/Sample.h"

namespace Zel::H3M {

// A region of a host's session, put together from the audio files that hold its segments. The text starts
// with the byte 1, the session's sample rate, a space and the region's name. Each further line is a segment:
// its place on the timeline, the first frame and the frame after the last in its file, and, after a tab, the
// path of a mono file.
class ProToolsRegion final : public Sample {
public:
    // Without frames when the text is malformed or is longer than 1000 seconds. Message thread.
    ProToolsRegion(H3PathHandler& files, std::string_view text);
};

// The name of a region's text that is safe as a file name.
std::string getRegionName(std::string_view text);

// Adds ".1", ".2" and so on in front of the extension until no file has the path.
// False when up to ".999" all are taken.
bool makeUniqueFileName(std::string& path);

}  // namespace Zel::H3M
