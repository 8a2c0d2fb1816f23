#pragma once

#include <gtest/gtest.h>

#include "tests/support/RealtimeGuard.h"

// Makes a call as the audio thread does: the test fails if it allocates, frees or locks.
template <class Call>
void expectRealtime(const char* what, Call&& call) {
    const RealtimeGuard guard;
    call();
    const int violations = guard.violations();
    EXPECT_EQ(violations, 0) << what << " calls " << guard.firstViolation();
}
