// Measures what the engine and the plug-in cost. See ./bench.
#include <unistd.h>

#include <algorithm>
#include <fstream>
#include <iostream>
#include <iterator>
#include <sstream>
#include <string_view>

#include "benchmarks/Findings.h"
#include "benchmarks/Row.h"
#include "engine/core/Noise.h"

namespace {

// These paths are relative, so the program has to be started in the directory that contains
// benchmarks and README.md.
constexpr const char* baselineFile = "benchmarks/baseline.txt";
constexpr const char* tablesFile = "benchmarks/results.md";
constexpr const char* readme = "README.md";

Findings measure(std::string_view filter) {
    auto& rows = Row::all();
    const auto group = [](const auto& row) { return row.first.substr(0, row.first.find('/')); };
    // Rows register during static initialisation, whose order across source files is not fixed.
    // Sorting by the part before the slash brings groups together, and a stable sort keeps the
    // order within a file.
    std::stable_sort(rows.begin(), rows.end(), [&](auto& a, auto& b) { return group(a) < group(b); });
    const bool isWatched = isatty(STDERR_FILENO);
    Findings findings;
    for (const auto& [name, measureRow] : rows) {
        // An empty filter is found in every name and so selects all rows.
        if (name.find(filter) == std::string::npos) continue;
        if (isWatched) std::cerr << '\r' << name << "\x1b[K" << std::flush;
        Zel::H3M::setWhiteNoiseState(1);  // the same sound whatever was measured before
        // The row writes straight into the new element. The reference is used before the next
        // emplace_back could move the elements.
        measureRow(findings.emplace_back(name, Measurement()).second);
    }
    if (isWatched) std::cerr << "\r\x1b[K";
    return findings;
}

// Puts the text between the two marks of a file.
bool paste(const char* path, std::string_view text) {
    constexpr std::string_view begin = "<!-- figures of ./bench --save -->\n", end = "<!-- end -->";
    std::ifstream in(path);
    const std::string page(std::istreambuf_iterator<char>(in), {});
    const size_t first = page.find(begin), last = page.find(end, first);
    // Has to return before the output is opened, since opening empties the file.
    if (first == std::string::npos || last == std::string::npos) return false;
    std::ofstream out(path);
    // Both marks are written back, so that the next save finds them again.
    out << page.substr(0, first + begin.size()) << text << page.substr(last);
    return bool(out.flush());
}

int save(const Findings& findings) {
    std::ofstream baseline(baselineFile), tables(tablesFile);
    writeBaseline(baseline, findings);
    printTables(tables, findings);
    std::ostringstream highlights;
    printHighlights(highlights, findings);
    // The readme is touched only after the other two files are written out.
    if (baseline.flush() && tables.flush() && paste(readme, highlights.str())) return 0;
    std::cerr << baselineFile << ", " << tablesFile << " or " << readme << " can't be written.\n";
    return 1;
}

}  // namespace

int main(int count, char** arguments) {
    const std::string_view first = count > 1 ? arguments[1] : "";
    const bool isOption = first.starts_with("--");
    // After an option the filter is the second argument; otherwise it is the first.
    const Findings findings = measure(isOption ? count > 2 ? arguments[2] : "" : first);
    if (findings.empty()) {
        std::cerr << "No row has such a name. " << tablesFile << " lists them.\n";
        return 1;
    }
    bool failed = false;
    for (const auto& [name, found] : findings) {
        if (found.failed)
            std::cerr << name << " leaves its input unchanged: give it settings with which it works.\n";
        failed |= found.failed;
    }
    // A failed row prevents saving, so the earlier baseline stays.
    if (first == "--save") return failed ? 1 : save(findings);
    if (first == "--compare") {
        std::ifstream baseline(baselineFile);
        // Compares before it looks at failed, so the table is printed in either case.
        return compareWithBaseline(std::cout, baseline, findings) && !failed ? 0 : 1;
    }
    printTables(std::cout, findings);
    return failed ? 1 : 0;
}
