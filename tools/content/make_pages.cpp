// Writes the editor's pages and their pictures where the plug-in looks for them:
//   make_pages CONTENT
#include <juce_events/juce_events.h>

#include <exception>
#include <iostream>

#include "tools/content/pages/Layout.h"
#include "ui/pages/PageDescription.h"

namespace {

// Mistakes in page files are silent: a page that can't be read isn't shown, and a control without a
// definition isn't there.
juce::StringArray findMistakes(const juce::File& file) {
    const Zel::PageDescription page = Zel::loadPageDescription(file, 1.0f);
    if (!page.isValid()) return {"the page can't be read again"};
    juce::StringArray mistakes;
    for (const auto& [name, merged] : *page.definitions)
        for (const Zel::ComponentDefinition& child : merged.definition->componentsData)
            if (const auto* custom = std::get_if<Zel::CustomComponentData>(&child.data))
                if (!page.definitions->contains(custom->typeName))
                    mistakes.add(name + " holds " + custom->typeName + ", which isn't defined");
    return mistakes;
}

}  // namespace

int main(int count, char** arguments) try {
    if (count != 2) {
        std::cerr << "usage: make_pages CONTENT\n";
        return 2;
    }
    const juce::ScopedJuceInitialiser_GUI juce;  // owns the fonts; it needs no display
    const juce::File content =
        juce::File::getCurrentWorkingDirectory().getChildFile(juce::CharPointer_UTF8(arguments[1]));
    const juce::File folder = content.getChildFile("Resources/Pages");

    // Deletes what the last run wrote, since pictures may be obsolete, and nothing else.
    const juce::File list = content.getChildFile("make_pages.txt");
    for (const juce::String& name : juce::StringArray::fromLines(list.loadFileAsString()))
        if (name.isNotEmpty()) folder.getChildFile(name).deleteFile();

    const juce::StringArray written = Pages::writePage(Pages::editorPage(), folder);
    if (written.isEmpty() || !list.replaceWithText(written.joinIntoString("\n")))
        throw std::runtime_error(("can't write into " + folder.getFullPathName()).toStdString());
    const juce::StringArray mistakes = findMistakes(folder.getChildFile(written[0]));
    if (!mistakes.isEmpty()) throw std::runtime_error(mistakes.joinIntoString("\n").toStdString());
} catch (const std::exception& error) {
    std::cerr << "The pages can't be made: " << error.what() << "\n";
    return 1;
}
