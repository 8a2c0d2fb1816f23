#pragma once

#include <algorithm>
#include <set>
#include <vector>

namespace Steinberg::Linux {
class IRunLoop;
}

// JUCE 7's VST3 wrapper keeps the host's run loop here once for each open editor, and erases it when one
// closes. A multiset then erases all that are equal: where plug-ins share one run loop, as in Ardour, no
// event or timer would reach the other instances any more. This one erases a single entry.
template <>
class std::multiset<Steinberg::Linux::IRunLoop*> {
public:
    void insert(Steinberg::Linux::IRunLoop* loop) { loops.push_back(loop); }
    void erase(Steinberg::Linux::IRunLoop* loop) {
        const auto place = std::find(loops.begin(), loops.end(), loop);
        if (place != loops.end()) loops.erase(place);
    }
    auto begin() const { return loops.begin(); }
    auto end() const { return loops.end(); }
    bool empty() const { return loops.empty(); }

private:
    std::vector<Steinberg::Linux::IRunLoop*> loops;
};
