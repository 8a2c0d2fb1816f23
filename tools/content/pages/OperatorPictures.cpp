// The pictures that show operators and their wiring. Carriers are filled and modulators outlined.
#include "engine/instruments/fm/OperatorBank.h"
#include "tools/content/pages/Drawing.h"
#include "tools/content/pages/Pictures.h"

namespace Pages::Pictures {

namespace {

using Zel::H3M::FmAlgorithm;
using Zel::H3M::OperatorBank;
constexpr int operatorCount = OperatorBank::operatorCount;

// Bit 0 stands for the first operator.
bool contains(uint8_t operators, int index) {
    return (operators >> index) & 1;
}

// The places of an algorithm's operators, in columns and rows: carriers in row 0, and each modulator above
// the middle of what it modulates.
class Wiring {
public:
    // Carriers pull their modulators into place first; only then are shared modulators centred.
    // The second pass goes upwards because a modulator has a higher index than its targets, whose
    // x must be final by then. An operator needs a path to a carrier to be given a place.
    explicit Wiring(const FmAlgorithm& algorithm) : algorithm(algorithm) {
        for (int index = 0; index < operatorCount; ++index)
            if (isCarrier(index)) place(index, 0);
        for (int index = 0; index < operatorCount; ++index) centreAboveTargets(index);
    }

    bool isCarrier(int index) const { return contains(algorithm.carriers, index); }
    bool modulates(int source, int target) const { return contains(algorithm.modulators[target], source); }

    Spot getSize() const { return {float(columnCount), float(rowCount)}; }
    // Around (0, 0), with y downwards.
    Spot offsetOf(int index) const {
        // With two columns and two rows, a carrier in column 0 gets (-0.5, 0.5): left of the
        // middle and in the lower row.
        return {places[index].x - float(columnCount - 1) / 2, float(rowCount - 1) / 2 - places[index].y};
    }

private:
    // Operators that nothing modulates take the next free column; the others stand under their modulators.
    void place(int index, int row) {
        // Marked before the recursion, so that a modulator with several targets is placed by the
        // first and takes no second column.
        placed |= uint8_t(1 << index);
        rowCount = std::max(rowCount, row + 1);
        const int firstColumn = columnCount;
        for (int source = index + 1; source < operatorCount; ++source)
            if (modulates(source, index) && !contains(placed, source)) place(source, row + 1);
        // Also happens when all modulators were placed earlier. If three carriers share one
        // modulator, the first places it in column 0, and the others still take columns 1 and 2.
        if (columnCount == firstColumn) ++columnCount;
        // The middle of the columns taken since firstColumn: with two new modulators in columns 0
        // and 1, (0 + 2 - 1) / 2 = 0.5.
        places[index] = {float(firstColumn + columnCount - 1) / 2, float(row)};
    }

    void centreAboveTargets(int source) {
        float sum = 0.0f;
        int count = 0;
        for (int target = 0; target < source; ++target) {
            if (!modulates(source, target)) continue;
            sum += places[target].x;
            ++count;
        }
        // A single target is left alone, since two modulators of one carrier would otherwise both
        // move to its x and cover each other.
        if (count > 1) places[source].x = sum / float(count);
    }

