#pragma once

#include "ui/binding/models/FixedElement.h"
#include "ui/binding/models/LocalElement.h"
#include "ui/binding/models/ModifierModels.h"
#include "ui/binding/models/StringReplacingDataModel.h"

namespace Zel {

// Resolves the modifiers that a handle may begin with, and leaves every other handle to an inner model.
// Below, h, a and b are handles, which may have modifiers of their own.
//
//     Hold/h                           peak hold
//     Invert/h                         mirrored within its range
//     AsDB/h                           shown as -100 to 0 dB
//     Max[a, b]  Min[a, b]             the larger or the smaller one
//     NonZero/h                        1 unless it is 0
//     DisableCoarseIncrement/h         fine steps only
//     FromGesture/h                    momentary switch
//     FilterEmptyStrings/h             without the entries that have no text
//     IndexedEnabling/i/n/h            valid only at alternative i of n
//     RangedEnabling/low/high/n/h      valid only at these alternatives of n
//     ModulatedParameter[a,b,...]      the span of parameter, amount and optionally mode, from and to
//     WithPrefix[text]/h  WithSuffix[text]/h
//     AffineMap[scale,offset]/h
//     DisplayValue[format]/h           the value in a NumberFormat
//     Local/n/name                     an index below n that belongs to the editor
//     Fixed/description                a constant: see FixedElement
class StandardModifiersDataModel final : public NumericDataModel<juce::String> {
public:
    explicit StandardModifiersDataModel(NumericDataModel<juce::String>* innerModel,
                                        HoldingElement::Clock holdClock = std::chrono::steady_clock::now);

    ElementPointer getElement(const juce::String& handle) override { return replacing.getElement(handle); }

    // Applies a page's replacement strings and local storage, also to the elements that exist already.
    void initialise(const StandardModifiersDataModelInitialisationInterface& source);

private:
    HoldingDataModel<juce::String> holding;
    InvertingDataModel inverting{this};
    AsDBDataModel asDB{this};
    MaxMinDataModel maxMin{this};
    FixedDataModel fixed;
    NonZeroDataModel nonZero{this};
    IndexedEnablingDataModel indexedEnabling{this};
    RangedEnablingDataModel rangedEnabling{this};
    FineIncrementDataModel fineIncrement{this};
    FromGestureDataModel fromGesture{this};
    FilterEmptyStringsDataModel filterEmptyStrings{this};
    LocalDataModel local;
    ModulatedParameterDataModel modulatedParameter{this};
    PrefixSuffixDataModel prefixSuffix{this};
    AffineMapDataModel affineMap{this};
    DisplayValueDataModel displayValue{this};
    CollatingDataModel<juce::String> grammar;
    StringReplacingDataModel replacing{&grammar};
};

}  // namespace Zel
