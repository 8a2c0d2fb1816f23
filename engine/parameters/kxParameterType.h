#pragma once

#include <cstdint>
#include <span>
#include <string_view>

#include "engine/util/ShortText.h"

namespace Zel::H3M {

// What a parameter's value from 0 to 1 means: a number with a unit, a step, a choice, and the text that a
// musician reads and types. Types are constants shared by all threads; nothing here allocates or locks.
class kxParameterType {
public:
    // Codes that getKind returns.
    enum class Kind : int32_t {
        Float = 1,
        Squared = 2,
        BiSquared = 3,
        Power = 4,
        Decibel = 6,
        CutBoost = 7,
        Exp = 8,
        Sec = 9,
        Int = 10,
        Percent = 11,
        BiPercent = 12,
        Pan = 13,
        OnOff = 14,
        Off123 = 15,
        Note = 16,
        String = 17
    };

    virtual ~kxParameterType() = default;

    virtual ShortText formatValue(float x) const = 0;  // without the unit
    virtual ShortText formatUnit(float x) const { return unit ? unit : ""; }
    // Value, a space and the unit; nothing when the value has no text.
    virtual ShortText formatText(float x) const;
    // Parses the text. Returns a value near `current` when it can't be parsed.
    virtual float parseText(std::string_view text, float current) const = 0;

    virtual float toPlain(float x) const = 0;
    virtual int32_t toStep(float x) const;
    virtual float fromStep(int32_t step) const;
    // Moves by clicks of a wheel or of arrow keys; mode 2 takes large steps.
    virtual float nudge(float x, int32_t clicks, int32_t mode) const = 0;

    // Steps between 0 and 1; 0 for continuous types.
    virtual int32_t getStepCount() const { return stepCount; }
    virtual int32_t getFirstStep() const { return firstStep; }
    // The choices, if it is a list.
    virtual std::span<const std::string_view> getStrings() const { return {}; }
    virtual float getNormalisedMin() const { return 0.0f; }
    virtual float getNormalisedMax() const { return 1.0f; }
    virtual const char* getFormat() const { return format; }  // null where the type finds its own
    virtual const char* getUnit() const { return unit; }      // null for none
    virtual Kind getKind() const = 0;
    // A mark for the type's users: 0 for levels in decibels, otherwise 1. Set it before the type is shared.
    int32_t getFlag() const { return flag; }
    constexpr void setFlag(int32_t newFlag) { flag = newFlag; }

protected:
    constexpr kxParameterType(const char* format, const char* unit, int32_t firstStep = 0,
                              int32_t stepCount = 0)
        : format(format), unit(unit), firstStep(firstStep), stepCount(stepCount) {}

    const char* format;
    const char* unit;
    int32_t firstStep;
    int32_t stepCount;
    int32_t flag = 1;
};

// "-0.0" becomes "0.0" and "+0" becomes "0"; "-0.05" stays.
ShortText withoutSignOfZero(ShortText text);

}  // namespace Zel::H3M
