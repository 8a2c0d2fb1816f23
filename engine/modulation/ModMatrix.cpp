#include "engine/modulation/ModMatrix.h"

#include <algorithm>
#include <cmath>

#include "engine/modulation/ModulationAmounts.h"
#include "engine/parameters/SharedTypes.h"

namespace Zel::H3M {

namespace {

// A time that may be infinite.
class kxParameterTypeExpInf final : public kxParameterTypeExp {
public:
    kxParameterTypeExpInf() : kxParameterTypeExp(0.01f, 100.0f, "s") {}
    ShortText formatValue(float x) const override {
        return x >= 0.99f ? "inf" : kxParameterTypeExp::formatValue(x);
    }
    ShortText formatUnit(float x) const override {
        return x >= 0.99f ? "" : kxParameterTypeExp::formatUnit(x);
    }
    float parseText(std::string_view text, float current) const override {
        return text.starts_with("inf") ? 1.0f : kxParameterTypeExp::parseText(text, current);
    }
};

const kxParameterTypeString sourceType{
    "-|LFO 1|LFO 2|LFO 3|LFO 4|Filt Env|Amp Env|Pitch Bend|Aftertouch|Poly Press|Mod Wheel|Breath Ctl|"
    "Wheel 3|Foot Ctl|Sustain|Soft Pedal|Knob 1|Knob 2|Knob 3|Knob 4|Knob 5|Knob 6|Bus A|Bus B|Gate|Legato|"
    "Vel|Off Vel|Key|Pitch|Constant|Alternate|Random"};
const kxParameterTypeString viaType{
    "-|LFO 1|LFO 2|LFO 3|LFO 4|Filt Env|Amp Env|Pitch Bend|Aftertouch|Poly Press|Mod Wheel|Breath Ctl|"
    "Wheel 3|Foot Ctl|Sustain|Soft Pedal|Knob 1|Knob 2|Knob 3|Knob 4|Knob 5|Knob 6|Bus A|Bus B|Gate|Legato|"
    "Vel|Off Vel|Key|Pitch|Constant|Alternate|Random|"
    "Switch|Offset|Scale|Clip +|Clip -|Drive|Wrap|X-Fade|Curve|Exp|Quantize|S&H|Drift|Fade In|Fade Out|"
    "Lag|Smooth|Peak Hold"};
const kxParameterTypeString destinationType{
    "-|Delay|Pitch|Cutoff|Reso|Amp|Pan|Filt Attack|Filt Hold|Filt Decay|Filt Release|Amp Attack|Amp Hold|"
    "Amp Decay|Amp Release|LFO 3 Rate|LFO 4 Rate|Bus A|Bus B"};
const kxParameterTypeString crossFadeType{
    "1/2|2/2|1/3|2/3|3/3|1/4|2/4|3/4|4/4|1/5|2/5|3/5|4/5|5/5|1/6|2/6|3/6|4/6|5/6|6/6"};
const kxParameterTypeSquared factorType{1.0f, 10.0f, "%.2f", "x"};
const kxParameterTypeInt stepsType{2, 32, "%d", "steps"};
const kxParameterTypeExpInf timeType;
const kxParameterTypeBiPercent viaAmountType{-100.0f, 100.0f, "%+.1f", "%"};
const kxParameterTypeBiSquared pitchType{-12.0f, 12.0f, "%+.2f", "semi"};

enum Destination : int32_t { Pitch = 2, Cutoff = 3, Amp = 5, Lfo3Rate = 15, Lfo4Rate = 16 };

// A source's polarity: unipolar, bipolar, or bipolar in semitones.
enum Polarity : int32_t { Unipolar = 0, Bipolar = 1, PitchLike = 2 };

int32_t polarityOf(int32_t source) {
    // LFO 1 to 4, Bus A and B, Random
    if ((source >= 1 && source <= 4) || source == 22 || source == 23 || source == 32) return Bipolar;
    // Pitch Bend, Key, Pitch
    if (source == 7 || source == 28 || source == 29) return PitchLike;
    return Unipolar;
}

const kxParameterType* viaParameterType(int32_t via) {
    switch (via) {
        case ModMatrixRow::Scale:
        case ModMatrixRow::Drive:
        case ModMatrixRow::Wrap:
            return &factorType;
        case ModMatrixRow::CrossFade:
            return &crossFadeType;
        case ModMatrixRow::Quantize:
            return &stepsType;
        default:
            break;
    }
    if (via >= ModMatrixRow::SampleAndHold) return &timeType;
    return &viaAmountType;
}

float shapeAmount(int32_t destination, float amount) {
    if (destination == Pitch) return shapePitchAmount(amount);
    if (destination == Cutoff) return shapeCutoffAmount(amount);
    if (destination == Lfo3Rate || destination == Lfo4Rate)
        return (amount - 0.5f) * 4.60517f;  // ln 100 in all
    return shapeBipolarAmount(amount);
}

int32_t findEvaluationCode(const ModMatrixRow& row) {
    const bool isFunction = row.via >= ModMatrixRow::Switch;
    if (row.destination != Amp) return isFunction ? int32_t(row.via) : ModMatrixRow::Plain;
    const int32_t polarity = polarityOf(row.source) | (isFunction ? Unipolar : polarityOf(row.via));
    if (isFunction)
        return row.via +
               (polarity == Unipolar ? ModMatrixRow::MultiplyUnipolar : ModMatrixRow::MultiplyBipolar);
    if (polarity == PitchLike) return ModMatrixRow::Plain;
    return polarity == Unipolar ? ModMatrixRow::AmpUnipolar : ModMatrixRow::AmpBipolar;
}

}  // namespace

const kxParameterType* ModMatrix::getParameterType(int32_t parameter) const {
    const ModMatrixRow& row = rows[parameter / ModMatrixRow::fieldCount];
    switch (parameter % ModMatrixRow::fieldCount) {
        case ModMatrixRow::Source:
            return &sourceType;
        case ModMatrixRow::Via:
            return &viaType;
        case ModMatrixRow::ViaParameter:
            return viaParameterType(row.via);
        case ModMatrixRow::Destination:
            return &destinationType;
        default:
            return row.destination == Pitch ? &pitchType
                                            : static_cast<const kxParameterType*>(&SharedTypes::biPercent);
    }
}

void ModMatrix::setParameter(int32_t parameter, float value, int32_t step) {
    const int32_t index = parameter / ModMatrixRow::fieldCount;
    ModMatrixRow& row = rows[index];
    const int32_t field = parameter % ModMatrixRow::fieldCount;
    if (field == ModMatrixRow::Source) row.source = step;
    if (field == ModMatrixRow::Via) row.via = step;
    if (field == ModMatrixRow::ViaParameter) row.viaParameter = value;
    if (field == ModMatrixRow::Destination) row.destination = step;
    if (field == ModMatrixRow::Amount) row.amount = value;
    row.shapedAmount = shapeAmount(row.destination, row.amount);
    row.evaluationCode = findEvaluationCode(row);
    ++changeCount;

    if (row.destination != 0) activeRows = std::max(activeRows, index + 1);
    while (activeRows > 0 && rows[activeRows - 1].destination == 0) --activeRows;
}

void ModMatrix::setControlRate(float rate) {
    timeBase = std::log(100.0f / rate);
}

float ModMatrix::timeToStep(float x) const {
    return x > 0.99f ? 0.0f : std::exp(timeBase - x * 9.21034f);
}

float ModMatrix::rateToStep(float x) const {
    return timeToStep(x < 0.25f ? 2.0f * x - 0.25f : x);
}

}  // namespace Zel::H3M
