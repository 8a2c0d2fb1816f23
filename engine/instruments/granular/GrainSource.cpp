/*
 * Finds, loads and hands over the sample and the window that the grains read. A file is named
 * directly or chosen from the folder's list; both ways set isLoadPending, and loadRequestedSample
 * does the loading later, once for all changes since its last call. Results are published as new
 * objects, which the voices' side takes over in adopt.
 */
#include "engine/instruments/granular/GrainSource.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/content/content.h"
#include "engine/instruments/granular/GranularParameters.h"
#include "engine/parameters/ParameterVariants.h"

namespace Zel::H3M::Granular {

namespace {

bool staysInFolder(std::string_view name) {
    return name.find_first_of("\\:") == name.npos && !name.starts_with("../") &&
           name.find("/../") == name.npos;
}

// Without a sample of at least two frames, which interpolation needs, the result is an empty
// LoadedSample, whose null pointer the scheduler tests. A peak of 0.5 gives a gain of 2; silence
// gives 1 instead of a division by 0.
std::unique_ptr<LoadedSample> makePlayable(ContentRef item) {
    Sample* sample = item ? item->asSample() : nullptr;
    if (!sample || sample->frames < 2) return std::make_unique<LoadedSample>();
    sample->convertToFloat();
    float peak = 0.0f;
    for (const float x : std::span(sample->getFloats(), size_t(sample->frames) * size_t(sample->channels)))
        peak = std::max(peak, std::abs(x));
    return std::make_unique<LoadedSample>(
        LoadedSample{std::move(item), sample, std::isnormal(peak) ? 1.0f / peak : 1.0f});
}

}  // namespace

GrainWindow::GrainWindow(float attack, float decay, float curve) {
    // Both slopes last from 0.001 to 0.5 of the window, so they neither divide by 0 nor overlap.
    // An exponent of 2 turns 0.25 on the line into 0.125 and 0.75 into 0.875.
    const float rise = 0.001f + 0.499f * attack, fall = 0.001f + 0.499f * decay,
                exponent = 1.0f + 5.0f * curve;
    for (size_t i = 0; i < size; ++i) {
        const float x = float(i) / float(size - 1), line = std::min({x / rise, (1.0f - x) / fall, 1.0f});
        values[i] = line < 0.5f ? 0.5f * std::pow(2.0f * line, exponent)
                                : 1.0f - 0.5f * std::pow(2.0f - 2.0f * line, exponent);
    }
    // Interpolation from the last index reads this one too.
    values[size] = values[0];
}

void GrainSource::setFolder(const std::string& newFolder) {
    // The |= keeps a load that is already pending when the folder stays the same.
    isLoadPending |= std::exchange(folder, newFolder) != newFolder;
    if (listText.empty() && contentManager && !folder.empty()) readList();
}

void GrainSource::readList() {
    const ContentRef list = contentManager->load(folder + "/list.txt", false);
    if (!list) return;
    const std::string_view text = list->getText();
    listText = text.substr(0, text.find_first_of("\r\n"));
    if (listText.empty()) return;
    listType.setStrings(listText);
    listRow = variant(parameters[SampleFile], &listType);
    // Stored last, so that a reader who sees true also sees the finished row.
    hasList.store(true, std::memory_order_release);  // pairs with the acquire in getChoiceRow
    // A choice made before the list was there gets its file name now.
    if (choice) nameChosenFile();
}

const kxParameterInfo& GrainSource::getChoiceRow() const {
    return hasList.load(std::memory_order_acquire) ? listRow : parameters[SampleFile];
}

void GrainSource::setFileName(const std::string& name) {
    // Takes an outstanding choice out of the way first, or it would later replace this name.
    takeRequestedChoice();
    choice.reset();
    isLoadPending |= std::exchange(fileName, name) != name;
}

const std::string& GrainSource::getFileName() {
    takeRequestedChoice();
    return fileName;
}

void GrainSource::takeRequestedChoice() {
    const float value = requestedChoice.exchange(noRequest, std::memory_order_relaxed);
    if (value == noRequest) return;
    choice = value;
    nameChosenFile();
}

void GrainSource::nameChosenFile() {
    const std::span<const std::string_view> names = listType.getStrings();
    // A step outside the list gives an empty name, which loads nothing.
    const auto index = size_t(listType.toStep(*choice));
    fileName = index < names.size() ? std::string(names[index]) + ".wav" : "";
    isLoadPending = true;
}

void GrainSource::loadRequestedSample() {
    samples.collect();
    takeRequestedChoice();
    if (!std::exchange(isLoadPending, false)) return;
    const bool mayLoad = contentManager && !folder.empty() && !fileName.empty() && staysInFolder(fileName);
    ContentRef item = mayLoad ? contentManager->loadSample(folder + "/" + fileName, true) : nullptr;
    // An unchanged item is not published again. A failed load publishes an empty sample in place
    // of the previous one.
    if (item != samples.latest().item) samples.publish(makePlayable(std::move(item)));
}

void GrainSource::setWindow(const GrainWindow& window) {
    windows.collect();
    windows.publish(std::make_unique<GrainWindow>(window));
}

bool GrainSource::adopt() {
    bool hasSampleChanged = false;
    samples.adopt([&](const LoadedSample&) { hasSampleChanged = true; });
    windows.adopt([](const GrainWindow&) {});
    return hasSampleChanged;
}

}  // namespace Zel::H3M::Granular
