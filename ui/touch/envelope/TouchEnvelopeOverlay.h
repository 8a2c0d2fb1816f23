#pragma once

#include "ui/touch/buttons/TouchRadioButton.h"
#include "ui/touch/envelope/TouchEnvelope.h"
#include "ui/touch/numbers/TouchNumericEditorWithOverlay.h"
#include "ui/touch/overlays/TouchOverlay.h"

namespace Zel {

struct EnvelopeValue;

// The full-screen editor of an envelope: a large curve above a row of fields that show its values from 0 to
// 127. Touching a handle moves the focus to its field. Message thread.
class TouchEnvelopeOverlay final : public TouchOverlay {
public:
    using Type = TouchEnvelope::Type;

    // A title bar with a choice between "AD" and "AHDS".
    class Titlebar final : public TouchOverlayTitlebar {
    public:
        explicit Titlebar(const juce::String& initialTitle);

        void setTypeChoiceVisible(bool shouldBeVisible);
        void resized() override;

        TouchRadioButton<Type> typeChoice{0, TouchRadioButtonBase::Style::Lines, {}, TouchPalette::white};

    private:
        std::array<TouchTarget, 2> targets;
    };

    // The support must outlive the overlay.
    TouchEnvelopeOverlay(OverlaySupport& support, const juce::String& initialTitle, Type initialType,
                         float handleInterval);
    ~TouchEnvelopeOverlay() override;

    void connectToProperties(EnvelopeProperties& record);  // either side may die first
    void setTypeChoiceVisible(bool shouldBeVisible) { titlebar.setTypeChoiceVisible(shouldBeVisible); }

    bool hasOpenSubOverlay() const override;
    Titlebar* getTitlebar() override { return &titlebar; }

    // The title bar's choice doesn't change the envelope; that is up to whoever listens.
    Signal<Type, LockingPolicies::RecursiveMutexLocking> typeChosen;
    Value<Type> type;  // that of the envelope, or the one chosen since
    TouchEnvelope envelope;

private:
    struct Field {
        Field(OverlaySupport& support, const EnvelopeValue& value, const juce::String& title);

        const EnvelopeValue& value;
        TouchTarget target;
        TouchNumericEditorWithOverlay<int> editor;
    };

    void addFields(OverlaySupport& support);
    void updateFieldsForType();
    void contentResized(int width, int height) override;
    void layOutDecayChoice(juce::Rectangle<int> bounds, juce::Rectangle<int> targetArea);

    std::vector<std::unique_ptr<Field>> fields;
    std::array<TouchTarget, 2> decayChoiceTargets;
    TouchRadioButton<bool> decayChoice{0, TouchRadioButtonBase::Style::HeaderAndLines, "DECAY FROM",
                                       TouchPalette::grey42};
    Titlebar titlebar;
};

}  // namespace Zel
