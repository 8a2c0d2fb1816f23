#pragma once

#include <iosfwd>
#include <string>
#include <utility>
#include <vector>

#include "benchmarks/Measurement.h"

// The results of the rows, by name.
using Findings = std::vector<std::pair<std::string, Measurement>>;

// Tables in Markdown: what plays, how cost grows with its number, and what takes a while.
void printTables(std::ostream& out, const Findings& findings);

// The few figures that tell a musician what to expect.
void printHighlights(std::ostream& out, const Findings& findings);

// Ratios to the reference loop and checksums, to compare later versions with.
void writeBaseline(std::ostream& out, const Findings& findings);

// Prints what has changed since. False when something has become slower.
bool compareWithBaseline(std::ostream& out, std::istream& baseline, const Findings& findings);
