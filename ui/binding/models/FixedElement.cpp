#include "ui/binding/models/FixedElement.h"

#include <utility>

namespace Zel {

FixedElement::FixedElement(ValueRange displayRange, ValueRange valueRange, double fineIncrement,
                           double coarseIncrement, double defaultValue, juce::String displayString,
                           juce::String name, double value)
    : displayRange(displayRange),
      valueRange(valueRange),
      fineIncrement(fineIncrement),
      coarseIncrement(coarseIncrement),
      defaultValue(defaultValue),
      displayString(std::move(displayString)),
      name(std::move(name)),
      value(value) {}

std::shared_ptr<FixedElement> FixedElement::fromDescription(const juce::String& description) {
    static constexpr std::pair<int, const char*> keywords[] = {
        {0, "displayRange"},  {3, "valueRange"},     {6, "fineIncrement"}, {8, "coarseIncrement"},
        {10, "defaultValue"}, {12, "displayString"}, {14, "name"},         {16, "value"},
    };
    const auto tokens = juce::StringArray::fromTokens(description, " ", "'");
    if (tokens.size() != 18) return nullptr;
    for (const auto& [position, keyword] : keywords)
        if (tokens[position] != keyword) return nullptr;

    const auto number = [&](int position) { return tokens[position].getDoubleValue(); };
    return std::make_shared<FixedElement>(ValueRange{number(1), number(2)}, ValueRange{number(4), number(5)},
                                          number(7), number(9), number(11), tokens[13].unquoted(),
                                          tokens[15].unquoted(), number(17));
}

}  // namespace Zel
