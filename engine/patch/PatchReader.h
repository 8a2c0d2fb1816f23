#pragma once

#include <memory>

#include "engine/patch/H3Patch.h"
#include "engine/patch/PatchDocument.h"

namespace Zel::H3M {

// Reads the elements of a document into a patch, and makes its parts and assignments. Message thread.
class PatchReader {
public:
    explicit PatchReader(H3Patch& patch) : patch(patch) {}

    // A part that can't be created leaves its entry empty.
    H3PartTreeEntry readPart(const H3XmlNode& element, H3Assignments& assignments);
    // A part of the element's type and name; null for an unknown type.
    std::shared_ptr<H3PartSlot> createPart(const H3XmlNode& element);
    // A child of the root that is neither a part nor an assignment.
    void readRootElement(const H3XmlNode& element, PatchDocument::ValueReader& values);
    // deactivate: only a controller that has no assignments yet gets one that works at once.
    void readAssignments(const H3XmlNode& part, H3PartSlot& target, bool deactivate,
                         H3Assignments& assignments);
    void readAssignment(const H3XmlNode& element, H3PartSlot& target, bool deactivate,
                        H3Assignments& assignments);

private:
    void readSystemElement(const H3XmlNode& element, PatchDocument::ValueReader& values);

    H3Patch& patch;
};

}  // namespace Zel::H3M
