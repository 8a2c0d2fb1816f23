// The whole voice at once: the algorithm and four operators, and below them voice, filter and sample.
#include "tools/content/pages/Layout.h"

namespace Pages {

namespace {

using enum DialKind;
using Zel::H3M::fmAlgorithmCount;
using Zel::H3M::FmSettings;
using Zel::H3M::OperatorBank;

constexpr int columnWidth = widthOfColumns(1);
constexpr int upperHeight = 356, lowerY = upperHeight + gap, lowerHeight = viewHeight - lowerY;
constexpr int envelopeY = 123, smallDialsY = 249,
              busY = upperHeight - padding - buttonHeight;  // in operators
constexpr int lowerDialsY = 68;

Definition algorithmPanel() {
    constexpr int perRow = 4, pitch = 50, diagramHeight = 164, buttonsY = titleHeight + diagramHeight + 6;
    const Handle algorithm = parameter(VO6::Algorithm);
    Definition result = panel("Algorithm", columnWidth, upperHeight);
    const Area feedback(padding + 1, upperHeight - padding - SmallKnob, 110, SmallKnob);
    result.add(
        {image({padding, titleHeight}, Pictures::algorithms(contentWidth, diagramHeight), algorithm),
         valueLabel(titleArea.withLeft(150), Type::title, Align::Right, algorithm),
         wideDial(feedback.getPosition(), feedback.getWidth(), SmallKnob, parameter(VO6::Feedback))
             .map("Tint", tint(OperatorBank::topOperator)),
         text({feedback.getRight(), feedback.getY() + 2, contentWidth - feedback.getWidth() - 1, lineHeight},
              Type::caption.in(Palette::tints[OperatorBank::topOperator]), Align::Right, "Operator 4")});
    for (int index = 0; index < fmAlgorithmCount; ++index)
        result.add({button({padding + 1 + index % perRow * pitch, buttonsY + index / perRow * pitch},
                           Pictures::algorithmButton(index, pitch - 2), index, fmAlgorithmCount, algorithm)});
    return result;
}

// What all operators have in common: their dials, since only handles can differ between repeats.
Definition operatorDials() {
    const Definition dials{Definition::Panels,
                           "Operator",
                           columnPitch,
                           upperHeight,
                           {dial({dialX(0), titleHeight}, LargeKnob, Listed, "Ratio", "Ratio"),
                            dial({dialX(1), titleHeight}, LargeKnob, Centred, "Fine", "Fine"),
                            dial({dialX(2), titleHeight}, LargeKnob, Plain, "Level", "Level"),
                            dial({dialX(0), smallDialsY}, SmallKnob, Plain, "Velocity", "Velocity"),
                            dial({dialX(1), smallDialsY}, SmallKnob, Centred, "Key Scale", "KeyScale"),
                            dial({dialX(2), smallDialsY}, SmallKnob, Centred, "Pan", "Pan"),
                            text({padding, busY, 50, buttonHeight}, Type::caption, Align::Left, "Bus")}};
    const auto ofEach = [](int offset) { return repeatedParameter(VO6::Op1 + offset, VO6::operatorSize); };
    const Control each = custom({}, dials)
                             .map("Tint", repeatedTint(Palette::Operator1))
                             .map("Ratio", ofEach(FmSettings::Ratio))
                             .map("Fine", ofEach(FmSettings::Fine))
                             .map("Level", ofEach(FmSettings::Level))
                             .map("Velocity", ofEach(FmSettings::Velocity))
                             .map("KeyScale", ofEach(FmSettings::KeyScale))
                             .map("Pan", ofEach(VO6::Pan));
    constexpr int count = OperatorBank::operatorCount;
    return {Definition::Panels, "Operators", count * columnPitch, upperHeight, {each}, count};
}

// Later algorithms only add carriers.
int firstAlgorithmThatCarries(int index) {
    int algorithm = 0;
    while (!((Zel::H3M::fmAlgorithms[algorithm].carriers >> index) & 1)) ++algorithm;
    return algorithm;
}

Control& onlyInRole(Control&& control, int index, bool isCarrier) {
    const int first = firstAlgorithmThatCarries(index);
    return control.onlyFor(isCarrier ? first : 0, isCarrier ? fmAlgorithmCount - 1 : first - 1,
                           fmAlgorithmCount, parameter(VO6::Algorithm));
}

// What lies under an operator's dials, in its colour.
Definition operatorPanel(int index) {
    const int first = VO6::Op1 + index * VO6::operatorSize;
    Definition result{Definition::Panels, "Operator " + std::to_string(index + 1), columnWidth, upperHeight};
    result.add({plate({columnWidth, upperHeight}, Palette::panel)});
    for (const bool isCarrier : {true, false}) {
        if (!isCarrier && firstAlgorithmThatCarries(index) == 0) continue;
        const Picture header = Pictures::operatorHeader(index, isCarrier, columnWidth, 64);
        const TextStyle style = Type::title.in(Palette::tints[size_t(index)]);
        const char* const role = isCarrier ? "Carrier" : "Modulator";
        result.add({onlyInRole(image({}, header), index, isCarrier),
                    onlyInRole(text(titleArea.withLeft(37), style, Align::Left, role), index, isCarrier)});
    }
    result.add({adsr({padding, envelopeY}, index, first + FmSettings::FirstStage),
                choices("BusChoice", {padding + 54, busY, contentWidth - 54 - 1, buttonHeight},
                        VO6::Types::bus, index, parameter(first + VO6::Bus))});
    return result;
}

void addOperators(Definition& view) {
    for (int index = 0; index < OperatorBank::operatorCount; ++index)
        view.add({custom({(index + 1) * columnPitch, 0}, operatorPanel(index))});
    view.add({custom({columnPitch, 0}, operatorDials())});
    // Only carriers have a pan and a bus.
    for (int index = 0; index < OperatorBank::operatorCount; ++index) {
        if (firstAlgorithmThatCarries(index) == 0) continue;
        const int x = (index + 1) * columnPitch;
        view.add({onlyInRole(veil({x + dialX(2), smallDialsY, dialWidth, busY - smallDialsY}), index, false),
                  onlyInRole(veil({x + padding, busY, contentWidth, buttonHeight}), index, false)});
    }
}

Definition voicePanel() {
    const Handle mode = parameter(VO6::PlayingMode);
    const int modeCount = choiceCount(VO6::Types::playingMode);
    Definition result = panel("Voice", columnWidth, lowerHeight);
    result.add({choices("PlayMode", {padding, titleHeight, contentWidth, buttonHeight},
                        VO6::Types::playingMode, Palette::Accent, mode),
                dial({24, lowerDialsY}, LargeKnob, Plain, "Glide", parameter(VO6::GlideTime)),
                dial({120, lowerDialsY}, LargeKnob, Stepped, "Polyphony", parameter(VO6::Polyphony)),
                veil({120, lowerDialsY, dialWidth, lowerHeight - lowerDialsY - padding})
                    .onlyFor(1, modeCount - 1, modeCount, mode)});
    return result;
}

Definition filterPanel() {
    const Handle mode = parameter(VO6::FiltMode);
    const int modeCount = choiceCount(VO6::Types::filterMode);
    const Area modes(padding, titleHeight, widthOfColumns(2) - 2 * padding, buttonHeight);
    const auto at = [](int place) { return Point(24 + 105 * place, lowerDialsY); };
    Definition result = panel("Filter", widthOfColumns(3), lowerHeight);
    result.add({dial(at(0), LargeKnob, Plain, "Cutoff", parameter(VO6::FiltCutoff)),
                dial(at(1), LargeKnob, Plain, "Resonance", parameter(VO6::FiltReso)),
                dial(at(2), LargeKnob, Plain, "Keytrack", parameter(VO6::FiltKey)),
                dial(at(3), LargeKnob, Centred, "Envelope", parameter(VO6::FiltEnv)),
                adsr({2 * columnPitch + padding, titleHeight}, Palette::Accent, VO6::FiltAttack),
                veil({padding, titleHeight, result.width - 2 * padding, lowerHeight - titleHeight - padding})
                    .onlyFor(0, 0, modeCount, mode),
                buttonRow("FilterMode", modes, VO6::Types::filterMode, Pictures::filterButton, mode)});
    return result;
}

Definition samplePanel() {
    constexpr int dialsY = titleHeight + 2, rowY = lowerHeight - padding - buttonHeight;
    const int captionY = rowY - lineHeight - 1;
    // The length of the list depends on the content; of this many alternatives, the first is always "Off".
    constexpr int manyAlternatives = 1000;
    const Handle sample = parameter(VO6::SampleChoice);
    Definition result = panel("Sample", columnWidth, lowerHeight);
    result.add({dial({dialX(0), dialsY}, SmallKnob, Plain, "Level", parameter(VO6::SampleLevel)),
                dial({dialX(1), dialsY}, SmallKnob, CentredStepped, "Tune", parameter(VO6::SampleTune)),
                dial({dialX(2), dialsY}, SmallKnob, Plain, "Velocity", parameter(VO6::SampleVel)),
                text({padding, captionY, 70, lineHeight}, Type::caption, Align::Left, "Keytrack"),
                toggle({padding + 2, rowY}, parameter(VO6::SampleKey)),
                text({padding + 73, captionY, 70, lineHeight}, Type::caption, Align::Left, "Bus"),
                choices("BusChoice", {padding + 76, rowY, contentWidth - 76, buttonHeight}, VO6::Types::bus,
                        Palette::Accent, parameter(VO6::SampleBus)),
                veil({padding, dialsY, contentWidth, lowerHeight - dialsY - padding})
                    .onlyFor(0, 0, manyAlternatives, sample),
                list({padding + 76, padding, contentWidth - 76, buttonHeight}, sample)});
    return result;
}

}  // namespace

Definition synthView() {
    Definition view{Definition::Page, "Synth", viewWidth + gap, viewHeight};
    view.add({custom({}, algorithmPanel()), custom({0, lowerY}, voicePanel()),
              custom({columnPitch, lowerY}, filterPanel()),
              custom({4 * columnPitch, lowerY}, samplePanel())});
    addOperators(view);
    return view;
}

}  // namespace Pages
