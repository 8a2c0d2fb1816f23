/*
 * Parses the handles of the plug-in and wires up the models that answer them. The constructor
 * first links the shared properties to the models that depend on them, then gives the grammar
 * pairs of a parser and a model. A parser turns a handle into the key type of its model, or
 * returns nullopt for a form that isn't its own.
 */
#include "ui/binding/DrexPluginWrapperDataModel.h"

#include "ui/binding/core/HandleText.h"

namespace Zel {

namespace {

std::optional<int> integerAfter(const juce::String& handle, const char* prefix) {
    const auto rest = afterPrefix(handle, prefix);
    return rest ? strictInteger(*rest) : std::nullopt;
}

std::optional<AutomationParameter> parseParameter(const juce::String& handle) {
    // This form carries the AutomationParameter number itself, the next one a host index that has
    // to be converted.
    if (const auto number = integerAfter(handle, "Automation Parameter "))
        return AutomationParameter(*number);
    if (const auto hostIndex = integerAfter(handle, "Parameter ")) return automationParameterOf(*hostIndex);
    return std::nullopt;
}

std::optional<uint32_t> parseSubTab(const juce::String& handle) {
    // The current page travels as a special page number, so one model serves both forms.
    if (handle == "CurrentSubTab") return ProgramEditPageElement::currentPage;
    return integerAfter(handle, "SubTab/");
}

std::optional<int> parseInfoIndex(const juce::String& handle) {
    return integerAfter(handle, "Info/Index/");
}

// Makes a parser of "page,slot" or "page,subPage,slot". What is out of range becomes an invalid slot.
auto slotAfter(const char* prefix) {
    return [prefix](const juce::String& handle) -> std::optional<ParameterIndex> {
        const auto rest = afterPrefix(handle, prefix);
        if (!rest) return std::nullopt;
        // Everything but digits and commas is dropped, so "1, 5" reads like "1,5".
        const auto tokens = splitAtCommas(rest->retainCharacters("0123456789,"));
        if (tokens.size() != 2 && tokens.size() != 3) return std::nullopt;
        // Converts from counting from 1 to counting from 0. A 0 becomes -1, which wraps to the
        // largest unsigned number and is cut to count, one past the last valid position.
        const auto position = [&](int token, uint32_t count) {
            return int32_t(std::min(uint32_t(trailingInteger(tokens[token]) - 1), count));
        };
        // "1,5" gives page 0, sub-page 0, slot 4; "1,2,5" gives page 0, sub-page 1, slot 4.
        return ParameterIndex(position(0, ParameterIndex::pageCount),
                              tokens.size() == 3 ? position(1, ParameterIndex::subPageCount) : 0,
                              position(tokens.size() - 1, ParameterIndex::slotCount));
    };
}

}  // namespace

DrexPluginWrapperDataModel::DrexPluginWrapperDataModel(PluginThreadQueues* queues, PluginWrapper* facade)
    : wrapper(facade), parameters(queues, facade) {
    wrapper.connect(parameters.wrapper);
    wrapper.connect(namedParameters.wrapper);
    wrapper.connect(information.wrapper);
    parameterMap.connect(slots.parameterMap);
    parameterMap.connect(slotSetters.parameterMap);
    parameterMap.connect(subPageSelectors.parameterMap);
    bindBothWays(tab, subPageSelectors.tab);

    // The models underneath are keyed by host index: automation parameter 4100 is looked up as
    // host parameter 4.
    automationParameters.addConverter(hostIndexOf);

    // No prefix in this list begins another, so the parsers don't compete for a handle.
    grammar.addRecogniser(parseParameter, automationParameters);
    grammar.addRecogniser(textAfter("Parameter/Named/"), namedParameters);
    grammar.addRecogniser(slotAfter("PageIndex "), slots);
    grammar.addRecogniser(slotAfter("PageIndex/Set/"), slotSetters);
    grammar.addRecogniser(parseSubTab, subPageSelectors);
    grammar.addRecogniser(parseInfoIndex, information);
    grammar.addRecogniser(textAfter("Info/Named/"), namedInformation);
}

}  // namespace Zel
