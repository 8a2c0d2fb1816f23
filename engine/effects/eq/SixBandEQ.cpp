#include "engine/effects/eq/SixBandEQ.h"

#include <algorithm>
#include <cmath>
#include <cstring>

#include "engine/blocks/maths/Decibels.h"
#include "engine/parameters/ParameterVariants.h"
#include "engine/parameters/SharedTypes.h"

namespace Zel::H3M {

namespace {

const kxParameterTypeExp lowCutFreqType{20.0f, 8000.0f, "Hz"};
const kxParameterTypeExp lowMidFreqType{40.0f, 8000.0f, "Hz"};
const kxParameterTypeExp highMidFreqType{120.0f, 16000.0f, "Hz"};
const kxParameterTypeExp highFreqType{1200.0f, 20000.0f, "Hz"};
const kxParameterTypeExp highCutFreqType{120.0f, 20000.0f, "Hz"};
const kxParameterTypeCutBoost shelfGainType{12.0f};
const kxParameterTypeCutBoost bellGainType{18.0f};
const kxParameterTypeExp shelfQType{0.4f, 2.0f, nullptr, "%.2f"};
const kxParameterTypeExp bellQType{0.4f, 10.0f, nullptr, "%.2f"};
const kxParameterTypeString slopeType{"6 dB|12 dB|18 dB|24 dB"};
const kxParameterTypeString bandType{"Shelf|Bell"};
const kxParameterTypeString offOnType{"Off|On"};

constexpr SixBandEQ::Table makeTable(const kxParameterType* switchType, int32_t choiceFlags) {
    using P = SixBandEQ::Parameter;
    return {{
        {P::LowCutFreq, "LowCutFreq", 0, 0.0f, "Low Cut Freq", &lowCutFreqType},
        {P::LowCutType, "LowCutType", 0, 0.4f, "Low Cut Type", &slopeType, nullptr, choiceFlags},
        {P::LowCutIn, "LowCutIn", 0, 0.0f, "Low Cut", switchType},
        {P::LowFreq, "LowFreq", 0, 0.4114f, "Low Freq", &SharedTypes::lowFrequency},
        {P::LowGain, "LowGain", 0, 0.5f, "Low Gain", &shelfGainType},
        {P::LowQ, "LowQ", 0, 0.57f, "Low Q", &shelfQType},
        {P::LowType, "LowType", 0, 0.0f, "Low Type", &bandType, nullptr, choiceFlags},
        {P::LowIn, "LowIn", 0, 1.0f, "Low", switchType},
        {P::LowMidFreq, "LowMidFreq", 0, 0.3038f, "Low Mid Freq", &lowMidFreqType},
        {P::LowMidGain, "LowMidGain", 0, 0.5f, "Low Mid Gain", &bellGainType},
        {P::LowMidQ, "LowMidQ", 0, 0.2839f, "Low Mid Q", &bellQType},
        {P::LowMidIn, "LowMidIn", 0, 1.0f, "Low Mid", switchType},
        {P::HighMidFreq, "HighMidFreq", 0, 0.575f, "High Mid Freq", &highMidFreqType},
        {P::HighMidGain, "HighMidGain", 0, 0.5f, "High Mid Gain", &bellGainType},
        {P::HighMidQ, "HighMidQ", 0, 0.2839f, "High Mid Q", &bellQType},
        {P::HighMidIn, "HighMidIn", 0, 1.0f, "High Mid", switchType},
        {P::HighFreq, "HighFreq", 0, 0.5721f, "High Freq", &highFreqType},
        {P::HighGain, "HighGain", 0, 0.5f, "High Gain", &shelfGainType},
        {P::HighQ, "HighQ", 0, 0.57f, "High Q", &shelfQType},
        {P::HighType, "HighType", 0, 0.0f, "High Type", &bandType, nullptr, choiceFlags},
        {P::HighIn, "HighIn", 0, 1.0f, "High", switchType},
        {P::HighCutFreq, "HighCutFreq", 0, 1.0f, "High Cut Freq", &highCutFreqType},
        {P::HighCutType, "HighCutType", 0, 0.4f, "High Cut Type", &slopeType, nullptr, choiceFlags},
        {P::HighCutIn, "HighCutIn", 0, 0.0f, "High Cut", switchType},
        {P::Gain, "Gain", 0, 0.5f, "Output", &SharedTypes::outputGain},
    }};
}

// The two filters that make a cut of 6, 12, 18 or 24 dB per octave.
constexpr struct {
    bool startsFirstOrder;
    float firstDamping, secondDamping;
    bool hasSecond;
} slopes[] = {
    {true, 1.414f, 1.414f, false},
    {false, 1.414f, 1.414f, false},
    {true, 1.414f, 1.111f, true},
    {false, 1.847759f, 0.765367f, true},
};

}  // namespace

constinit const SixBandEQ::Table SixBandEQ::stereoTable = makeTable(&offOnType, ParameterFlags::character);
constinit const SixBandEQ::Table SixBandEQ::surroundTable =
    makeTable(&SharedTypes::outIn, ParameterFlags::none);

SixBandEQ::SixBandEQ(kxDSP_Parent* owner, H3ProcessContext* context, const Table& table)
    : H3Effect(owner, context),
      lowBellGain(variant(table[LowGain], &bellGainType)),
      lowBellQ(variant(table[LowQ], &bellQType)),
      highBellGain(variant(table[HighGain], &bellGainType)),
      highBellQ(variant(table[HighQ], &bellQType)) {
    registerParameters(table.data(), parameterCount, parameterCount);
}

bool SixBandEQ::prepare(H3ProcessContext* newContext) {
    H3Effect::prepare(newContext);
    output.prepare(sampleRate);
    for (EQBand& section : sections) section.prepare(sampleRate);
    setDeferred(false);  // the first settings apply at once
    reapplyParameters();
    setDeferred(true);
    return true;
}

void SixBandEQ::setDeferred(bool on) {
    output.setDeferred(on);
    for (EQBand& section : sections) section.setDeferred(on);
}

void SixBandEQ::rest(int32_t) {
    output.settle();
    for (EQBand& section : sections) section.settle();
}

void SixBandEQ::setParameter(int32_t index, float value) {
    H3Effect::setParameter(index, value);
    if (index == Gain)
        output.setGainDb(plain(Gain));
    else if (index >= 0 && index < Gain)
        designBand(index, sections);
}

const kxParameterInfo* SixBandEQ::getParameterInfo(int32_t index) const {
    switch (index) {
        case LowGain:
            if (isBell(LowType)) return &lowBellGain;
            break;
        case LowQ:
            if (isBell(LowType)) return &lowBellQ;
            break;
        case HighGain:
            if (isBell(HighType)) return &highBellGain;
            break;
        case HighQ:
            if (isBell(HighType)) return &highBellQ;
            break;
    }
    return H3Effect::getParameterInfo(index);
}

bool SixBandEQ::isBell(int32_t type) const {
    return bandType.toStep(getParameter(type)) == 1;
}

float SixBandEQ::plain(int32_t parameter) const {
    return getParameterInfo(parameter)->type->toPlain(getParameter(parameter));
}

void SixBandEQ::designBand(int32_t parameter, Sections& target) const {
    if (parameter <= LowCutIn)
        designCut(target[LowCutA], target[LowCutB], LowCutFreq, true);
    else if (parameter <= LowIn)
        designBell(target[Low], LowFreq, LowIn, isBell(LowType) ? EQBand::Bell : EQBand::LowShelf);
    else if (parameter <= LowMidIn)
        designBell(target[LowMid], LowMidFreq, LowMidIn, EQBand::Bell);
    else if (parameter <= HighMidIn)
        designBell(target[HighMid], HighMidFreq, HighMidIn, EQBand::Bell);
    else if (parameter <= HighIn)
        designBell(target[High], HighFreq, HighIn, isBell(HighType) ? EQBand::Bell : EQBand::HighShelf);
    else
        designCut(target[HighCutA], target[HighCutB], HighCutFreq, false);
}

void SixBandEQ::designCut(EQBand& first, EQBand& second, int32_t frequency, bool isLowCut) const {
    const auto& slope = slopes[slopeType.toStep(getParameter(frequency + 1))];
    const auto steep = isLowCut ? EQBand::Highpass : EQBand::Lowpass;
    const auto gentle = isLowCut ? EQBand::FirstOrderHighpass : EQBand::FirstOrderLowpass;
    const bool in = isIn(frequency + 2);
    first.setBand(fraction(frequency), slope.firstDamping, 0.0f, slope.startsFirstOrder ? gentle : steep, in);
    second.setBand(fraction(frequency), slope.secondDamping, 0.0f, steep, in && slope.hasSecond);
}

void SixBandEQ::designBell(EQBand& band, int32_t frequency, int32_t in, EQBand::Type type) const {
    band.setBand(fraction(frequency), 1.0f / plain(frequency + 2), plain(frequency + 1), type, isIn(in));
}

// For an editor

bool SixBandEQ::setProperty(uint32_t property, const void* data, int32_t size) {
    if (property != 26 || !data || size != sizeof points) return false;
    int32_t count;
    std::memcpy(&count, data, sizeof count);
    if (count < 1 || count > mostPoints) return false;
    points = count;
    return true;
}

const void* SixBandEQ::getProperty(uint32_t property, int32_t* size) {
    switch (property) {
        case 26:
            *size = sizeof points;
            return &points;
        case 27:
            computeResponse(20.0, 20000.0, points - 1);
            *size = int32_t(sizeof(float)) * (points - 1);
            return response.data();
        default:
            return H3Effect::getProperty(property, size);
    }
}

void SixBandEQ::computeResponse(double lowest, double highest, int32_t intervals) {
    const double upper = std::min(0.4995 * sampleRate, std::max(10.0, highest));
    const double lower = std::min(upper, std::max(10.0, lowest));
    intervals = std::clamp(intervals, 10, mostPoints - 1);

    std::array<float, mostPoints> frequencies, magnitudes;  // as fractions of Nyquist
    const double ratio = std::exp(std::log(upper / lower) / intervals);
    double frequency = 2.0 * lower / sampleRate;
    for (int32_t i = 0; i <= intervals; ++i, frequency *= ratio) frequencies[size_t(i)] = float(frequency);

    // The audio thread owns the real sections.
    Sections shown;
    for (EQBand& section : shown) {
        section.prepare(sampleRate);
        section.setDeferred(false);
    }
    for (const int32_t band : {LowCutFreq, LowFreq, LowMidFreq, HighMidFreq, HighFreq, HighCutFreq})
        designBand(band, shown);

    response.fill(1.0f);
    for (const EQBand& section : shown) {
        if (!section.getMagnitudes(frequencies.data(), magnitudes.data(), intervals)) continue;
        for (size_t i = 0; i <= size_t(intervals); ++i) response[i] *= magnitudes[i];
    }
    for (float& value : response) value = gainToDecibels(std::max(1e-15f, value));
}

}  // namespace Zel::H3M
