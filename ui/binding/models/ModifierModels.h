#pragma once

#include "ui/binding/decorators/EnablingElements.h"
#include "ui/binding/decorators/MaxMinElement.h"
#include "ui/binding/decorators/ModulatedParameterElement.h"
#include "ui/binding/decorators/NumericElements.h"
#include "ui/binding/decorators/StringElements.h"
#include "ui/binding/models/DataModelTemplates.h"

// The model of each handle modifier, and the keys of those that take arguments.
namespace Zel {

struct AffineMapDataModelIndexType {
    InnerHandle inner;
    double scale, offset;

    auto fields() const { return std::tie(inner, scale, offset); }
    bool operator==(const AffineMapDataModelIndexType&) const = default;
};

struct DisplayValueDataModelIndexType {
    InnerHandle inner;
    juce::String format;

    auto fields() const { return std::tie(inner, format); }
    bool operator==(const DisplayValueDataModelIndexType&) const = default;
};

struct IndexedEnablingDataModelIndexType {
    InnerHandle inner;
    int64_t index, count;

    auto fields() const { return std::tie(index, count, inner); }
    bool operator==(const IndexedEnablingDataModelIndexType&) const = default;
};

struct RangedEnablingDataModelIndexType {
    InnerHandle inner;
    int64_t low, high, count;

    auto fields() const { return std::tie(low, high, count, inner); }
    bool operator==(const RangedEnablingDataModelIndexType&) const = default;
};

struct MaxMinHandles {
    InnerHandle first, second;
    bool isMax;

    auto fields() const { return std::tie(first, second, isMax); }
    bool operator==(const MaxMinHandles&) const = default;
};

struct ModulatedParameterHandles {
    InnerHandle parameter, amount;
    OptionalInnerHandle mode, from, to;

    auto fields() const { return std::tie(parameter, amount, mode, from, to); }
    bool operator==(const ModulatedParameterHandles&) const = default;
};

struct PrefixSuffixDataModelIndexType {
    InnerHandle inner;
    bool isPrefix;
    juce::String text;

    auto fields() const { return std::tie(inner, isPrefix, text); }
    bool operator==(const PrefixSuffixDataModelIndexType&) const = default;
};

using AffineMapDataModel = WrappingDataModel<AffineMapDataModelIndexType, AffineMapElement>;
using AsDBDataModel = WrappingDataModel<juce::String, AsDBElement>;
using DisplayValueDataModel = WrappingDataModel<DisplayValueDataModelIndexType, DisplayValueElement>;
using FilterEmptyStringsDataModel = WrappingDataModel<juce::String, FilterEmptyStringsElement>;
using FineIncrementDataModel = WrappingDataModel<juce::String, FineIncrementElement>;
using FromGestureDataModel = WrappingDataModel<juce::String, FromGestureElement>;
using IndexedEnablingDataModel = WrappingDataModel<IndexedEnablingDataModelIndexType, IndexedEnablingElement>;
using InvertingDataModel = WrappingDataModel<juce::String, InvertingElement>;
using MaxMinDataModel = WrappingDataModel<MaxMinHandles, MaxMinElement>;
using ModulatedParameterDataModel = WrappingDataModel<ModulatedParameterHandles, ModulatedParameterElement>;
using NonZeroDataModel = WrappingDataModel<juce::String, NonZeroElement>;
using PrefixSuffixDataModel = WrappingDataModel<PrefixSuffixDataModelIndexType, PrefixSuffixElement>;
using RangedEnablingDataModel = WrappingDataModel<RangedEnablingDataModelIndexType, RangedEnablingElement>;

}  // namespace Zel
