#include "plugin/processor/HostLink.h"

#include <algorithm>
#include <chrono>
#include <utility>

#include "plugin/processor/ComponentHandler.h"

namespace Zel {

namespace {
// In milliseconds.
constexpr uint32_t readingTime = 250;   // in which a new host reads all parameters
constexpr int32_t echoOfValue = 200;    // the longest way of a value through large audio blocks
constexpr int32_t echoOfProgram = 500;  // after the first block that plays it
// Blocks come later than that on a busy machine, such as one that opens a large song.
constexpr uint32_t echoInBlocks = 8;
constexpr uint32_t pauseInRender = 500;  // the longest between two blocks
}  // namespace

HostLink::HostLink(juce::AudioProcessor& plugin, int32_t parameterCount)
    : plugin(plugin),
      componentHandler(std::make_unique<ComponentHandler>(reporting)),
      lastReports(new Report[size_t(parameterCount)]) {}

HostLink::~HostLink() = default;

// Telling

void HostLink::descriptionsChanged() {
    const std::lock_guard lock(changing);
    changes.parameterInfoChanged = true;
}

void HostLink::programChanged() {
    const std::lock_guard lock(changing);
    changes.programChanged = true;
}

void HostLink::forgetChanges() {
    for (int32_t index = 0; index < plugin.getParameters().size(); ++index)
        lastReports[size_t(index)].isOutdated = false;
    const std::lock_guard lock(changing);
    changes = {};
}

void HostLink::report() {
    const std::lock_guard notifying(reporting);
    const bool isRendering = plugin.isNonRealtime() && now() - lastBlock < pauseInRender;
    if (isRendering || isBeingRead()) return;
    juce::AudioProcessorListener::ChangeDetails details;
    {
        const std::lock_guard lock(changing);
        details = std::exchange(changes, {});
    }
    for (int32_t index = 0; index < plugin.getParameters().size(); ++index) {
        Report& last = lastReports[size_t(index)];
        if (!last.isOutdated.exchange(false)) continue;
        juce::AudioProcessorParameter& parameter = *plugin.getParameters()[index];
        const uint32_t time = now();  // first: a state may be loaded meanwhile
        const float value = parameter.getValue();
        last.time = time;
        last.block = blocks.load();
        last.lateEchoAt = 0;
        last.value = value;
        parameter.sendValueChangedMessageToListeners(value);
    }
    // The host can't show a program that it doesn't list, but has to save the song.
    if (details.programChanged && getCurrentProgram() == noProgram)
        details = details.withProgramChanged(false).withNonParameterStateChanged(true);
    if (details.parameterInfoChanged || details.programChanged || details.nonParameterStateChanged)
        plugin.updateHostDisplay(details);
    componentHandler->passRequestsOn();
}

std::unique_lock<std::recursive_timed_mutex> HostLink::holdReports() {
    return std::unique_lock(reporting, std::chrono::seconds(1));
}

void HostLink::listenerIsAdded(juce::AudioProcessorListener& listener, Steinberg::FUnknown* handlerOfHost) {
    listenerCameAt = now();
    descriptionsChanged();
    componentHandler->insertInto(listener, handlerOfHost);
}

bool HostLink::isBeingRead() const {
    return now() - listenerCameAt <= readingTime;
}

void HostLink::listenerIsRemoved(juce::AudioProcessorListener& listener) {
    componentHandler->removeFrom(listener);
}

// Listening

bool HostLink::isEcho(int32_t parameter, float value) {
    const bool isEcho = isEchoOfReport(parameter, value);
    // The host may go on believing it, and set it again when it saves the song.
    if (isEcho) lastReports[size_t(parameter)].isOutdated = true;
    return isEcho;
}

bool HostLink::isEchoOfReport(int32_t parameter, float value) {
    Report& last = lastReports[size_t(parameter)];
    // It does harm where a song or another effect has brought its own value since.
    const bool wasReplaced = last.isOutdated || int32_t(stateLoadedAt - last.time) >= 0;
    if (value != last.value || !wasReplaced) return false;
    if (int32_t(now() - last.time) < echoOfValue) return true;
    if (blocks - last.block > echoInBlocks) return false;
    uint32_t firstEcho = 0;  // the host may send it twice, and then it is meant
    return last.lateEchoAt.compare_exchange_strong(firstEcho, now() | 1) ||
           int32_t(now() - firstEcho) < echoOfValue;
}

void HostLink::blockStarted() {
    lastBlock = now();
    ++blocks;
    if (firstBlockAt == 0) firstBlockAt = lastBlock | 1;
}

// Programs

void HostLink::listPrograms(const PresetList& presets) {
    programs = presets;
}

int HostLink::findProgram(const juce::File& preset) const {
    if (programs.empty()) return 0;  // the built-in sound
    const auto place = std::find_if(programs.begin(), programs.end(),
                                    [&](const PresetListEntry& program) { return program.file == preset; });
    return place == programs.end() ? noProgram : int(place - programs.begin());
}

int HostLink::getCurrentProgram() const {
    const int waiting = waitingProgram;
    return waiting == noProgram ? currentProgram.load() : waiting;
}

void HostLink::setCurrentProgram(int program) {
    currentProgram = program;
    if (lastChoice != noProgram && lastChoice != program)
        replacedChoice = std::exchange(lastChoice, noProgram);
    programChanged();
}

// Hosts set the program again after they have restored a state. Those that expose it as a parameter also
// choose it again after their next block, some more than once: a sound that has replaced it by then stays.
bool HostLink::isEchoOfProgram(int program) const {
    if (program == currentProgram) return true;
    const uint32_t firstBlock = firstBlockAt;
    return program == replacedChoice && firstBlock != 0 &&
           (int32_t(now() - firstBlock) < echoOfProgram || blocks - blockOfChoice <= echoInBlocks);
}

void HostLink::programWasChosen(int program) {
    lastChoice = program;
    replacedChoice = noProgram;
    blockOfChoice = blocks;
    firstBlockAt = 0;
}

}  // namespace Zel
