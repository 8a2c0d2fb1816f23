#include "tools/content/pages/Pictures.h"

#include "engine/blocks/modulators/Lfo.h"
#include "engine/parameters/SharedTypes.h"
#include "tools/content/pages/Drawing.h"

namespace Pages::Pictures {

namespace {

using std::to_string;

constexpr int knobFrameCount = 101;                                 // an odd count has a true middle
constexpr float endAngle = 0.75f * juce::MathConstants<float>::pi;  // from 12 o'clock
constexpr float grooveWidth = 6.0f, arcWidth = 3.0f;

// A part of the ring that runs along the middle of a knob's groove.
juce::Path ringSegment(Box knob, float width, float fromAngle, float toAngle) {
    const Box outer = knob.reduced((grooveWidth - width) / 2);
    juce::Path path;
    path.addPieSegment(outer, fromAngle, toAngle, 1.0f - 2 * width / outer.getWidth());
    return path;
}

void drawGroove(Graphics& g, Box knob, float litFrom, float litTo) {
    const Graphics::ScopedSaveState state(g);
    juce::Path allButArc = ringSegment(knob, arcWidth, litFrom, litTo);
    allButArc.addRectangle(knob);
    allButArc.setUsingNonZeroWinding(false);
    g.reduceClipRegion(allButArc);
    g.setColour(Palette::well);
    g.fillEllipse(knob);
    g.setColour(Palette::raised);
    g.fillPath(ringSegment(knob, arcWidth, -endAngle, endAngle));
}

void drawCap(Graphics& g, Box cap, float angle) {
    g.setGradientFill(juce::ColourGradient::vertical(Colour(0xff737b8a), Colour(0xff23262d), cap));
    g.fillEllipse(cap);
    g.setGradientFill(juce::ColourGradient::vertical(Colour(0xff4b515e), Colour(0xff30343d), cap));
    g.fillEllipse(cap.reduced(1.0f));
    const auto at = [&](float radius) { return cap.getCentre().getPointOnCircumference(radius, angle); };
    stroke(g, polyline({at(0.14f * cap.getWidth()), at(cap.getWidth() / 2 - 2.5f)}), Palette::text, 2.0f);
}

// The frequency response of a filter mode, in small.
juce::Path filterCurve(const std::string& mode, Box box) {
    const auto at = [&](float x, float y) { return box.getRelativePoint(x, y); };
    juce::Path path;
    if (mode.starts_with("BP")) {
        path.startNewSubPath(at(0.1f, 1.0f));
        path.quadraticTo(at(0.5f, -1.0f), at(0.9f, 1.0f));
        return path;
    }
    const float foot = mode.ends_with("24") ? 0.72f : 1.0f;
    path.startNewSubPath(at(0.0f, 0.15f));
    path.lineTo(at(0.35f, 0.15f));
    path.quadraticTo(at(0.6f, 0.0f), at(foot, 1.0f));
    if (mode.starts_with("HP"))
        path.applyTransform(juce::AffineTransform::scale(-1.0f, 1.0f, box.getCentreX(), 0.0f));
    return path;
}

void drawLfoShape(Graphics& g, Box box, int shape) {
    constexpr int cycles = 2, pointsPerCycle = 200;
    fillPlate(g, box, Palette::well);
    const Box plot = box.reduced(12.0f);
    juce::Path wave;
    wave.startNewSubPath(plot.getX(), plot.getCentreY());
    for (int point = 0; point < cycles * pointsPerCycle; ++point) {
        const float value = Zel::H3M::Lfo::shapeValue(shape, float(point % pointsPerCycle) / pointsPerCycle);
        wave.lineTo(plot.getRelativePoint(float(point) / (cycles * pointsPerCycle), 0.5f - 0.5f * value));
    }
    wave.lineTo(plot.getRight(), plot.getCentreY());
    stroke(g, wave, Palette::accent, 2.0f);
    wave.closeSubPath();
    g.setColour(Palette::accent.withAlpha(0.2f));
    g.fillPath(wave);
}

}  // namespace

Picture knob(int size, Origin origin) {
    const auto draw = [origin](Graphics& g, Box box, int frame) {
        constexpr float leastLit = 0.1f;  // radians: a knob shows its colour at any value
        const float angle = juce::jmap(float(frame) / (knobFrameCount - 1), -endAngle, endAngle);
        if (origin == Origin::Start)
            drawGroove(g, box, -endAngle, std::max(angle, leastLit - endAngle));
        else
            drawGroove(g, box, std::min(angle, -leastLit), std::max(angle, leastLit));
        drawCap(g, box.reduced(grooveWidth + 0.5f), angle);
    };
    return {(origin == Origin::Start ? "knob-" : "centred-knob-") + to_string(size), size, size, draw,
            knobFrameCount};
}

Picture knobRing(int size) {
    const auto draw = [](Graphics& g, Box box, int tint) {
        g.setColour(Palette::tints[size_t(tint)]);
        g.fillPath(ringSegment(box, arcWidth + 1.0f, -endAngle - 0.05f, endAngle + 0.05f));
    };
    return {"knob-ring-" + to_string(size), size, size, draw, Palette::tintCount};
}

ButtonFaces rowBar(int width, int height) {
    return faces("row-bar", width, height, [](Graphics& g, Box box, bool isOn) {
        fillPlate(g, box, Palette::well.interpolatedWith(Palette::accent, isOn ? 0.24f : 0.0f));
    });
}

ButtonFaces depthBar(int width, int tint) {
    return faces("depth-bar-" + to_string(tint), width, 16, [tint](Graphics& g, Box box, bool isOn) {
        const Colour colour = Palette::tints[size_t(tint)];
        fillPlate(g, box.reduced(0.0f, 4.0f), isOn ? colour : Palette::well);
        g.setColour(colour);
        g.fillRect(box.withSizeKeepingCentre(2.0f, box.getHeight()));
    });
}

ButtonFaces outputMeter(int width) {
    return faces("meter", width, 6, [](Graphics& g, Box box, bool isOn) {
        constexpr float pitch = 4.0f, minus12Db = 0.81f, nearlyFull = 0.96f;
        for (float x = 0.0f; x < box.getWidth(); x += pitch) {
            const float level = x / box.getWidth();
            const Colour lit = level < minus12Db    ? Palette::accent
                               : level < nearlyFull ? Palette::text
                                                    : Palette::clipping;
            g.setColour(isOn ? lit : Palette::raised);
            g.fillRect(x, 0.0f, pitch - 1.0f, box.getHeight());
        }
    });
}

ButtonFaces viewButton(const std::string& words, int width, int height) {
    return faces("view-" + words, width, height, [words](Graphics& g, Box box, bool isOn) {
        fillPlate(g, box, isOn ? Palette::text : Palette::panel);
        drawText(g, words, box, Type::title.in(isOn ? Palette::ground : Palette::caption));
    });
}

ButtonFaces choiceButton(const std::string& words, int width, int height, int tint) {
    const std::string name = "choice-" + words + "-" + to_string(width) + "-" + to_string(tint);
    return faces(name, width, height, [=](Graphics& g, Box box, bool isOn) {
        fillPlate(g, box, isOn ? Palette::tints[size_t(tint)] : Palette::raised);
        drawText(g, words, box, Type::choice.in(isOn ? Palette::ground : Palette::caption));
    });
}

ButtonFaces filterButton(const std::string& mode, int width, int height) {
    if (mode == "Off") return choiceButton(mode, width, height, Palette::Accent);
    return faces("filter-" + mode, width, height, [mode](Graphics& g, Box box, bool isOn) {
        const Colour ink = isOn ? Palette::ground : Palette::caption;
        fillPlate(g, box, isOn ? Palette::accent : Palette::raised);
        Box content = box.withSizeKeepingCentre(56.0f, box.getHeight());
        stroke(g, filterCurve(mode, content.removeFromLeft(18.0f).reduced(0.0f, 7.0f)), ink, 1.5f);
        drawText(g, mode, content, Type::choice.in(ink), juce::Justification::centredRight);
    });
}

ButtonFaces switchButton(int width, int height) {
    return faces("switch-" + to_string(height), width, height, [](Graphics& g, Box box, bool isOn) {
        const Box track = box.removeFromLeft(28.0f).withSizeKeepingCentre(28.0f, 16.0f);
        g.setColour(isOn ? Palette::accent : Palette::well);
        g.fillRoundedRectangle(track, track.getHeight() / 2);
        g.setColour(isOn ? Palette::ground : Palette::caption);
        g.fillEllipse(track.withWidth(16.0f).translated(isOn ? 12.0f : 0.0f, 0.0f).reduced(3.0f));
        drawText(g, isOn ? "On" : "Off", box.withTrimmedLeft(5.0f), Type::value,
                 juce::Justification::centredLeft);
    });
}

Picture listArrow() {
    return {"list-arrow", 10, 6, [](Graphics& g, Box, int) {
                stroke(g, polyline({{1.5f, 1.25f}, {5, 4.75f}, {8.5f, 1.25f}}), Palette::caption, 1.5f);
            }};
}

Picture flowArrow() {
    return {"flow-arrow", 24, 24, [](Graphics& g, Box box, int) {
                g.setColour(Palette::ground);
                g.fillEllipse(box);
                stroke(g, polyline({{6, 12}, {17.5f, 12}}), Palette::accent, 1.5f);
                stroke(g, polyline({{13, 7.5f}, {17.5f, 12}, {13, 16.5f}}), Palette::accent, 1.5f);
            }};
}

// A kite of the four operators' colours, and the name.
Picture name() {
    return {"name", 130, 36, [](Graphics& g, Box box, int) {
                const Spot cross(13, 14), corners[] = {{1, 14}, {13, 2}, {25, 14}, {13, 35}};
                for (size_t index = 0; index < 4; ++index)
                    fillTriangle(g, cross, corners[index], corners[(index + 1) % 4], Palette::tints[index]);
                stroke(g, polyline({corners[0], corners[2]}), Palette::ground, 1.5f);
                stroke(g, polyline({corners[1], corners[3]}), Palette::ground, 1.5f);
                drawText(g, "Kyt-9", box.withTrimmedLeft(35.0f), {"Nexa", "Black", 30.0f, Palette::text},
                         juce::Justification::centredLeft);
            }};
}

Picture lfoShapes(int width, int height) {
    return {"lfo-shapes", width, height, drawLfoShape, Zel::H3M::SharedTypes::lfoShape.getStepCount() + 1};
}

}  // namespace Pages::Pictures
