/*
 * Turns measurements into Markdown tables, short highlights, a tab-separated baseline, and a
 * comparison with an earlier baseline. Everything here reads the same list of findings and leaves
 * it unchanged. The first cost of a finding belongs to blocks of 64 and the second to blocks of
 * 512, while a row timed by calls fills just the first. compareWithBaseline parses what
 * writeBaseline writes, so the two must agree on the order of the fields and on the tabs between
 * them.
 */
#include "benchmarks/Findings.h"

#include <cstdio>
#include <istream>
#include <map>
#include <ostream>
#include <sstream>
#include <utility>

namespace {

// Three significant digits.
std::string number(double value) {
    // Larger values get fewer decimals: 12.34 gives 12.3, and 0.5 gives 0.500. Three decimals are
    // the limit, so 0.0123 gives 0.012.
    const int decimals = value >= 100.0 ? 0 : value >= 10.0 ? 1 : value >= 1.0 ? 2 : 3;
    char text[64];
    std::snprintf(text, sizeof text, "%.*f", decimals, value);
    return text;
}

// Nanoseconds for each frame times 48000 frames is the work in one second of sound. Dividing by
// 1e9 and multiplying by 100 gives the factor 1e-7: 1000 ns a frame make 4.8e7 * 1e-7 = 4.8 %.
std::string percentOfCore(const Measurement& found) {
    return number(found.costs[0].nanoseconds * Measurement::sampleRate * 1e-7) + " %";
}

enum class Show { Load, Time, Memory };
struct Highlight {
    const char* text;
    // Has to equal the full name of a row, group included. A highlight whose row was not measured
    // prints nothing.
    const char* row;
    Show show;
};
constexpr Highlight highlights[] = {
    {"Open, nothing playing", "plug-in/nothing playing", Show::Load},
    {"1 note", "plug-in/1 note", Show::Load},
    {"16 notes", "plug-in/16 notes", Show::Load},
    {"32 notes, the most that an instance plays", "plug-in/32 notes", Show::Load},
    {"16 notes through five effects", "plug-in/16 notes, five effects", Show::Load},
    {"16 notes while a DAW moves 200 parameters", "plug-in/16 notes, 200 parameters moving", Show::Load},
    {"Opening an instance", "designed editor/open an instance", Show::Time},
    {"Opening its editor", "designed editor/open, paint and close", Show::Time},
    {"Loading a program with five effects", "plug-in/load a program with five effects", Show::Time},
    {"Memory of each further instance", "designed editor/open an instance", Show::Memory},
    {"Memory of an open editor", "designed editor/open, paint and close", Show::Memory},
};

struct Ratios {
    // In the order of Measurement::costs, so one index serves both.
    double byBlockSize[2] = {};
    std::string sound;
};

}  // namespace

void printTables(std::ostream& out, const Findings& findings) {
    // Each table has a title only when it has rows.
    const auto table = [&](const char* title, auto&& isRow, auto&& printRow) {
        for (const auto& [name, found] : findings) {
            if (!isRow(found)) continue;
            // The first matching row prints the title and swaps it for an empty string, so the
            // title appears once, and not at all without rows.
            out << std::exchange(title, "") << "| " << name;
            printRow(found);
            out << " |\n";
        }
    };
    table(
        "\nNanoseconds for each frame of sound at 48 kHz: the median, and the 99th percentile of single "
        "blocks. The checksum changes when the sound does.\n\n"
        "| | blocks of 64 | 99th | blocks of 512 | 99th | checksum |\n|---|--:|--:|--:|--:|---|\n",
        [](const Measurement& found) { return !found.isCall; },
        [&](const Measurement& found) {
            for (const Measurement::Cost& cost : found.costs)
                out << " | " << number(cost.nanoseconds) << " | " << number(cost.percentile99);
            out << " | " << found.sound;
        });
    table(
        "\nHow cost grows: nanoseconds for each frame in blocks of 64, and memory.\n\n"
        "| | all | each | KB each |\n|---|--:|--:|--:|\n",
        [](const Measurement& found) { return found.units > 0 && !found.isCall; },
        [&](const Measurement& found) {
            // The cost of all units together. With 16 units and 800 ns, each takes 50 ns.
            const double all = found.costs[0].nanoseconds;
            out << " | " << number(all) << " | " << number(all / found.units) << " | "
                << (found.bytes ? number(double(found.bytes) / 1024.0 / found.units) : "");
        });
    table(
        "\nWhat takes a while: milliseconds, and memory.\n\n| | median | slowest | KB |\n|---|--:|--:|--:|\n",
        [](const Measurement& found) { return found.isCall; },
        [&](const Measurement& found) {
            // Nanoseconds times 1e-6 are milliseconds. With 15 calls the 99th percentile is the
            // largest time, which is why the column is called slowest.
            out << " | " << number(found.costs[0].nanoseconds * 1e-6) << " | "
                << number(found.costs[0].percentile99 * 1e-6) << " | "
                << (found.bytes ? number(double(found.bytes) / 1024.0) : "");
        });
}

