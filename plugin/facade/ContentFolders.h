#pragma once

#include <juce_audio_processors/juce_audio_processors.h>

#include <map>
#include <mutex>

namespace Zel {

// Where the product's files are. Nothing here creates a folder unless it says so.

// What the user's settings name, else the folder that holds the plug-in.
juce::File contentRoot();
juce::File contentResourcesFolder();  // of the content root
juce::File pagesFolder();             // the editor's pages, in there
juce::File sharedResourcesFolder();   // for all users of the machine

// Finds the content of products and caches its location.
class ContentFolderFinder {
public:
    juce::File find(const juce::PluginDescription& product);

private:
    std::mutex mutex;
    std::map<juce::String, juce::File> found;  // by product
};

// The folder of a product's ".big" files below one of the content roots, else its folder "Content"; no file
// when there is neither.
juce::File findProductContentFolder(ContentFolderFinder& finder, const juce::PluginDescription& product);

enum class PresetFolderKind { Instruments, InsertEffects, Plugin };
enum class PresetRootKind { UserDocuments = 2 };

// Where a user's own presets of a product are kept. No file when it can't be made.
juce::File hostPresetFolder(PresetFolderKind kind, PresetRootKind rootKind, const juce::String& rootName,
                            const juce::PluginDescription& product, bool create);

}  // namespace Zel
