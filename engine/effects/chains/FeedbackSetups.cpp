#include "engine/effects/chains/FeedbackSetups.h"

namespace Zel::H3M {

namespace {
// clang-format off
constexpr FeedbackSetup setups[] = {
    {{0, 1, 0, 0.5f, 0, 0.5f, 0, 0.88f}, 1},  // Flat
    {{0.15f, 0.65f, 0.05f, 0.3f, 0, 0.5f, 0.15f, 0.88f}, 1},  // Tape Low
    {{0.2f, 0.7f, 0.05f, 0.4f, 0, 0.5f, 0.15f, 0.88f}, 1},  // Tape Low Mid
    {{0.25f, 0.75f, 0.05f, 0.5f, 0, 0.5f, 0.15f, 0.88f}, 1},  // Tape Mid
    {{0.3f, 0.8f, 0.05f, 0.6f, 0, 0.5f, 0.15f, 0.88f}, 1},  // Tape High Mid
    {{0.35f, 0.85f, 0.05f, 0.7f, 0, 0.5f, 0.15f, 0.88f}, 1},  // Tape High
    {{0.25f, 0.8f, 0.3f, 0.3f, 0.25f, 0.5f, 0.15f, 0.88f}, 0.9f},  // EQ Low
    {{0.25f, 0.8f, 0.3f, 0.4f, 0.25f, 0.5f, 0.15f, 0.88f}, 0.9f},  // EQ Low Mid
    {{0.25f, 0.8f, 0.3f, 0.5f, 0.25f, 0.5f, 0.15f, 0.88f}, 0.9f},  // EQ Mid
    {{0.25f, 0.8f, 0.3f, 0.6f, 0.25f, 0.5f, 0.15f, 0.88f}, 0.9f},  // EQ High Mid
    {{0.25f, 0.8f, 0.3f, 0.7f, 0.25f, 0.5f, 0.15f, 0.88f}, 0.9f},  // EQ High
    {{0.25f, 0.9f, 0.6f, 0.3f, 0.45f, 0.5f, 0.15f, 0.88f}, 0.8f},  // Reso Low
    {{0.25f, 0.9f, 0.6f, 0.4f, 0.45f, 0.5f, 0.15f, 0.88f}, 0.8f},  // Reso Low Mid
    {{0.25f, 0.9f, 0.6f, 0.5f, 0.45f, 0.5f, 0.15f, 0.88f}, 0.8f},  // Reso Mid
    {{0.25f, 0.9f, 0.6f, 0.6f, 0.45f, 0.5f, 0.15f, 0.88f}, 0.8f},  // Reso High Mid
    {{0.25f, 0.9f, 0.6f, 0.7f, 0.45f, 0.5f, 0.15f, 0.88f}, 0.8f},  // Reso High
    {{0.35f, 0.9f, 0.8f, 0.3f, 0.8f, 0.5f, 0.6f, 0.88f}, 0.7f},  // Dist Low
    {{0.35f, 0.9f, 0.8f, 0.4f, 0.8f, 0.5f, 0.6f, 0.88f}, 0.7f},  // Dist Low Mid
    {{0.35f, 0.9f, 0.8f, 0.5f, 0.8f, 0.5f, 0.6f, 0.88f}, 0.7f},  // Dist Mid
    {{0.35f, 0.9f, 0.8f, 0.6f, 0.8f, 0.5f, 0.6f, 0.88f}, 0.7f},  // Dist High Mid
    {{0.35f, 0.9f, 0.8f, 0.7f, 0.8f, 0.5f, 0.6f, 0.88f}, 0.7f},  // Dist High
    {{0.4f, 1, 0, 0.5f, 0, 0.5f, 0, 0.88f}, 1},  // Highpass Low
    {{0.5f, 1, 0, 0.5f, 0, 0.5f, 0, 0.88f}, 1},  // Highpass Mid
    {{0.6f, 1, 0, 0.5f, 0, 0.5f, 0, 0.88f}, 1},  // Highpass High
};
// clang-format on
}  // namespace

const std::span<const FeedbackSetup> feedbackSetups{setups};

const kxParameterTypeString feedbackSetupType{
    "Flat|Tape Low|Tape Low Mid|Tape Mid|Tape High Mid|Tape High|EQ Low|EQ Low Mid|EQ Mid|EQ High Mid|"
    "EQ High|Reso Low|Reso Low Mid|Reso Mid|Reso High Mid|Reso High|Dist Low|Dist Low Mid|Dist Mid|"
    "Dist High Mid|Dist High|Highpass Low|Highpass Mid|Highpass High"};

}  // namespace Zel::H3M
