#include "ui/touch/envelope/EnvelopeAudioThreadValues.h"
#include "ui/touch/envelope/TouchEnvelope.h"
#include "ui/touch/records/envelope/EnvelopeValues.h"

namespace Zel {

namespace {

// These overloads hide whether a handle has one value or two.
float valueOf(const TouchDraggableHandle& handle, bool) {
    return handle.getValue();
}
float valueOf(const TouchDraggableXYHandle& handle, bool isLevel) {
    return isLevel ? handle.getValue().y : handle.getValue().x;
}

// A value that the handle has already isn't set again, because snapping it a second time can lose a step.
void showValue(TouchDraggableHandle& handle, bool, float value) {
    if (value != handle.getValue() && !handle.gestureActive.get()) handle.setValue(value);
}
void showValue(TouchDraggableXYHandle& handle, bool isLevel, float value) {
    if (value == valueOf(handle, isLevel)) return;
    handle.setValue(isLevel ? handle.getValue().withY(value) : handle.getValue().withX(value));
}

template <class Function>
void forEachConnector(EnvelopeHandles& handles, EnvelopeAudioThreadValues& values, Function function) {
    function(handles.attack, values.attack);
    function(handles.hold, values.hold);
    function(handles.decay, values.decay);
    function(handles.sustain, values.sustain);
    function(handles.release, values.release);
    function(handles.attackShape, values.attackShape);
    function(handles.decayShape, values.decayShape);
    function(handles.releaseShape, values.releaseShape);
}

}  // namespace

void TouchEnvelope::connectToProperties(EnvelopeProperties& record) {
    handles.forEach([&](HandleId id, auto& handle) {
        for (const EnvelopeValue& row : envelopeValues) {
            if (row.handle != EnvelopeHandles::roleOf(id, type.get())) continue;
            Property<float>& property = record.*row.property;
            const bool isLevel = row.isLevel;
            handle.value.connect(&property, [&, isLevel] { property.set(valueOf(handle, isLevel)); });
            property.connect(&handle, [&, isLevel](float value) { showValue(handle, isLevel, value); });
            showValue(handle, isLevel, property.get());
        }
    });
    bindBothWays(currentPosition, record.currentPosition);
    currentPosition.set(record.currentPosition.get());
}

void TouchEnvelope::disconnectFromProperties(EnvelopeProperties& record) {
    handles.forEach([&](HandleId, auto& handle) {
        for (const EnvelopeValue& row : envelopeValues) {
            if (!row.handle) continue;
            handle.value.disconnect(&(record.*row.property));
            (record.*row.property).disconnect(&handle);
        }
    });
    currentPosition.disconnect(&record.currentPosition);
    record.currentPosition.disconnect(&currentPosition);
}

void TouchEnvelope::styleForAudioThreadValues() {
    for (auto* handle :
         {&handles.attackShape, &handles.decay1Shape, &handles.decayShape, &handles.releaseShape}) {
        HandleImage::Normal& normal = handle->image.getNormal();
        HandleImage::Pressed& pressed = handle->image.getPressed();
        normal.fillColour = normal.outlineColour = lineColour.withAlpha(0.7f);
        pressed.fillColour = pressed.outlineColour = lineColour;
        pressed.markerFillColour = pressed.markerStrokeColour = lineColour;
    }
    shapeHandleDivisor = 2.0f;
    highlightColour = TouchPalette::grey09;
    resized();

    for (auto* handle : {&handles.hold, &handles.attackShape, &handles.decayShape, &handles.releaseShape}) {
        handle->setInterval(handle == &handles.hold ? 0.01f : 0.005f);
        handle->setValue(handle->getValue());
    }
}

void TouchEnvelope::connectToAudioThreadValues(EnvelopeAudioThreadValues& values) {
    styleForAudioThreadValues();
    forEachConnector(handles, values, [this](auto& handle, auto& connector) {
        const auto show = [this, &handle](float value) {
            const juce::ScopedValueSetter showing(showingAudioThreadValue, true);
            showValue(handle, false, value);
        };
        connector.changed().connect(&handle, show);
        connector.arrived.connect(&handle, show);
        // The connector isn't trackable, so one of its members stands in as the receiver.
        handle.value.connect(&connector.arrived, [this, &handle, &connector] {
            if (!showingAudioThreadValue) connector.set(valueOf(handle, false));
        });
        connector.fetch();
    });
}

void TouchEnvelope::disconnectFromAudioThreadValues(EnvelopeAudioThreadValues& values) {
    forEachConnector(handles, values, [](auto& handle, auto& connector) {
        connector.changed().disconnect(&handle);
        connector.arrived.disconnect(&handle);
        handle.value.disconnect(&connector.arrived);
    });
}

}  // namespace Zel
