#pragma once

#include <functional>
#include <string>

#include "tools/content/pages/Look.h"

namespace Pages {

// A picture, or a film strip of frames one below the other. It is drawn when the page is written.
struct Picture {
    std::string name;  // of its file; pictures of one name must be alike
    int width, height;
    std::function<void(juce::Graphics&, juce::Rectangle<float> area, int frame)> draw;
    int frameCount = 1;
};

struct ButtonFaces {
    Picture off, on;
};

}  // namespace Pages
