#pragma once

#include <string>

#include "engine/patch/H3Patch.h"

namespace Zel::H3M {

struct H3XmlNode;

// Writes a patch, or one of its parts, as a document. Posted values count as set. Message thread.
class PatchWriter {
public:
    explicit PatchWriter(H3Patch& patch) : patch(patch) {}

    std::string writePatch() const;
    // writeAll: parameters at their defaults too.
    std::string writePart(const H3PartSlot& slot, bool writeAll) const;

private:
    void writePartParameters(H3XmlNode& parent, const H3PartSlot& slot, bool writeAll) const;
    void writeAssignments(H3XmlNode& parent, const H3PartSlot& slot) const;

    H3Patch& patch;
};

}  // namespace Zel::H3M
