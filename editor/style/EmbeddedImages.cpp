#include "editor/style/EmbeddedImages.h"

#include <EditorData.h>

namespace Zel::EmbeddedImages {

juce::Image menuIcon() {
    return juce::ImageCache::getFromMemory(EditorData::menuIcon_png, EditorData::menuIcon_pngSize);
}

juce::Image folder() {
    return juce::ImageCache::getFromMemory(EditorData::folder_png, EditorData::folder_pngSize);
}

juce::Image closeButton() {
    return juce::ImageCache::getFromMemory(EditorData::closeButton_png, EditorData::closeButton_pngSize);
}

juce::Image closeButtonPressed() {
    return juce::ImageCache::getFromMemory(EditorData::closeButtonPressed_png,
                                           EditorData::closeButtonPressed_pngSize);
}

juce::Image arrowUp() {
    return juce::ImageCache::getFromMemory(EditorData::arrowUp_png, EditorData::arrowUp_pngSize);
}

juce::Image arrowDown() {
    return juce::ImageCache::getFromMemory(EditorData::arrowDown_png, EditorData::arrowDown_pngSize);
}

}  // namespace Zel::EmbeddedImages
