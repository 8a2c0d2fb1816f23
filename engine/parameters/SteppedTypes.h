#pragma once

#include <vector>

#include "engine/parameters/kxParameterType.h"

namespace Zel::H3M {

// Types whose plain value is an integer.

class kxParameterTypeInt : public kxParameterType {
public:
    // The large step is what nudge takes in its mode 2, such as 12 for an octave.
    constexpr kxParameterTypeInt(int32_t first, int32_t last, const char* format = "%d",
                                 const char* unit = nullptr, int32_t largeStep = 1)
        : kxParameterType(format, unit, first, last - first), largeStep(largeStep) {}

    ShortText formatValue(float x) const override;
    float parseText(std::string_view text, float current) const override;
    float toPlain(float x) const override { return float(toStep(x)); }
    float nudge(float x, int32_t clicks, int32_t mode) const override;
    Kind getKind() const override { return Kind::Int; }

private:
    int32_t largeStep;
};

class kxParameterTypeOnOff : public kxParameterTypeInt {
public:
    constexpr kxParameterTypeOnOff() : kxParameterTypeInt(0, 1) {}
    ShortText formatValue(float x) const override { return x > 0.5f ? "On" : "Off"; }
    float parseText(std::string_view text, float current) const override;
    Kind getKind() const override { return Kind::OnOff; }
};

// A number whose first step is shown as a word: "Off", "1", "2", ...
class kxParameterTypeOff123 : public kxParameterTypeInt {
public:
    constexpr kxParameterTypeOff123(const char* word, int32_t first, int32_t last, int32_t largeStep = 1)
        : kxParameterTypeInt(first, last, word, nullptr, largeStep) {}
    ShortText formatValue(float x) const override;
    float parseText(std::string_view text, float current) const override;
    Kind getKind() const override { return Kind::Off123; }
};

// A MIDI note: "C3", or its number. Steps outside 0 to 127 are shown as "-".
class kxParameterTypeNote : public kxParameterTypeInt {
public:
    constexpr explicit kxParameterTypeNote(int32_t first = 0, int32_t last = 127)
        : kxParameterTypeInt(first, last, "%s%d", nullptr, 10) {}
    ShortText formatValue(float x) const override;
    float parseText(std::string_view text, float current) const override;
    Kind getKind() const override { return Kind::Note; }

    // The octave in which note 60 is shown, everywhere in this process; 0 shows
    // numbers instead of names. Any thread.
    static void setOctaveOfMiddleC(int32_t octave);
    static int32_t getOctaveOfMiddleC();
};

// One of several named choices, which the plain value counts from 0.
class kxParameterTypeString : public kxParameterTypeInt {
public:
    // Choices in one text that outlives the type: "Sine|Triangle|Square".
    explicit kxParameterTypeString(std::string_view choices);
    // Replaces the choices; the text outlives the type. With negative steps, each choice is one step. An
    // empty text or 0 steps leave no choices. Allocates, and no other thread may use the type meanwhile.
    void setStrings(std::string_view text, int32_t steps = -1);
    ShortText formatValue(float x) const override;
    // Takes the choice that shares the longest prefix with the text, ignoring case and spaces.
    float parseText(std::string_view text, float current) const override;
    std::span<const std::string_view> getStrings() const override { return choices; }
    Kind getKind() const override { return Kind::String; }

private:
    std::vector<std::string_view> choices;
};

// Choices that stand for numbers, such as ratios or the lengths of notes. A typed number takes the nearest:
// "2.0" is "2", and "1/2" is "2/4".
class NumberListType : public kxParameterTypeString {
public:
    using ReadNumber = double (*)(std::string_view text);  // NaN or infinite for other texts

    NumberListType(std::string_view choices, ReadNumber readNumber)
        : kxParameterTypeString(choices), readNumber(readNumber) {}
    float parseText(std::string_view text, float current) const override;

private:
    ReadNumber readNumber;
};

}  // namespace Zel::H3M
