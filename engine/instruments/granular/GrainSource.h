#pragma once

#include <array>
#include <atomic>
#include <optional>
#include <string>

#include "engine/content/H3ContentItem.h"
#include "engine/core/kxParameterInfo.h"
#include "engine/parameters/SteppedTypes.h"
#include "engine/samples/Sample.h"
#include "engine/util/Handover.h"

namespace Zel::H3M::Granular {

// The envelope of a grain. Its first value is repeated at the end, for interpolation.
struct GrainWindow {
    static constexpr int32_t size = 1024;

    GrainWindow() = default;                              // silent
    GrainWindow(float attack, float decay, float curve);  // as the parameters have them

    std::array<float, size + 1> values{};
};

struct LoadedSample {
    ContentRef item;
    const Sample* sample = nullptr;  // has floats and two frames at least; null for none
    float normalizeGain = 1.0f;
};

// What grains are made of: the sample, chosen from the content folder's list or by name, and the window. The
// message thread loads and builds them, and hands them to the audio thread.
class GrainSource {
public:
    explicit GrainSource(content* contentManager) : contentManager(contentManager) {}

    // Message thread. Of a name and a choice from the list, the later one holds.
    void setFolder(const std::string& newFolder);  // reads its list, unless there is one already
    void setFileName(const std::string& name);     // relative to the folder
    const std::string& getFileName();
    void loadRequestedSample();
    void setWindow(const GrainWindow& window);

    const kxParameterInfo& getChoiceRow() const;  // any thread

    // Audio thread.
    void requestChoice(float value) { requestedChoice.store(value, std::memory_order_relaxed); }
    bool adopt();  // returns whether the sample has changed
    const LoadedSample& getSample() const { return samples.get(); }
    const GrainWindow& getWindow() const { return windows.get(); }

private:
    static constexpr float noRequest = -1.0f;

    void readList();
    void takeRequestedChoice();
    void nameChosenFile();

    content* const contentManager;
    std::string folder;
    std::string fileName;
    std::optional<float> choice;  // empty while a name was given
    bool isLoadPending = false;
    std::atomic<float> requestedChoice = noRequest;  // orders nothing

    // Written once, before hasList is set.
    std::string listText;
    kxParameterTypeString listType{""};
    kxParameterInfo listRow;
    std::atomic<bool> hasList = false;

    Handover<LoadedSample> samples{std::make_unique<LoadedSample>()};
    Handover<GrainWindow> windows{std::make_unique<GrainWindow>()};
};

}  // namespace Zel::H3M::Granular
