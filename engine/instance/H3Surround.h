#pragma once

namespace Zel::H3M {

// Marks an object that handles surround layouts.
class H3Surround {
public:
    virtual ~H3Surround() = default;
};

}  // namespace Zel::H3M
