#include "fixed_block_fx/common/OnePoleCoefficients.h"

#include "fixed_block_fx/filters/Coefficients.h"

namespace Zel::FixedBlock {

namespace {

// Both corners are in radians per sample.
PoleRange between(double fast, double slow) {
    return {float(onePoleFeedback(fast)), float(onePoleFeedback(slow))};
}

}  // namespace

[[gnu::init_priority(101)]] const OnePoleCoefficients onePoleCoefficients = {
    .gateAttack = float(onePoleFeedback(0.05130441790462779)),           // 360 Hz
    .gateRelease = float(onePoleFeedback(5.9982336469184934e-05)),       // 0.421 Hz
    .bus = {between(0.14272718144823712, 0.0008002869051604508),         // 1002 to 5.6 Hz
            between(0.0005000902577841094, 4.9866549207758556e-05)},     // 3.51 to 0.35 Hz
    .vintage = {between(0.142717354927317, 0.0007123792865282978),       // 1002 to 5 Hz
                between(9.987557243850263e-05, 6.981316825394527e-06)},  // 0.7 to 0.049 Hz
    .vca = {between(0.14295913951816944, 0.0005000902577841094),         // 1003 to 3.51 Hz
            between(0.0007001263676915314, 4.9866549207758556e-05)},     // 4.9 to 0.35 Hz
    .opto = {between(0.10545806598617374, 0.0002999116823459247),        // 740 to 2.1 Hz
             between(0.0005000902577841094, 9.973310053857283e-06)},     // 3.51 to 0.07 Hz
    .wah = {between(0.0005699034292226382, 1.4105109796830292e-05),      // 4 to 0.099 Hz
            between(0.0005699034292226382, 1.4247585412107598e-06)},     // 4 to 0.01 Hz
};

}  // namespace Zel::FixedBlock
