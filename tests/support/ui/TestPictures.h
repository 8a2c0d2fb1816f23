#pragma once

#include <juce_graphics/juce_graphics.h>

#include <string>

// A film strip whose frame k is filled with the opaque grey k, so that one pixel tells the frame.
inline juce::Image greyFilmStrip(int frameWidth, int frameHeight, int numFrames) {
    juce::Image strip(juce::Image::ARGB, frameWidth, frameHeight * numFrames, true);
    for (int frame = 0; frame < numFrames; ++frame) {
        const auto grey = uint8_t(frame);
        strip.clear({0, frame * frameHeight, frameWidth, frameHeight}, juce::Colour(grey, grey, grey));
    }
    return strip;
}

inline juce::Image plainImage(int width, int height, juce::Colour colour) {
    juce::Image image(juce::Image::ARGB, width, height, true);
    image.clear(image.getBounds(), colour);
    return image;
}

// The bytes of a picture file.
template <class Format = juce::PNGImageFormat>
std::string encodedImage(const juce::Image& image) {
    juce::MemoryOutputStream stream;
    Format().writeImageToStream(image, stream);
    return {static_cast<const char*>(stream.getData()), stream.getDataSize()};
}
