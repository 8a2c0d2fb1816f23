/*
 * Keeps an envelope curve and a row of number fields in step with the same record. The constructor
 * makes a field for each entry of fieldDescriptions, whatever the type, and lets touched handles
 * focus their fields. When envelope.type changes, updateFieldsForType shows the fields that type
 * has and calls contentResized, which places them with FieldRow. connectToProperties binds fields,
 * choice and curve to one record, so an edit in one reaches the others through its properties.
 */
#include "ui/touch/envelope/TouchEnvelopeOverlay.h"

#include "ui/touch/records/envelope/EnvelopeValues.h"

namespace Zel {

using namespace TouchEnvelopeTypes;

namespace {

// This step stands for a property value of 1, so step 64 is 64 / 127, about 0.504.
constexpr int fieldMaximum = 127;

struct FieldDescription {
    Property<float> EnvelopeProperties::* property;
    const char* title;
    // Entries without a third string repeat their title here.
    const char* titleWithTwoDecays = title;
};

// From left to right.
constexpr FieldDescription fieldDescriptions[] = {
    {&EnvelopeProperties::delay, "DELAY"},
    {&EnvelopeProperties::attack, "ATTACK"},
    {&EnvelopeProperties::attackShape, "A SHAPE", "A CURVE"},
    {&EnvelopeProperties::hold, "HOLD"},
    {&EnvelopeProperties::decay1, "DECAY 1"},
    {&EnvelopeProperties::decay1Shape, "D1 SHAPE", "D1 CURVE"},
    {&EnvelopeProperties::level1, "LEVEL 1"},
    {&EnvelopeProperties::decay, "DECAY", "DECAY 2"},
    {&EnvelopeProperties::decayShape, "D SHAPE", "D2 CURVE"},
    {&EnvelopeProperties::sustain, "SUSTAIN"},
    {&EnvelopeProperties::fade, "FADE"},
    {&EnvelopeProperties::release, "RELEASE"},
    {&EnvelopeProperties::releaseShape, "R SHAPE", "R CURVE"},
    {&EnvelopeProperties::pitchLevel1, "LEVEL 1"},
    {&EnvelopeProperties::pitchDelay, "DELAY"},
    {&EnvelopeProperties::pitchLevel2, "LEVEL 2"},
    {&EnvelopeProperties::pitchAttack, "ATTACK"},
    {&EnvelopeProperties::pitchLevel3, "LEVEL 3"},
    {&EnvelopeProperties::pitchDecay, "DECAY"},
    {&EnvelopeProperties::pitchSustain, "SUSTAIN"},
    {&EnvelopeProperties::pitchRelease, "RELEASE"},
    {&EnvelopeProperties::pitchLevel5, "LEVEL 5"},
};

// A handle with two values focuses the level in the pitch envelope, and the time in the others.
bool isFocusedByItsHandle(const EnvelopeValue& value) {
    // True for levels that the pitch envelope has and for other values that it lacks. addFields
    // dereferences the handle of each value that passes, so such a value needs one.
    return value.isLevel == value.isPresent(Type::Pitch);
}

// Where the fields of a type lie in a content of a given width.
struct FieldRow {
    // The types with few fields spread them over fixed shares of the width.
    bool isSpread() const { return isOneOf(type, Type::AD, Type::ADSFR, Type::Pumper); }
    bool hasNineFields() const { return isOneOf(type, Type::Pitch, Type::DAHDSR); }
    int fieldWidth() const { return width * (hasNineFields() ? 62 : hasTwoDecays(type) ? 55 : 86) / 1000; }

    int fieldX(int index) const {
        if (isSpread()) {
            // At a width of 1000 the columns start at 184, 318, 452 and so on. Index 2 of a Pumper
            // goes to column 3, at 586, and leaves 452 empty.
            const int column = isPumper(type) && index >= 2 ? index + 1 : index;  // it has no sustain
            return width * (184 + 134 * column) / 1000;
        }
        // The gap of 40 doesn't scale with the width. At a width of 1000, nine fields have a pitch
        // of 102 and start at 102, so the last one spans 918 to 980.
        const int pitch = fieldWidth() + 40;
        const int start = hasNineFields() ? pitch : hasTwoDecays(type) ? 30 : type == Type::AHDS ? 220 : 50;
        return start + index * pitch;
    }

