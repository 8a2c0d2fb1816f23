// The properties that a patch gets and sets beside its parameters.
#include <algorithm>
#include <cmath>

#include "engine/core/PropertyListChain.h"
#include "engine/patch/H3Patch.h"

namespace Zel::H3M {

using namespace PatchParameter;

namespace {

// Data codes double as parameter indices, so one code finds both its group in the table and,
// counted from Mod1Name, its place in texts.
constexpr bool isData(uint32_t code) {
    return code >= Mod1Name && code <= UiRef;
}

// Without a size, a document ends at its terminating zero.
std::string_view documentText(const void* data, int32_t size) {
    // A negative size counts as none as well. The limit ends the search when no zero turns up; a
    // size that is given is taken as it is, even past a zero.
    constexpr size_t longest = 999'999;
    const auto* text = static_cast<const char*>(data);
    if (!text) return {};
    size_t length = size_t(std::max(size, 0));
    while (size <= 0 && length < longest && text[length] != '\0') ++length;
    return {text, length};
}

// A peak of 1 gives 1 and one of 0.1 about 0.68, as each factor of ten takes off about 0.32. Near
// silence is caught first, because the logarithm of zero is minus infinity.
float toMeter(float peak) {
    return peak < 0.000001f ? 0.0f : std::log(peak) * 0.14f + 1.0f;
}

}  // namespace

bool H3Patch::setProperty(uint32_t code, const void* data, int32_t size) {
    switch (code) {
        case Mod1Data:
        case Mod2Data:
            getModulatorParams(code == Mod2Data).setData(data, size);
            return true;
        case SFPartParamTable:
            return true;
        case Property::patchState:
        case Property::patchStateAlias:
            return setState(documentText(data, size));
        case Property::patchParameters:
            return setStateKeepingParts(documentText(data, size));
        case Property::contentFolder:
        case Property::sendData:
        case Property::renameContent: {
            bool used = false;
            // Holding the pointer keeps this tree alive through the loop, whatever is published
            // meanwhile.
            const std::shared_ptr<const H3PartTree> parts = editions.latest().parts;
            // Every part is offered the property, even when an earlier one has used it.
            for (const H3PartTreeEntry& entry : *parts)
                used |= entry.part->dsp->setProperty(code, data, size);
            return used;
        }
    }
    if (!isData(code)) return false;
    // Texts come with their terminator.
    const bool isText = table[code].group == ParameterGroup::text;
    const std::string_view bytes(static_cast<const char*>(data), data ? size_t(std::max(size, 0)) : 0);
    // A text of "abc" that comes with size 4 is kept as three characters; other data keeps its
    // zeros. Null data empties the entry.
    texts[code - Mod1Name] = isText ? bytes.substr(0, bytes.find('\0')) : bytes;
    return true;
}

const void* H3Patch::getProperty(uint32_t code, int32_t* size) {
    const auto withSize = [size](const void* data, size_t length) {
        *size = data ? int32_t(length) : 0;
        return data;
    };
    switch (code) {
        case Mod1Data:
        case Mod2Data:
            return getModulatorParams(code == Mod2Data).getData(size);
        case Property::patch:
            return withSize(this, sizeof(this));
        case Property::contentFolder:
            return owner ? owner->getProperty(code, size) : withSize(nullptr, 0);
        case Property::patchState:
            // Kept in a member, so the pointer stays valid after the return, until the state is
            // asked for again.
            stateText = getState();
            return withSize(stateText.data(), stateText.size());
        case Property::partListA:
        case Property::partListB: {
            PropertyListChain chain(code);
            for (const H3PartTreeEntry& entry : getParts()) chain.add(*entry.part->dsp);
            return chain.get(size);
        }
        case PatchProperty::EventCount:
            propertyResult.integers[0] = getEventCount();
            return withSize(&propertyResult, 4);
        case PatchProperty::Meter:
        case PatchProperty::StereoMeter: {
            // Taking the peaks starts them afresh, so the two meter properties share them: what
            // one request has reported is gone for the other.
            const auto [left, right, centre] = takePeaks();
            const float pan = getParameter(Pan);
            if (code == PatchProperty::Meter) {
                propertyResult.floats[0] = toMeter(std::max({left, right, centre}));
                return withSize(&propertyResult, 4);
            }
            // With pan at 0.25, a left peak of 0.8 counts as 0.6 and a right one as 0.2. The
            // centre peak isn't weighted.
            propertyResult.floats[0] = toMeter(std::max(centre, (1.0f - pan) * left));
            propertyResult.floats[1] = toMeter(std::max(centre, pan * right));
            return withSize(&propertyResult, 8);
        }
        case PatchProperty::HeldNotes:
            copyHeldNotes(shownNotes);
            return withSize(&shownNotes, sizeof(shownNotes));
        case PatchProperty::Voices:
            propertyResult.integers[0] = getVoices().getVoiceCount();
            propertyResult.integers[1] = getVoices().getMaxPolyphony();
            return withSize(&propertyResult, 8);
        case PatchProperty::Status: {
            static constexpr int32_t status[3] = {-1, 0, 0};
            return withSize(status, sizeof(status));
        }
        case PatchProperty::AnySoloed:
            propertyResult.flag = isAnySoloed();
            return withSize(&propertyResult, 1);
        case PatchProperty::StateChanged:
            // The answer is whether the pointer is null: the bytes behind it aren't filled in for
            // this. Asking clears the flag, so one change is reported once.
            return withSize(std::exchange(stateChanged, false) ? &propertyResult : nullptr, 4);
    }
    const std::string& stored = isData(code) ? texts[code - Mod1Name] : texts[0];
    if (!isData(code) || stored.empty()) return withSize(nullptr, 0);
    const bool isText = table[code].group == ParameterGroup::text;
    // Counts the terminator that setProperty cut off, so "abc" is reported as 4 bytes.
    return withSize(stored.c_str(), stored.size() + (isText ? 1 : 0));
}

}  // namespace Zel::H3M
