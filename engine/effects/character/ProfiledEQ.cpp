#include "engine/effects/character/ProfiledEQ.h"

#include <algorithm>
#include <cmath>

#include "engine/blocks/maths/Decibels.h"
#include "engine/core/Noise.h"
#include "engine/parameters/SharedTypes.h"

namespace Zel::H3M {

namespace {
constexpr float fadeSpeed = 0.001f;  // per sample

const kxParameterTypeString profileType{
    "Neutral|Amp Bass 1|Amp Bass 2|Amp Guitar 1|Amp Guitar 2|Dance Mix|Earbuds New|Earbuds Old|Boom Box 1|"
    "Boom Box 2|Gramophone 1|Gramophone 2|Headphones 1|Headphones 2|Into The Pale|Low & Soft|Megaphone 1|"
    "Megaphone 2|Phone Handset|Phone Mobile|Radio Transistor 1|Radio Transistor 2|Radio Tube 1|Radio Tube 2|"
    "Speaker Old 1|Speaker Old 2|Speaker Old 3|Studio Large|Studio Medium|Studio Old|Studio Small|"
    "Studio Tiny"};
}  // namespace

const kxParameterInfo ProfiledEQ::parameters[] = {
    {EQDepth, "EQDepth", 0, 0.0f, "Timbre Depth", &SharedTypes::percent},
    {EQVary, "EQVary", 0, 0.0f, "Timbre Vary", &SharedTypes::percent},
    {EQProfile, "EQProfile", 0, 0.0f, "Timbre Profile", &profileType},
    {EQDepthOffset, "EQDepthOffset", 0, 1.0f, "Timbre Depth Offset", &SharedTypes::percent},
};

struct ProfiledEQ::Profile {
    struct Band {
        float frequency, gain, q;  // Hz, dB; at 0 dB it is off
    };
    float highPass[2];  // Hz; 1 is off
    Band bands[4];
    bool isLastBandShelf;  // the others are bells
    float lowPass[2];      // Hz; 20000 is off
    float outputGain;      // dB
};

// clang-format off
const ProfiledEQ::Profile ProfiledEQ::profiles[] = {
    {{1, 1}, {{100, 0, 0.7f}, {2000, 0, 2}, {200, 0, 1}, {2000, 0, 1}}, false, {20000, 20000}, 0},  // Neutral
    {{20, 20}, {{383, -2.2f, 1.94f}, {141, 16.6f, 1}, {2400, 9.2f, 0.7f}, {4830, -4.5f, 8.1f}}, false, {16300, 16300}, -10.4f},  // Amp Bass 1
    {{49, 49}, {{315, -2.7f, 0.94f}, {331, 6.3f, 4.5f}, {1000, -7, 7.1f}, {1900, -5.9f, 7.6f}}, false, {4650, 4650}, 1},  // Amp Bass 2
    {{80, 80}, {{100, 0, 0.7f}, {368, -3.1f, 2.9f}, {460, -8.1f, 0.6f}, {4000, 3.1f, 3.5f}}, false, {4500, 20000}, 4.4f},  // Amp Guitar 1
    {{87, 87}, {{169, -3.8f, 0.4f}, {609, 1.3f, 2.6f}, {1200, -5.9f, 8.5f}, {3500, 1.6f, 1.6f}}, false, {5860, 5860}, 1.2f},  // Amp Guitar 2
    {{90, 200}, {{100, 0, 0.7f}, {2000, 0, 2}, {8500, 6, 1}, {8500, 7, 0.9f}}, true, {14000, 14000}, -2},  // Dance Mix
    {{153, 1}, {{100, 0, 0.7f}, {1600, 6.5f, 9.5f}, {2550, -10.8f, 10}, {8500, -8.6f, 8.6f}}, false, {7380, 20000}, 0},  // Earbuds New
    {{1000, 1000}, {{100, 0, 0.7f}, {2000, 0, 2}, {1550, 6.3f, 4.2f}, {2800, 16, 4.3f}}, false, {1550, 1550}, 2.2f},  // Earbuds Old
    {{160, 160}, {{431, 0.9f, 3.14f}, {955, -6.8f, 3.7f}, {8900, 3.6f, 2}, {1200, -7.6f, 0.4f}}, false, {7380, 20000}, 9.6f},  // Boom Box 1
    {{140, 140}, {{391, 12.6f, 3.14f}, {955, 9.2f, 3.7f}, {2100, -7.7f, 1.2f}, {5000, 12, 6.8f}}, false, {10600, 10600}, -4.4f},  // Boom Box 2
    {{370, 370}, {{415, 6.7f, 6.91f}, {860, -11, 1.2f}, {5200, -12.1f, 7.4f}, {6500, 7.6f, 7.7f}}, false, {4100, 4100}, 6.8f},  // Gramophone 1
    {{200, 200}, {{100, 0, 0.7f}, {2000, 6, 2}, {200, 0, 1}, {2000, 0, 1}}, false, {2800, 2800}, 2.5f},  // Gramophone 2
    {{144, 1}, {{507, -18, 2.49f}, {5600, -10.3f, 0.4f}, {7140, 5.6f, 6.5f}, {9600, -8.1f, 4.9f}}, false, {9770, 20000}, 11.2f},  // Headphones 1
    {{380, 1}, {{507, -7.7f, 0.55f}, {5600, -12.4f, 0.4f}, {7140, 7.4f, 10}, {11500, 9, 10}}, false, {7760, 20000}, 14},  // Headphones 2
    {{77, 1}, {{317, 7.4f, 0.94f}, {400, -11.3f, 5.3f}, {734, 9.9f, 8.5f}, {1500, -9, 4.3f}}, false, {3420, 20000}, -0.2f},  // Into The Pale
    {{100, 200}, {{100, 0, 0.7f}, {2000, 0, 2}, {200, 0, 1}, {2000, 0, 1}}, false, {800, 800}, 0},  // Low & Soft
    {{248, 1}, {{100, 0, 0.7f}, {430, 7.9f, 3.2f}, {1320, 11.3f, 8}, {3000, 14.2f, 7.6f}}, false, {3700, 20000}, -4.2f},  // Megaphone 1
    {{490, 490}, {{100, 0, 0.7f}, {595, -3.6f, 0.9f}, {4940, -12.4f, 5.5f}, {7900, -18, 8.5f}}, false, {2860, 20000}, 4.4f},  // Megaphone 2
    {{1500, 1}, {{100, 0, 0.7f}, {800, 5, 7.9f}, {100, 0, 1}, {2000, 0, 1}}, false, {2270, 2270}, 8.4f},  // Phone Handset
    {{700, 1}, {{811, 2.8f, 1.82f}, {770, -4, 5.3f}, {1950, -1.6f, 10}, {4630, -11, 8.8f}}, false, {2720, 2720}, 3.6f},  // Phone Mobile
    {{600, 600}, {{535, -15.8f, 6.17f}, {1500, -7, 2.1f}, {2260, 2.9f, 6.5f}, {2000, 0, 1}}, false, {2580, 20000}, 7.6f},  // Radio Transistor 1
    {{980, 980}, {{100, 0, 0.7f}, {2000, 0, 2}, {2260, -4.9f, 1.1f}, {6000, -6.3f, 1.2f}}, false, {6170, 6170}, 7},  // Radio Transistor 2
    {{80, 80}, {{124, -9.4f, 0.4f}, {610, -9.9f, 4.1f}, {1460, 10.1f, 6.5f}, {1800, -13.7f, 2.3f}}, false, {3010, 20000}, 9.2f},  // Radio Tube 1
    {{50, 50}, {{205, -8.5f, 3.14f}, {200, 7.4f, 1.5f}, {600, 8.1f, 6.8f}, {2200, 3.1f, 2.9f}}, false, {7010, 20000}, -1.6f},  // Radio Tube 2
    {{90, 90}, {{193, -2.7f, 3.14f}, {300, 15.5f, 7.7f}, {682, 9, 4.3f}, {3800, -16.6f, 6.7f}}, false, {3890, 20000}, -3.2f},  // Speaker Old 1
    {{100, 100}, {{249, 12.2f, 3.14f}, {2000, 0, 2}, {1200, 9.2f, 10}, {1800, -5, 5.7f}}, false, {6010, 20000}, -2.8f},  // Speaker Old 2
    {{100, 100}, {{153, 4.1f, 1}, {240, -18, 7.7f}, {700, 7.9f, 5.6f}, {1650, 7.2f, 3.1f}}, false, {5860, 20000}, -3},  // Speaker Old 3
    {{65, 65}, {{139, -9.2f, 3.93f}, {560, -7.6f, 9.2f}, {4000, 4, 10}, {6900, 4.7f, 5.6f}}, false, {16700, 20000}, 0},  // Studio Large
    {{90, 90}, {{341, 1.3f, 3.9f}, {490, -6.5f, 8.1f}, {3340, 7.7f, 9.4f}, {4900, 4.5f, 7.9f}}, false, {15100, 20000}, 0.2f},  // Studio Medium
    {{50, 1}, {{362, 3.6f, 7.9f}, {610, 7.6f, 7.9f}, {890, -6.1f, 9.5f}, {2000, 0, 1}}, false, {7570, 20000}, -0.4f},  // Studio Old
    {{140, 140}, {{431, -10.6f, 7.1f}, {625, -13, 7.9f}, {2500, -6.3f, 0.5f}, {2800, -5.2f, 4.7f}}, false, {13300, 13300}, 7.4f},  // Studio Small
    {{480, 1}, {{535, -6.5f, 2.59f}, {880, 6.5f, 7.9f}, {940, -8.6f, 0.4f}, {8840, 4, 7.7f}}, false, {14700, 20000}, 9},  // Studio Tiny
};
// clang-format on

ProfiledEQ::ProfiledEQ(kxDSP_Parent* owner, H3ProcessContext* context) : H3Effect(owner, context) {
    registerParameters(parameters, publicCount, parameterCount);
}

bool ProfiledEQ::prepare(H3ProcessContext* newContext) {
    H3Effect::prepare(newContext);
    varyTick.prepare(sampleRate, 0.3f);
    depthTick.prepare(sampleRate);
    depthSmoothing = onePoleCoefficient(0.5f * float(depthTick.getPeriod()) / sampleRate);
    reapplyParameters();
    depth = depthTarget;
    designFilters(true);
    dry = fadeStep = 0.0f;
    return true;
}

void ProfiledEQ::setParameter(int32_t index, float value) {
    H3Effect::setParameter(index, value);
    if (index == EQDepth || index == EQDepthOffset) depthTarget = wantedDepth();
    if (index == EQProfile) wantedProfile = profileType.toStep(value);
}

void ProfiledEQ::designFilters(bool reset) {
    profile = wantedProfile;
    const Profile& p = profiles[profile];
    const float amount = depth * (2.0f - depth),
                highest = 0.49f * sampleRate;  // beyond, filters are unstable
    for (int i = 0; i < 2; ++i) {
        Stage& high = stages[HighPass + i];
        high.isOn = p.highPass[i] > 1.0f;
        const float corner = amount * (p.highPass[i] - 10.0f) + 10.0f;
        high.blend = std::min((corner - 10.0f) / 30.0f, 1.0f);  // below 40 Hz it only fades in
        if (high.isOn) high.filter.setHighpass(std::max(corner, 40.0f), 1.0f, 1.0f, sampleRate, reset);

        Stage& low = stages[LowPass + i];
        low.isOn = p.lowPass[i] < 20000.0f;
        if (low.isOn)
            low.filter.setLowpass(std::min(20000.0f - amount * (20000.0f - p.lowPass[i]), highest), 1.0f,
                                  1.0f, sampleRate, reset);
    }
    for (int i = 0; i < 4; ++i) {
        const Profile::Band& band = p.bands[i];
        Stage& stage = stages[Bands + i];
        stage.isOn = band.gain != 0.0f;
        if (!stage.isOn) continue;
        const float amplitude = decibelsToGain(0.5f * amount * band.gain);
        const float frequency = std::min(band.frequency, highest);
        if (i == 3 && p.isLastBandShelf) {
            stage.filter.setHighShelf(frequency, amplitude, band.q, 1.0f, sampleRate, reset);
        } else {
            stage.filter.setPeak(frequency, amplitude, band.q, 1.0f, sampleRate, reset);
        }
    }
    outputGain = decibelsToGain(amount * p.outputGain);
    soundingCount = 0;
    for (Stage& stage : stages)
        if (stage.isOn) sounding[soundingCount++] = &stage;
}

void ProfiledEQ::varyDepth() {
    depthTarget = std::min((whiteNoise() * 0.6f * getParameter(EQVary) + 1.0f) * wantedDepth(), 1.0f);
}

void ProfiledEQ::advanceFade() {
    dry += fadeStep;
    if (dry >= 1.0f) {
        designFilters(true);
        dry = 1.0f - fadeSpeed;
        fadeStep = -fadeSpeed;
    } else if (dry <= 0.0f) {
        dry = fadeStep = 0.0f;
    }
}

void ProfiledEQ::rest(int32_t) {
    depthTarget = wantedDepth();
    dry = fadeStep = 0.0f;
    if (profile == wantedProfile && depth == depthTarget) return;
    depth = depthTarget;
    designFilters(true);
}

void ProfiledEQ::render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) {
    if (fadeStep == 0.0f && profile != wantedProfile) fadeStep = fadeSpeed;

    for (int32_t i = offset; i < offset + frames; ++i) {
        if (depthTick.next() && depth != depthTarget && fadeStep == 0.0f) {
            depth += (depthTarget - depth) * depthSmoothing;
            if (std::fabs(depth - depthTarget) < 0.0001f) depth = depthTarget;
            designFilters(false);
        }
        if (varyTick.next()) varyDepth();
        if (fadeStep != 0.0f) advanceFade();

        const float left = in[0][i], right = in[1][i];
        float wetLeft = left, wetRight = right;
        for (int32_t k = 0; k < soundingCount; ++k) {
            Stage& stage = *sounding[k];
            float filteredLeft, filteredRight;
            stage.filter.processStereo(wetLeft, wetRight, filteredLeft, filteredRight);
            wetLeft += stage.blend * (filteredLeft - wetLeft);
            wetRight += stage.blend * (filteredRight - wetRight);
        }
        out[0][i] = outputGain * wetLeft * (1.0f - dry) + dry * left;
        out[1][i] = outputGain * wetRight * (1.0f - dry) + dry * right;
    }
}

}  // namespace Zel::H3M