    // Only a reference, so the algorithm must outlive this object.
    const FmAlgorithm& algorithm;
    Spot places[operatorCount];
    uint8_t placed = 0;
    int columnCount = 0, rowCount = 0;
};

void drawOperator(Graphics& g, Box box, int index, bool isCarrier) {
    const Colour colour = Palette::tints[size_t(index)];
    g.setColour(isCarrier ? colour : Palette::well);
    g.fillRoundedRectangle(box, 4.5f);
    g.setColour(colour);
    // Inset by half the line's thickness, which keeps the outline inside the box.
    g.drawRoundedRectangle(box.reduced(0.75f), 4.0f, 1.5f);
    drawText(g, juce::String(index + 1), box,
             {"Roboto", "Bold", 14.0f, isCarrier ? Palette::ground : colour});
}

void drawAlgorithm(Graphics& g, Box box, int algorithm) {
    const Wiring wiring(Zel::H3M::fmAlgorithms[algorithm]);
    const Spot pitch(38.0f, 30.0f);
    const auto centreOf = [&](int index) { return wiring.offsetOf(index) * pitch - Spot(0.0f, 4.0f); };
    fillPlate(g, box, Palette::well);
    // As large as the loop and the output leave room for.
    const Spot size = wiring.getSize() * pitch + Spot(32.0f, 36.0f);
    // The tighter direction decides. One column of four rows needs 70 by 156, so a box of 140 by
    // 117 gives min(1.5, 2, 0.75) = 0.75.
    const float zoom = std::min({1.5f, box.getWidth() / size.x, box.getHeight() / size.y});
    // From here on (0, 0) is the middle of the box, so the plate had to be filled before.
    g.addTransform(juce::AffineTransform::scale(zoom).translated(box.getCentre()));

    // Operator 0 serves as the reference for the lowest row: with no lower index to modulate, it
    // can only be a carrier.
    const Spot output(0.0f, centreOf(0).y + 18.0f);
    for (int index = 0; index < operatorCount; ++index) {
        const Spot from = centreOf(index);
        if (wiring.isCarrier(index))
            stroke(g, polyline({from, from.withY(output.y), output}).createPathWithRoundedCorners(4.0f),
                   Palette::caption, 1.5f);
        for (int target = 0; target < index; ++target)
            if (wiring.modulates(index, target))
                stroke(g, polyline({from, centreOf(target)}), Palette::tints[size_t(index)], 1.5f);
    }
    fillTriangle(g, output + Spot(-4, 4), output + Spot(4, 4), output + Spot(0, 9), Palette::caption);
    stroke(g, polyline({output, output + Spot(0, 4)}), Palette::caption, 1.5f);

    const Spot top = centreOf(OperatorBank::topOperator);
    g.setColour(Palette::tints[OperatorBank::topOperator]);
    // Its lower left corner is the operator's centre. The operator, 28 by 20, is drawn over it
    // later, so only 7 at the right and 6 above stay visible.
    g.drawRoundedRectangle(top.x, top.y - 16.0f, 21.0f, 16.0f, 4.0f, 1.5f);  // the feedback loop
    // Last, so that the boxes hide the ends of the lines.
    for (int index = 0; index < operatorCount; ++index)
        drawOperator(g, Box(28.0f, 20.0f).withCentre(centreOf(index)), index, wiring.isCarrier(index));
}

void drawSmallAlgorithm(Graphics& g, Box box, int algorithm, bool isOn) {
    const Wiring wiring(Zel::H3M::fmAlgorithms[algorithm]);
    const auto centreOf = [&](int index) { return box.getCentre() + wiring.offsetOf(index) * 10.0f; };
    const Colour ground = isOn ? Palette::well : Palette::raised;
    fillPlate(g, box, ground);
    g.setColour(Palette::text);
    if (isOn) g.drawRoundedRectangle(box.reduced(0.75f), cornerRadius, 1.5f);
    drawText(g, juce::String(algorithm + 1), box.reduced(4.0f, 2.0f), isOn ? Type::value : Type::caption,
             juce::Justification::topLeft);

    // Downwards, so that a modulator's lines are drawn before the dots of its targets, which then
    // cover their ends.
    for (int index = operatorCount - 1; index >= 0; --index) {
        const Colour colour = isOn ? Palette::tints[size_t(index)] : Palette::caption;
        for (int target = 0; target < index; ++target)
            if (wiring.modulates(index, target))
                stroke(g, polyline({centreOf(index), centreOf(target)}), colour, 1.0f);
        const Box dot = Box(7.0f, 7.0f).withCentre(centreOf(index));
        g.setColour(colour);
        g.fillRoundedRectangle(dot, 2.0f);
        g.setColour(ground);
        // Hollowed by painting the plate's colour over the middle, so ground must match the plate.
        if (!wiring.isCarrier(index)) g.fillRoundedRectangle(dot.reduced(1.25f), 1.0f);
    }
}

}  // namespace

Picture operatorHeader(int index, bool isCarrier, int width, int height) {
    const auto draw = [=](Graphics& g, Box box, int) {
        const Colour colour = Palette::tints[size_t(index)];
        g.setGradientFill(juce::ColourGradient::vertical(colour.withAlpha(isCarrier ? 0.26f : 0.12f),
                                                         colour.withAlpha(0.0f), box));
        g.fillRoundedRectangle(box, cornerRadius);
        fillPlate(g, box.withHeight(2.0f), colour);
        drawOperator(g, {8.0f, 8.0f, 24.0f, 20.0f}, index, isCarrier);
    };
    return {(isCarrier ? "carrier-" : "modulator-") + std::to_string(index + 1), width, height, draw};
}

// The frame's number is the index into fmAlgorithms, so there must be exactly as many frames as
// algorithms.
Picture algorithms(int width, int height) {
    return {"algorithms", width, height, drawAlgorithm, Zel::H3M::fmAlgorithmCount};
}

// The name counts from 1, the index from 0.
ButtonFaces algorithmButton(int algorithm, int size) {
    return faces("algorithm-" + std::to_string(algorithm + 1), size, size,
                 [=](Graphics& g, Box box, bool isOn) { drawSmallAlgorithm(g, box, algorithm, isOn); });
}

}  // namespace Pages::Pictures
