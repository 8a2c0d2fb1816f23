#pragma once

#include <functional>
#include <string>
#include <utility>
#include <vector>

#include "benchmarks/Measurement.h"

// A row of the benchmark tables. Each is an object at namespace scope, or is made by one:
//
//     const Row gain("blocks/Gain", [](Measurement& row) {
//         row.play([](float* left, float* right, int32_t frames) { ... });
//     });
struct Row {
    using Measure = std::function<void(Measurement&)>;

    Row(std::string name, Measure measure) { all().emplace_back(std::move(name), std::move(measure)); }

    static std::vector<std::pair<std::string, Measure>>& all() {
        static std::vector<std::pair<std::string, Measure>> rows;
        return rows;
    }
};
