#include "tests/support/PinnedLevels.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <fstream>
#include <iterator>
#include <sstream>

#include "tests/support/Signals.h"

namespace {

constexpr int silence = 9000;  // quieter windows are mostly rounding errors
constexpr int tolerance = 10;

// Where branches met, a line may stand twice, as it was and as it is.
using Lines = std::multimap<std::string, std::vector<int>>;

Lines readFixture(const std::string& path) {
    Lines lines;
    std::ifstream file(path);
    for (std::string line, name; std::getline(file, line);) {
        std::istringstream words(line);
        if (words >> name)
            lines.emplace(name,
                          std::vector<int>(std::istream_iterator<int>(words), std::istream_iterator<int>()));
    }
    return lines;
}

void writeFixture(const std::string& path, const Lines& lines) {
    std::ofstream file(path);
    for (const auto& [name, windows] : lines) {
        file << name;
        for (const int level : windows) file << ' ' << level;
        file << '\n';
    }
    EXPECT_TRUE(file.flush()) << "can't write " << path;
}

// The first window that differs, or the number of windows.
size_t firstDifference(const std::vector<int>& measured, const std::vector<int>& pinned) {
    const auto isSame = [](int a, int b) { return std::abs(a - b) <= tolerance; };
    return size_t(std::ranges::mismatch(measured, pinned, isSame).in1 - measured.begin());
}

void expectSame(const PinnedLevels& measured, const Lines& pinned) {
    for (const auto& [name, windows] : measured) {
        ASSERT_TRUE(pinned.contains(name)) << name << " is not in the fixture; REWRITE_LEVELS adds it";
        const auto [first, last] = pinned.equal_range(name);
        const bool isPinned = std::any_of(first, last, [&](const auto& line) {
            return firstDifference(windows, line.second) == windows.size();
        });
        const size_t window = std::min(firstDifference(windows, first->second), windows.size() - 1);
        ASSERT_TRUE(isPinned) << name << ", window " << window << ": " << windows[window] << " instead of "
                              << first->second[window];
    }
    for (const auto& [name, windows] : pinned)
        ASSERT_TRUE(measured.contains(name)) << name << " is only in the fixture; REWRITE_LEVELS removes it";
}

}  // namespace

std::vector<int> windowLevels(std::span<const float> samples) {
    std::vector<int> levels;
    const size_t frames = samples.size() / windowCount;
    for (size_t start = 0; start < samples.size(); start += frames) {
        const double level = -2000.0 * std::log10(double(rmsOf(samples.subspan(start, frames))));
        levels.push_back(level < silence ? int(std::lround(std::max(level, -99999.0))) : silence);
    }
    return levels;
}

void expectPinnedLevels(const std::string& fixture, const std::string& group, const PinnedLevels& measured) {
    Lines pinned = readFixture(fixture);
    const auto isOfGroup = [&](const auto& line) { return line.first.starts_with(group + "/"); };
    if (std::getenv("REWRITE_LEVELS")) {
        std::erase_if(pinned, isOfGroup);
        pinned.insert(measured.begin(), measured.end());
        writeFixture(fixture, pinned);
    } else {
        std::erase_if(pinned, [&](const auto& line) { return !isOfGroup(line); });
        expectSame(measured, pinned);
    }
}
