#pragma once

#include <map>
#include <span>
#include <string>
#include <vector>

// Pins how something sounds: the levels of 24 windows must stay within 0.1 dB of a fixture. This only notices
// change; whether the sound is right is for other tests to say.
//
// Its name, "group/what/...", leads to the level of each window in hundredths of a dB below full scale.
using PinnedLevels = std::map<std::string, std::vector<int>>;
constexpr int windowCount = 24;

std::vector<int> windowLevels(std::span<const float> samples);

// Compares with all lines of this group in a fixture file. With the environment variable REWRITE_LEVELS set,
// it rewrites them instead: the other lines stay as they are, and the file is sorted, so that branches merge.
void expectPinnedLevels(const std::string& fixture, const std::string& group, const PinnedLevels& measured);
