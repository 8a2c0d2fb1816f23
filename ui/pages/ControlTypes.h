#pragma once

#include "ui/touch/connectables/TouchConnectableFocusComponent.h"

namespace Zel {

template <class... Controls>
struct ControlList {};

// The controls that pages can name, one to a line. Each names its record as Data.
// clang-format off
using ControlTypes = ControlList<
    TouchConnectableFocusComponent>;
// clang-format on

}  // namespace Zel
