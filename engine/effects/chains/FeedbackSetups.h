#pragma once

#include <span>

#include "engine/parameters/SteppedTypes.h"

namespace Zel::H3M {

// What a delay does to its echoes in the feedback path.
struct FeedbackSetup {
    float shape[8];  // of the parameters from FdbkHP to FdbkComp
    float gain;      // evens out how loud the setups are
};
extern const std::span<const FeedbackSetup> feedbackSetups;
extern const kxParameterTypeString feedbackSetupType;

}  // namespace Zel::H3M
