#include "ui/binding/models/StandardModifiersDataModel.h"

#include <array>

#include "ui/binding/core/HandleText.h"

namespace Zel {

namespace {

// The forms that arguments take

// Name[argument]/inner
struct BracketForm {
    juce::String argument, inner;
};

std::optional<BracketForm> parseBracketForm(const juce::String& handle, const char* opening) {
    const auto rest = afterPrefix(handle, opening);
    if (!rest) return std::nullopt;
    return BracketForm{rest->upToFirstOccurrenceOf("]/", false, false),
                       rest->fromFirstOccurrenceOf("]/", false, false)};
}

// Name[list], which ends the handle
std::optional<juce::String> parseListForm(const juce::String& handle, const char* opening) {
    const auto rest = afterPrefix(handle, opening);
    if (!rest || !rest->endsWithChar(']')) return std::nullopt;
    return rest->dropLastCharacters(1);
}

// Name/number/number/rest, where the rest isn't empty
template <size_t count>
struct SlashForm {
    std::array<int32_t, count> numbers;
    juce::String rest;
};

template <size_t count>
std::optional<SlashForm<count>> parseSlashForm(const juce::String& handle, const char* prefix) {
    SlashForm<count> form{{}, afterPrefix(handle, prefix).value_or("")};
    for (int32_t& number : form.numbers) {
        number = trailingInteger(form.rest.upToFirstOccurrenceOf("/", false, false));
        form.rest = form.rest.fromFirstOccurrenceOf("/", false, false);
    }
    return form.rest.isEmpty() ? std::nullopt : std::optional(form);
}

// The keys of the modifiers that take arguments

std::optional<MaxMinHandles> parseMaxMin(const juce::String& handle) {
    const bool isMax = handle.startsWith("Max");
    const auto list = parseListForm(handle, isMax ? "Max[" : "Min[");
    const int separator = list ? list->indexOf(", ") : -1;
    if (separator < 0 || separator != list->lastIndexOf(", ")) return std::nullopt;
    return MaxMinHandles{list->substring(0, separator), list->substring(separator + 2), isMax};
}

std::optional<IndexedEnablingDataModelIndexType> parseIndexedEnabling(const juce::String& handle) {
    const auto form = parseSlashForm<2>(handle, "IndexedEnabling/");
    if (!form) return std::nullopt;
    const auto [index, count] = form->numbers;
    if (index < 0 || count < 2 || index >= count) return std::nullopt;
    return IndexedEnablingDataModelIndexType{form->rest, index, count};
}

std::optional<RangedEnablingDataModelIndexType> parseRangedEnabling(const juce::String& handle) {
    const auto form = parseSlashForm<3>(handle, "RangedEnabling/");
    if (!form) return std::nullopt;
    const auto [low, high, count] = form->numbers;
    if (low < 0 || low >= high || high >= count) return std::nullopt;
    return RangedEnablingDataModelIndexType{form->rest, low, high, count};
}

std::optional<LocalDataModelIndex> parseLocal(const juce::String& handle) {
    const auto form = parseSlashForm<1>(handle, "Local/");
    if (!form || form->numbers[0] <= 0) return std::nullopt;
    return LocalDataModelIndex{form->rest, form->numbers[0]};
}

std::optional<ModulatedParameterHandles> parseModulatedParameter(const juce::String& handle) {
    const auto handles = splitAtCommas(parseListForm(handle, "ModulatedParameter[").value_or(""));
    if (handles.size() < 2 || handles.size() > 5) return std::nullopt;
    // Beyond its end the array returns empty texts, which resolve to null.
    return ModulatedParameterHandles{handles[0], handles[1], handles[2], handles[3], handles[4]};
}

std::optional<PrefixSuffixDataModelIndexType> parsePrefixSuffix(const juce::String& handle) {
    const bool isPrefix = handle.startsWith("WithPrefix");
    const auto form = parseBracketForm(handle, isPrefix ? "WithPrefix[" : "WithSuffix[");
    if (!form) return std::nullopt;
    return PrefixSuffixDataModelIndexType{form->inner, isPrefix, form->argument};
}

std::optional<AffineMapDataModelIndexType> parseAffineMap(const juce::String& handle) {
    const auto form = parseBracketForm(handle, "AffineMap[");
    const auto numbers = splitAtCommas(form ? form->argument : "");
    if (numbers.size() != 2) return std::nullopt;
    return AffineMapDataModelIndexType{form->inner, numbers[0].getDoubleValue(), numbers[1].getDoubleValue()};
}

std::optional<DisplayValueDataModelIndexType> parseDisplayValue(const juce::String& handle) {
    const auto form = parseBracketForm(handle, "DisplayValue[");
    if (!form) return std::nullopt;
    return DisplayValueDataModelIndexType{form->inner, form->argument};
}

}  // namespace

StandardModifiersDataModel::StandardModifiersDataModel(NumericDataModel<juce::String>* innerModel,
                                                       HoldingElement::Clock holdClock)
    : holding(this, std::move(holdClock)) {
    grammar.addRecogniser(textAfter("Hold/"), holding);
    grammar.addRecogniser(textAfter("Invert/"), inverting);
    grammar.addRecogniser(textAfter("AsDB/"), asDB);
    grammar.addRecogniser(parseMaxMin, maxMin);
    grammar.addRecogniser(textAfter("Fixed/"), fixed);
    grammar.addRecogniser(textAfter("NonZero/"), nonZero);
    grammar.addRecogniser(textAfter("DisableCoarseIncrement/"), fineIncrement);
    grammar.addRecogniser(textAfter("FromGesture/"), fromGesture);
    grammar.addRecogniser(textAfter("FilterEmptyStrings/"), filterEmptyStrings);
    grammar.addRecogniser(parseIndexedEnabling, indexedEnabling);
    grammar.addRecogniser(parseRangedEnabling, rangedEnabling);
    grammar.addRecogniser(parseLocal, local);
    grammar.addRecogniser(parseModulatedParameter, modulatedParameter);
    grammar.addRecogniser(parsePrefixSuffix, prefixSuffix);
    grammar.addRecogniser(parseAffineMap, affineMap);
    grammar.addRecogniser(parseDisplayValue, displayValue);
    grammar.addRecogniser(textAfter(""), *innerModel);
}

void StandardModifiersDataModel::initialise(const StandardModifiersDataModelInitialisationInterface& source) {
    const auto strings = source.getReplacementStrings();
    replacing.setReplacements(strings ? *strings : ReplacementStrings());
    local.storage.set(source.getLocalStorage());
}

}  // namespace Zel
