#pragma once

#include <juce_audio_processors/juce_audio_processors.h>

#include <atomic>
#include <memory>
#include <mutex>
#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/patch/H3Patch.h"
#include "plugin/processor/HostLink.h"
#include "plugin/processor/ParameterMailbox.h"

namespace Zel {

// The parameters of a patch's parts as one flat list, as the host sees them. The host and the editor set them
// from any thread; the engine gets them on the audio side.
class HostParameters {
public:
    // Gives the processor a parameter for each. The mutex guards the message side of the engine; what needs
    // it held says so.
    HostParameters(juce::AudioPluginInstance& processor, H3M::H3Patch& patch,
                   std::recursive_mutex& messageSide, HostLink& host);
    ~HostParameters();
    static int32_t count(const H3M::H3Patch& patch);

    int32_t size() const { return int32_t(places.size()); }
    int32_t find(std::string_view key) const;  // -1 for none
    const std::string& getKey(int32_t index) const { return places[size_t(index)].key; }
    float getDefault(int32_t index) const { return places[size_t(index)].defaultValue; }
    // As it is at present: names and types of some depend on others. Mutex held.
    const H3M::kxParameterInfo& getInfo(int32_t index) const;
    bool isHidden(int32_t index) const;    // mutex held
    int getNumSteps(int32_t index) const;  // at present, as the framework counts them; mutex held

    float get(int32_t index) const { return mailbox.get(index); }
    void set(int32_t index, float value);
    // A whole state, one value for each. The host is notified unless it loads the state itself. One that is
    // loaded late must not undo what was set after it had been asked for: markEdits starts tracking such
    // values, on any thread, and then they follow the state. Mutex held.
    enum class MarkedEdits { Replaced, Follow };
    void setAll(std::vector<float> values, bool notifyHost, MarkedEdits edits);
    void markEdits() { editMark.fetch_add(1, std::memory_order_relaxed); }

    // A state keeps the names of what was chosen from lists, since later versions add to them, and that
    // changes the values of all that is in there. These return the name that a value of a state has, which is
    // empty if it is from no list, and the value that a saved name has by now. The saved value stays if it
    // still means the name, or nothing does. What is chosen in a slot comes before its values. Mutex held.
    std::string_view getChoice(int32_t index, std::span<const float> state) const;
    float findChoice(int32_t index, std::string_view name, std::span<const float> state) const;

    juce::String getText(int32_t index, float value) const;
    // The present value when the text can't be parsed.
    float parseText(int32_t index, const juce::String& text) const;

    // Applies the posted values to the engine, and calls notifyListeners(index, value) for each. Returns
    // whether there were any. Audio side.
    template <class Notify>
    bool deliver(Notify&& notifyListeners) {
        return mailbox.deliver([&](int32_t index, float value) {
            const Place& place = places[size_t(index)];
            patch.setPartParameterByIndex(place.part, place.index, value);
            notifyListeners(index, value);
        });
    }
    // Reads back the values that the engine has changed by itself. Mutex held.
    void followEngine();
    // What the engine has changed by itself since the last call. Mutex held.
    std::vector<int32_t> takeEngineChanges() { return std::exchange(engineChanges, {}); }

    // The latest since these were last cleared:
    enum class Change : uint8_t { None, Edit, Load };
    std::atomic<Change> lastChange = Change::None;  // an edit is the host's or the editor's
    std::atomic<bool> didInfoChange = false;        // names, ranges or texts

private:
    class Adapter;
    class Observer;
    struct Place {
        int32_t part;
        int32_t index;
        std::string key;
        float defaultValue;
    };
    static std::vector<Place> findPlaces(const H3M::H3Patch& patch);
    void postEffectDefaults(int32_t choice, float former, float present);
    bool canChangeType(int32_t index) const;
    const H3M::kxParameterType* getList(int32_t index, std::span<const float> state) const;

    H3M::H3Patch& patch;
    std::recursive_mutex& messageSide;
    HostLink& host;
    const std::vector<Place> places;
    ParameterMailbox mailbox;
    std::vector<int32_t> engineChanges;
    // The parameters whose type can change, each with the type that it had last.
    std::vector<std::pair<int32_t, const H3M::kxParameterType*>> changingTypes;

    std::atomic<uint32_t> editMark = 0;
    const std::unique_ptr<std::atomic<uint32_t>[]> editMarks;  // what editMark was when each was last set
};

}  // namespace Zel
