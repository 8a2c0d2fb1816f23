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

PinnedLevels readFixture(const std::string& path) {
    PinnedLevels levels;
    std::ifstream file(path);
    for (std::string line, name; std::getline(file, line);) {
        std::istringstream words(line);
        if (!(words >> name)) continue;
        EXPECT_FALSE(levels.contains(name)) << name << " stands there twice, as after a merge";
        levels[name].assign(std::istream_iterator<int>(words), {});
    }
    return levels;
}

void writeFixture(const std::string& path, const PinnedLevels& levels) {
    std::ofstream file(path);
    for (const auto& [name, windows] : levels) {
        file << name;
        for (const int level : windows) file << ' ' << level;
        file << '\n';
    }
    EXPECT_TRUE(file.flush()) << "can't write " << path;
}

void expectSame(const PinnedLevels& measured, const PinnedLevels& pinned) {
    ASSERT_EQ(measured.size(), pinned.size()) << "lines in the fixture; REWRITE_LEVELS adds them";
    for (const auto& [name, windows] : measured) {
        ASSERT_TRUE(pinned.contains(name) && pinned.at(name).size() == windows.size()) << name;
        for (size_t window = 0; window < windows.size(); ++window)
            ASSERT_NEAR(windows[window], pinned.at(name)[window], tolerance) << name << ", window " << window;
    }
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
    PinnedLevels pinned = readFixture(fixture);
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
