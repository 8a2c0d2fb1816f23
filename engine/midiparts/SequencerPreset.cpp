/*
 * Converts a preset between an array of values and text with a line such as "Param 3: 0.500000"
 * for each value that is present. Reading starts with all values missing and skips lines it can't
 * use, so a partial text gives a partial preset. Writing goes through a second file that then
 * takes the place of the first.
 */
#include "engine/midiparts/SequencerPreset.h"

#include <algorithm>
#include <charconv>
#include <filesystem>

#include "engine/content/H3File.h"
#include "engine/core/Log.h"
#include "engine/util/Numbers.h"

namespace Zel::H3M {

namespace {

constexpr std::string_view prefix = "Param ";

void readLine(std::string_view line, SequencerPreset& preset) {
    if (!line.starts_with(prefix)) return;
    line.remove_prefix(prefix.size());
    int32_t number = 0;
    const auto [end, error] = std::from_chars(line.data(), line.data() + line.size(), number);
    // The number becomes an array index below, so it is checked here.
    if (error != std::errc() || number < 0 || number >= SequencerPreset::size) return;
    line.remove_prefix(size_t(end - line.data()));
    if (!line.starts_with(':')) return;
    const auto value = parseFloat(line.substr(1));
    // Larger values are limited to 0 to 1, so 1.5 is stored as 1.
    if (value && *value > SequencerPreset::missing)
        preset.values[size_t(number)] = std::clamp(*value, 0.0f, 1.0f);
}

}  // namespace

SequencerPreset SequencerPreset::fromText(std::string_view text) {
    SequencerPreset preset;
    preset.values.fill(missing);
    while (!text.empty()) {
        // Without a line break find returns the largest size_t, and the rest of the text is the
        // line.
        const size_t length = std::min(text.find('\n'), text.size());
        readLine(text.substr(0, length), preset);
        // Skips the line break too, if there is one.
        text.remove_prefix(std::min(length + 1, text.size()));
    }
    return preset;
}

std::string SequencerPreset::toText() const {
    std::string text;
    for (int32_t number = 0; number < size; ++number) {
        if (values[size_t(number)] == missing) continue;
        text.append(prefix).append(formatInteger(number)).append(": ");
        text.append(formatFixed(values[size_t(number)], 6)).append("\n");
    }
    return text;
}

std::optional<SequencerPreset> SequencerPreset::read(const std::string& path) {
    const auto file = h3OpenFile(path, false);
    int32_t length = 0;
    const auto bytes = file ? readFileBytes(*file, length, 0) : nullptr;
    if (!bytes) return {};
    return fromText({reinterpret_cast<const char*>(bytes.get()), size_t(length)});
}

bool SequencerPreset::write(const std::string& path) const {
    const std::string text = toText();
    // The old preset stays whole if writing fails halfway.
    const std::string fresh = path + ".new";
    std::error_code error;
    // A failure here shows when the file is opened, and rename sets the error anew.
    std::filesystem::create_directories(std::filesystem::path(path).parent_path(), error);
    auto file = h3OpenFile(fresh, true);
    const bool isWritten = file && file->write(text.data(), int32_t(text.size()));
    // Let go before the rename, which some systems refuse for an open file.
    file.reset();
    if (isWritten) std::filesystem::rename(fresh, path, error);
    if (isWritten && !error) return true;
    h3DebugPrint(LogLevel::always, "Preset was not stored, since %s can't be written", path.c_str());
    return false;
}

}  // namespace Zel::H3M
