#pragma once

#include "engine/core/kxParameterInfo.h"

namespace Zel::H3M {

// Some parameters change their meaning with another one: a rate in Hz becomes a note value when the effect is
// synced. Such an effect keeps one constant row for each meaning and returns the right one in
// getParameterInfo; the class's table is never written.
//
//     const kxParameterInfo syncedRate = variant(parameters[Rate], &lfoDivisions.type);
constexpr kxParameterInfo variant(kxParameterInfo row, const kxParameterType* type,
                                  const char* name = nullptr) {
    row.type = type;
    if (name) row.name = name;
    return row;
}

}  // namespace Zel::H3M
