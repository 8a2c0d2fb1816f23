#pragma once

#include "ui/binding/core/DataModelElementAccessor.h"
#include "ui/touch/connectables/ElementWriter.h"
#include "ui/touch/connectables/ResolvedHandles.h"
#include "ui/touch/envelope/TouchEnvelope.h"
#include "ui/touch/records/envelope/EnvelopeCommonData.h"

namespace Zel {

// Keeps the properties that an envelope widget edits in step with their elements. Rows are those of
// envelopeValues. A value without a valid element reads as 0 and isn't written. Message thread.
class TouchConnectableEnvelopeBase : public ElementChangeListener {
protected:
    static constexpr size_t decayFromEndRow = envelopeValueIndex(nullptr);

    TouchConnectableEnvelopeBase(const EnvelopeCommonData& data, const ResolvedHandles& handles);
    ~TouchConnectableEnvelopeBase() override;

    static void applyEnvelopeAppearance(TouchEnvelope& envelope, const EnvelopeCommonData& data);

    bool hasValidElement(size_t row) const { return accessors[row].isValid(); }
    void updateFromElementsGuarded();

    // Makes each drag of the row's handle one gesture of its element.
    void reportDrags(TouchEnvelope& envelope, size_t row);
    // From now on, edits of the properties are written. Outside a drag, each gets a gesture of its own.
    void writeEditsToElements();

    EnvelopeProperties envelopeProperties;
    Signal<> elementsRead;  // after every update of the properties

private:
    void handleChange(ElementChange change, const ElementPointer&) override;
    void writePropertyToElement(float value, size_t row);

    bool updating = false;  // a value is being copied one way, and must not come back
    std::array<DataModelElementAccessor, envelopeValues.size()> accessors;
    std::array<std::optional<ElementWriter>, envelopeValues.size()> writers;  // for the values of the type
};

}  // namespace Zel
