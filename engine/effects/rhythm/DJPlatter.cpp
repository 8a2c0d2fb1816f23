#include "engine/effects/rhythm/DJPlatter.h"

#include <algorithm>
#include <cmath>

#include "engine/parameters/ParameterVariants.h"
#include "engine/parameters/SharedTypes.h"

namespace Zel::H3M {

namespace {
const kxParameterTypeString modeType{"Backspin|Stop"};
const kxParameterTypeString beatsType{"Beats 1/4|Beats 1/2|Beats 1|Beats 2|Beats 4|Beats 8"};
const kxParameterTypeString spinupType{"Slow|Mid|Fast"};
const kxParameterTypeFloat startSpeedType{100.0f, 800.0f, "%.0f", "%"};
const kxParameterTypeString noType{"--"};
const kxParameterTypeFloat highpassType{20.0f, 80.0f, "%.0f", "Hz"};
}  // namespace

const kxParameterInfo DJPlatter::parameters[] = {
    {On, "On", 0, 0.0f, "On", &SharedTypes::onOff},
    {Mode, "Mode", 0, 0.0f, "Mode", &modeType},
    {Beats, "Beats", 0, 0.5f, "Beats", &beatsType},
    {Spinup, "Spinup", 0, 0.0f, "Spinup", &spinupType},
    {Curve, "Curve", 0, 0.5f, "Curve", &SharedTypes::biPercent},
    {StartSpeed, "StartSpeed", 0, 0.1428f, "StartSpeed", &startSpeedType},
    {HP, "HP", 0, 0.5f, "HP", &highpassType},
};
const kxParameterInfo DJPlatter::noStartSpeed = variant(parameters[StartSpeed], &noType);

DJPlatter::DJPlatter(kxDSP_Parent* owner, H3ProcessContext* context) : H3Effect(owner, context) {
    registerParameters(parameters, publicCount, parameterCount);
}

const kxParameterInfo* DJPlatter::getParameterInfo(int32_t index) const {
    return index == StartSpeed && !isBackspin() ? &noStartSpeed : H3Effect::getParameterInfo(index);
}

bool DJPlatter::isBackspin() const {
    return modeType.toStep(getParameter(Mode)) == 0;
}

bool DJPlatter::prepare(H3ProcessContext* newContext) {
    H3Effect::prepare(newContext);
    for (Recording& side : recordings) side.prepare(int32_t(18.5f * sampleRate));
    newest = 0;
    smoothing = onePoleCoefficient(100.0f * inverseSampleRate);
    presenceStep = 1.0f / (0.005f * sampleRate);
    reapplyParameters();
    presence = isOn ? 1.0f : 0.0f;
    start();
    return true;
}

void DJPlatter::setParameter(int32_t index, float value) {
    H3Effect::setParameter(index, value);
    if (index == On) {
        const bool wasOn = isOn;
        isOn = value > 0.5f;
        if (isOn && !wasOn && presence == 0.0f) isStarting = true;  // else the platter still turns
    } else if (index == Mode) {
        notifyObserver(ObserverCode::infoChanged, StartSpeed);
        setParameter(Curve, isBackspin() ? 2.0f / 3.0f : 1.0f / 3.0f);
    }
}

void DJPlatter::start() {
    isStarting = false;
    position = newest;
    speed = wantedSpeed = spinSpeed = level = 1.0f;
    progress = 0.0;
    isSpinningUp = isBackspin();
    startSpeed = isBackspin() ? -0.01f * startSpeedType.toPlain(getParameter(StartSpeed)) : 1.0f;
    highpass.setOnePoleHighpass(highpassType.toPlain(getParameter(HP)), sampleRate, true);
}

void DJPlatter::turn() {
    if (isSpinningUp) {
        wantedSpeed = spinSpeed;
        spinSpeed -= spinStep;
        isSpinningUp = spinSpeed >= startSpeed;
    } else {
        progress += progressStep;
        wantedSpeed = progress < 1.0 ? startSpeed * (1.0f - std::pow(float(progress), exponent)) : 0.0f;
    }
    speed += (wantedSpeed - speed) * smoothing;
    if (progress >= 1.0) level -= level * smoothing;
    const double length = recordings[0].getLength();
    position += double(speed);
    if (position < 0.0) position += length;
    if (position >= length) position -= length;
}

void DJPlatter::render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) {
    if (isStarting) start();
    const bool isAudible = (isOn || presence > 0.0f) && level > 1e-5f;
    if (!(*flags & ProcessFlag::inputSilent) || isAudible) *flags &= ~ProcessFlag::outputSilent;

    constexpr double beats[] = {0.25, 0.5, 1.0, 2.0, 4.0, 8.0};
    constexpr float spinupSeconds[] = {0.7f, 0.3f, 0.1f};
    progressStep = context->beatsPerSample / beats[beatsType.toStep(getParameter(Beats))];
    spinStep = (1.0f - startSpeed) / (spinupSeconds[spinupType.toStep(getParameter(Spinup))] * sampleRate);
    const float bend = 2.0f * getParameter(Curve) - 1.0f;
    const float steepness = 3.0f * bend * bend + 1.0f;
    exponent = bend > 0.0f ? steepness : 1.0f / steepness;

    for (int32_t i = offset; i < offset + frames; ++i) {
        const float left = in[0][i], right = in[1][i];
        recordings[0].write(newest, left);
        recordings[1].write(newest, right);
        if (++newest >= recordings[0].getLength()) newest = 0;
        presence = std::clamp(presence + (isOn ? presenceStep : -presenceStep), 0.0f, 1.0f);
        if (presence == 0.0f) {
            out[0][i] = left;
            out[1][i] = right;
            continue;
        }
        float platter[2];
        highpass.processOnePoleStereo(recordings[0].read(position), recordings[1].read(position), platter[0],
                                      platter[1]);
        out[0][i] = left + presence * (level * platter[0] - left);
        out[1][i] = right + presence * (level * platter[1] - right);
        turn();
    }
}

void DJPlatter::Recording::prepare(int32_t newLength) {
    if (newLength != length) samples = std::make_unique<int16_t[]>(length = newLength);
    std::fill_n(samples.get(), length, int16_t(0));
}

void DJPlatter::Recording::write(int32_t index, float sample) {
    samples[index] = int16_t(std::fmin(std::fmax(sample * 3276.8f, -32768.0f), 32767.0f));
}

float DJPlatter::Recording::read(double position) const {
    const auto index = int32_t(position);
    const auto fraction = float(position - index);
    const auto here = float(samples[index]), next = float(samples[index + 1 < length ? index + 1 : 0]);
    return (here + (next - here) * fraction) * (1.0f / 3276.8f);
}

}  // namespace Zel::H3M
