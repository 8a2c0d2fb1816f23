#include "engine/samples/SampleMapHalion.h"

#include <algorithm>
#include <atomic>

#include "engine/content/content.h"
#include "engine/core/Codes.h"

namespace Zel::H3M {

namespace {

// Where the fields of a sample record lie. Newer programs count the ranges from the record's end.
struct Layout {
    size_t ranges;  // four bytes, each 4 from the next
    size_t rootKey, noTracking, coarse, semitones, fine, gain;
};
constexpr Layout oldLayout = {687, 715, 764, 700, 772, 616, 584};
constexpr Layout newLayout = {1157, 39, 52, 40, 44, 48, 0};
constexpr int32_t firstNewVersion = 4111;
constexpr size_t newTail = 1312;  // bytes from where the ranges are counted to the record's end

// Where the last sample was found, of four places: all samples of a program tend to be in the same place.
std::atomic<uint32_t> lastFound = 0;

std::string_view readText(ByteReader& fields, std::span<const uint8_t> record) {
    const auto start = record.begin() + ptrdiff_t(std::min(fields.getPosition(), record.size()));
    const auto end = std::find(start, record.end(), uint8_t(0));
    fields.readBytes(size_t(end - start) + 1);  // with its terminator, or the record is damaged
    return {reinterpret_cast<const char*>(record.data()) + (start - record.begin()), size_t(end - start)};
}

// Reads a zone and the name of its sample; false for a damaged record.
bool readZone(std::span<const uint8_t> record, SampleZone& zone, std::string_view& name) {
    ByteReader fields(record, std::endian::big);
    const bool isNew = fields.read<int32_t>() >= firstNewVersion;
    fields.seek(8);
    name = readText(fields, record);
    readText(fields, record);
    const size_t parameters = fields.getPosition();
    const Layout& layout = isNew ? newLayout : oldLayout;
    if (isNew && record.size() < newTail) return false;
    const size_t ranges = layout.ranges + (isNew ? record.size() - newTail : parameters);
    zone.lowKey = fields.readAt<int8_t>(ranges);
    zone.highKey = fields.readAt<int8_t>(ranges + 4);
    zone.lowVelocity = fields.readAt<int8_t>(ranges + 8);
    zone.highVelocity = fields.readAt<int8_t>(ranges + 12);
    // NOLINTNEXTLINE(bugprone-signed-char-misuse): the field is a signed number, not a character.
    zone.rootKey = fields.readAt<int8_t>(parameters + layout.rootKey);
    if (fields.readAt<int32_t>(parameters + layout.noTracking) != 0) zone.rootKey = 0;
    const auto coarse = fields.readAt<int32_t>(parameters + layout.coarse);
    const auto semitones = fields.readAt<int32_t>(parameters + layout.semitones);
    const auto fine = fields.readAt<float>(parameters + layout.fine);
    zone.tune = (float(coarse) - 5.0f) * 12.0f + float(semitones) + 2.0f * fine - 1.0f;
    zone.gain = float(fields.readAt<double>(parameters + layout.gain));
    return !fields.failed();
}

}  // namespace

SampleMapHalion::SampleMapHalion(std::string path, std::span<const uint8_t> bytes, content& manager)
    : MultiSampleMap(std::move(path)) {
    ByteReader file(bytes, std::endian::big);
    file.seek(60);
    if (file.readCode() != code("HaPa")) return;
    const auto headerSize = file.read<uint32_t>();
    file.readBytes(headerSize);
    // What is left after the last record is shorter than any.
    while (file.getPosition() + 1000 < bytes.size()) {
        const uint32_t id = file.readCode();
        const auto size = file.read<uint32_t>();
        const std::span<const uint8_t> record = file.readBytes(size);
        if (file.failed()) break;
        SampleZone zone;
        std::string_view name;
        if (id != code("HaSm") || !readZone(record, zone, name) || zone.highVelocity == 0 ||
            !(zone.gain > 0.0f))
            continue;
        if (ContentRef sample = loadSample(name, manager)) addZone(zone, std::move(sample));
    }
    sortZones();
}

// Programs name samples by a path of the machine that they were made on: what counts is the last folder.
ContentRef SampleMapHalion::loadSample(std::string_view name, content& manager) const {
    std::string path(name);
    std::replace(path.begin(), path.end(), '\\', '/');
    const size_t slash = path.rfind('/');
    const std::string fileName = path.substr(slash + 1);
    std::string inFolder = fileName;
    if (slash != path.npos && slash > 0) {
        inFolder = path.substr(path.rfind('/', slash - 1) + 1);
        if (inFolder.starts_with("samples/") || inFolder.starts_with("Samples/")) inFolder = fileName;
    }
    const std::string candidates[] = {inFolder, "samples/" + inFolder, fileName, "samples/" + fileName};
    const uint32_t first = lastFound.load(std::memory_order_relaxed);
    for (uint32_t i = first; i < first + 4; ++i) {
        if (ContentRef sample = manager.loadSample(std::string(getFolder()) + candidates[i % 4], true)) {
            lastFound.store(i % 4, std::memory_order_relaxed);
            return sample;
        }
    }
    return nullptr;
}

}  // namespace Zel::H3M
