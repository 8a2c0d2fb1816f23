#pragma once

#include <juce_graphics/juce_graphics.h>

// The images that are compiled into the plug-in; tools/content/make_editor_images.cpp draws them. Message
// thread.
namespace Zel::EmbeddedImages {

juce::Image menuIcon();
juce::Image folder();
juce::Image closeButton();
juce::Image closeButtonPressed();
juce::Image arrowUp();
juce::Image arrowDown();

}  // namespace Zel::EmbeddedImages