void printHighlights(std::ostream& out, const Findings& findings) {
    out << "| at 48 kHz, in blocks of 64 | |\n|---|--:|\n";
    for (const Highlight& highlight : highlights) {
        // The outer loop runs over the highlights, so they keep their own order whatever the order
        // of the findings.
        for (const auto& [name, found] : findings) {
            if (name != highlight.row) continue;
            out << "| " << highlight.text << " | ";
            switch (highlight.show) {
                case Show::Load:
                    out << percentOfCore(found) << " of one core";
                    break;
                case Show::Time:
                    out << number(found.costs[0].nanoseconds * 1e-6) << " ms";
                    break;
                case Show::Memory:
                    out << number(double(found.bytes) / 1048576.0) << " MB";
                    break;
            }
            out << " |\n";
        }
    }
}

// Tabs separate the fields because names contain spaces and commas. Ratios are stored instead of
// nanoseconds, so a baseline can serve on another machine; number() rounds them first.
void writeBaseline(std::ostream& out, const Findings& findings) {
    for (const auto& [name, found] : findings)
        out << name << '\t' << number(found.costs[0].ratio) << '\t' << number(found.costs[1].ratio) << '\t'
            << found.sound << '\n';
}

bool compareWithBaseline(std::ostream& out, std::istream& baseline, const Findings& findings) {
    constexpr double tolerance = 1.15;  // runs differ by a tenth at times
    std::map<std::string, Ratios> before;
    for (std::string line; std::getline(baseline, line);) {
        // Without a tab, find gives npos, and npos + 1 wraps to 0, so the whole line is taken.
        std::istringstream fields(line.substr(line.find('\t') + 1));
        Ratios& ratios = before[line.substr(0, line.find('\t'))];
        // Skipping white space drops the tab before the sound. The rest of the line is then read
        // whole, because a sound can contain spaces, as in a checksum followed by a count of
        // subnormals.
        fields >> ratios.byBlockSize[0] >> ratios.byBlockSize[1] >> std::ws;
        std::getline(fields, ratios.sound);
    }

    bool isSlower = false;
    size_t same = 0;
    out << "| | blocks of 64 | blocks of 512 | sound |\n|---|--:|--:|---|\n";
    for (const auto& [name, found] : findings) {
        const auto place = before.find(name);
        if (place == before.end()) {
            // New rows count neither as slower nor as unchanged, though they are part of the total
            // below.
            out << "| " << name << " | new | new | |\n";
            continue;
        }
        bool moved = found.sound != place->second.sound;
        std::string changes[2];
        // Calls have no second cost to compare.
        for (int i = 0; i < (found.isCall ? 1 : 2); ++i) {
            // Above 1 means slower than before. A ratio of 2.4 against 2.0 gives 1.2, beyond the
            // tolerance, and is reported as slower; 1.6 against 2.0 gives 0.8, below 1 / 1.15 =
            // 0.87, and is reported without counting as slower.
            const double factor = found.costs[i].ratio / place->second.byBlockSize[i];
            if (factor < tolerance && factor > 1.0 / tolerance) continue;
            changes[i] = "cost x " + number(factor);
            isSlower |= factor >= tolerance;
            moved = true;
        }
        same += !moved;
        if (moved)
            out << "| " << name << " | " << changes[0] << " | " << changes[1] << " | "
                << (found.sound != place->second.sound ? "changed" : "") << " |\n";
    }
    out << "\n" << same << " of " << findings.size() << " as before.\n";
    // A changed sound is listed in the table but does not affect the result.
    return !isSlower;
}