    Type type;
    int width;
};

// A change of the field is copied back, so the property is rounded to the field's steps.
void bindMidiField(Property<float>& property, UIControl<int>& editor) {
    const auto show = [&editor](float value) {
        // NaN fails the comparison and gives 0, so the cast only sees 0 to 127. A value of 0.5
        // gives 63.5, which rounds to the even 64; that returns as 64 / 127 and gives 64 again, so
        // both sides settle.
        editor.setValue(value > 0.0f ? int(std::nearbyint(std::min(value, 1.0f) * fieldMaximum)) : 0);
    };
    property.connect(&editor, show);
    editor.value.connect(&property, [&property](int steps) { property.set(float(steps) / fieldMaximum); });
    // The connection reports only later changes, so the current value is shown by hand, unless the
    // user is just changing the field.
    if (!editor.gestureActive.get()) show(property.get());
}

template <class Source, class T>
void bindChoice(Source& property, UIControl<T>& choice) {
    choice.value.connect(property);
    property.connectAndCall(&choice, [&choice](T value) {
        // A value that arrives during a gesture is dropped, not kept for later.
        if (!choice.gestureActive.get()) choice.setValue(value);
    });
}

// The cell selects both the place in the choice and the touch target, so it must be 0 or 1.
template <class T>
void addOption(TouchRadioButton<T>& choice, const char* text, T value, std::array<TouchTarget, 2>& targets,
               int cell) {
    choice.addItem(std::make_unique<TouchDrawableToggleButton>(text), value, cell);
    choice.setTouchTarget(value, targets[size_t(cell)]);
}

}  // namespace

TouchEnvelopeOverlay::Titlebar::Titlebar(const juce::String& initialTitle)
    : TouchOverlayTitlebar(initialTitle) {
    addOption(typeChoice, "AD", Type::AD, targets, 0);
    addOption(typeChoice, "AHDS", Type::AHDS, targets, 1);
    typeChoice.setValue(Type::AHDS);
    // JUCE puts later children in front, so the choice lies above its targets.
    for (TouchTarget& target : targets) addAndMakeVisible(target);
    addAndMakeVisible(typeChoice);
}

void TouchEnvelopeOverlay::Titlebar::setTypeChoiceVisible(bool shouldBeVisible) {
    typeChoice.setVisible(shouldBeVisible);
    // The targets are siblings of the choice, so hiding it alone would leave them to take touches.
    for (TouchTarget& target : targets) target.setVisible(shouldBeVisible);
}

void TouchEnvelopeOverlay::Titlebar::resized() {
    TouchOverlayTitlebar::resized();
    const int height = getHeight(), choiceWidth = getWidth() * 157 / 1000;
    typeChoice.setBounds(getWidth() * 73 / 100, (height - height / 2) / 2, choiceWidth, height / 2);
    // The targets meet at the middle of the choice and reach half its width beyond it. At a width
    // of 1000 the choice spans 730 to 887, the targets 652 to 809 and 809 to 966.
    targets[0].setBounds(typeChoice.getX() - choiceWidth / 2, 0, choiceWidth, height);
    targets[1].setBounds(targets[0].getRight(), 0, choiceWidth, height);
}

TouchEnvelopeOverlay::Field::Field(OverlaySupport& support, const EnvelopeValue& value,
                                   const juce::String& title)
    : value(value), editor(support, 0, fieldMaximum, title) {
    editor.setName(title);
    // The target is declared before the editor and so destroyed after it, which keeps this pointer
    // valid.
    editor.setTouchTarget(&target);
    editor.valueLabel.setJustificationType(juce::Justification::centred);
    editor.secondaryLabel.setJustificationType(juce::Justification::centred);
}

TouchEnvelopeOverlay::TouchEnvelopeOverlay(OverlaySupport& support, const juce::String& initialTitle,
                                           Type initialType, float handleInterval)
    : TouchOverlay(initialTitle),
      type(initialType),
      envelope(initialType, Style::WithoutHeader, initialTitle, handleInterval, 32.0f),
      titlebar(initialTitle) {
    envelope.backgroundColour = TouchPalette::transparent;
    envelope.scaleColour = juce::Colour(192, 192, 192);
    envelope.drawIntermediateScaleMarks = true;
    addToContent(&envelope);
    addFields(support);

    addOption(decayChoice, "Start", false, decayChoiceTargets, 0);
    addOption(decayChoice, "End", true, decayChoiceTargets, 1);
    for (TouchTarget& target : decayChoiceTargets) addToContent(&target);
    addToContent(&decayChoice);
    bindChoice(envelope.decayFromEnd, decayChoice);

    envelope.type.connect(type);
    // The row follows envelope.type, not type, so a choice in the title bar moves no field until
    // the envelope itself changes.
    envelope.type.connect(&envelope, [this] { updateFieldsForType(); });
    bindChoice(type, titlebar.typeChoice);
    titlebar.typeChoice.userValueChanged.connect(typeChosen);
    updateFieldsForType();
}

// Deleting a focused field moves the focus, and hasOpenSubOverlay is then asked: it must find no fields.
TouchEnvelopeOverlay::~TouchEnvelopeOverlay() {
    // The member is empty before the old fields die at the end of the statement; clear() would
    // destroy them while they are still in the vector.
    std::exchange(fields, {});
}

void TouchEnvelopeOverlay::addFields(OverlaySupport& support) {
    for (const FieldDescription& description : fieldDescriptions) {
        const EnvelopeValue& value = envelopeValues[envelopeValueIndex(description.property)];
        const char* text = hasTwoDecays(type.get()) ? description.titleWithTwoDecays : description.title;
        Field& field = *fields.emplace_back(std::make_unique<Field>(support, value, text));
        addToContent(&field.target);
        addToContent(&field.editor);
        if (!isFocusedByItsHandle(value)) continue;
        // The captured reference survives growth of the vector because each Field has its own
        // allocation. A field that the current type hides must not take the focus.
        envelope.handleTouched[size_t(*value.handle)].connect(&field.editor, [&field] {
            if (field.editor.isShowing()) field.editor.grabKeyboardFocus();
        });
    }
}

void TouchEnvelopeOverlay::connectToProperties(EnvelopeProperties& record) {
    // Reads as record.*(field->value.property). Hidden fields are bound too, so a change of type
    // needs no new binding.
    for (auto& field : fields) bindMidiField(record.*field->value.property, field->editor);
    bindChoice(record.decayFromEnd, decayChoice);
    envelope.connectToProperties(record);
}

bool TouchEnvelopeOverlay::hasOpenSubOverlay() const {
    return std::ranges::any_of(fields, [](const auto& field) { return field->editor.isOverlayOpen(); });
}

void TouchEnvelopeOverlay::updateFieldsForType() {
    const Type shownType = envelope.type.get();
    for (auto& field : fields) field->editor.setVisible(field->value.isPresent(shownType));
    decayChoice.setVisible(isAD(shownType));
    setTypeChoiceVisible(shownType != Type::ADSR);
    if (getLocalBounds().isEmpty()) return;
    // A new type changes the row but not the overlay's size, so the layout is run by hand.
    contentResized(getContentBounds().getWidth(), getContentBounds().getHeight());
    repaint();
}

void TouchEnvelopeOverlay::contentResized(int width, int height) {
    envelope.setBounds(width / 10, height * 5 / 100, width - 2 * (width / 10), height * 7 / 10);

    const FieldRow row{envelope.type.get(), width};
    const int y = height * 777 / 1000, fieldHeight = height * 115 / 1000, fieldWidth = row.fieldWidth();
    std::vector<Field*> shown;
    for (auto& field : fields)
        if (field->value.isPresent(row.type)) shown.push_back(field.get());

    // The targets tile the row, so a touch between two fields reaches the nearer one.
    const int targetTop = row.isSpread() ? envelope.getBottom() : y;
    // Spread rows have room for taller targets: at a height of 1000 they reach from 750 to 1000,
    // the others from 777 to 892.
    const int targetHeight = row.isSpread() ? height - targetTop : fieldHeight;
    const int count = int(shown.size());
    int left = std::min(envelope.getX(), row.fieldX(0));
    for (int index = 0; index < count; ++index) {
        Field& field = *shown[size_t(index)];
        field.editor.setBounds(row.fieldX(index), y, fieldWidth, fieldHeight);
        // In an AD envelope the decay choice follows the last field, so that field has a neighbour
        // too. At a width of 1000 its first field ends at 270 and the next starts at 318, so their
        // targets meet at 294.
        const bool hasNeighbour = index + 1 < count || isAD(row.type);
        const int right = hasNeighbour ? (field.editor.getRight() + row.fieldX(index + 1)) / 2
                                       : std::max(envelope.getRight(), field.editor.getRight());
        field.target.setBounds(left, targetTop, right - left, targetHeight);
        left = right;
    }
    if (isAD(row.type))
        layOutDecayChoice({row.fieldX(count), y, 2 * fieldWidth, height * 15 / 100},
                          {left, targetTop, width - left, targetHeight});
}

void TouchEnvelopeOverlay::layOutDecayChoice(juce::Rectangle<int> bounds, juce::Rectangle<int> targetArea) {
    decayChoice.setBounds(bounds);
    // withRight and withLeft keep the opposite edge, so the two targets share the area without a
    // gap.
    decayChoiceTargets[0].setBounds(targetArea.withRight(bounds.getCentreX()));
    decayChoiceTargets[1].setBounds(targetArea.withLeft(bounds.getCentreX()));
}

}  // namespace Zel
