// Writes the editor's pages and their pictures where the plug-in looks for them:
//   make_pages CONTENT
#include <juce_events/juce_events.h>

#include <exception>
#include <iostream>

#include "tools/content/pages/Layout.h"

int main(int count, char** arguments) try {
    if (count != 2) {
        std::cerr << "usage: make_pages CONTENT\n";
        return 2;
    }
    const juce::ScopedJuceInitialiser_GUI juce;  // owns the fonts; it needs no display
    const juce::File folder = juce::File::getCurrentWorkingDirectory()
                                  .getChildFile(juce::CharPointer_UTF8(arguments[1]))
                                  .getChildFile("Resources/Pages");
    if (Pages::writePage(Pages::editorPage(), folder)) return 0;
    std::cerr << "Can't write into " << folder.getFullPathName() << "\n";
    return 1;
} catch (const std::exception& error) {
    std::cerr << "The pages can't be made: " << error.what() << "\n";
    return 1;
}
