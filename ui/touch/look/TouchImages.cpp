/*
 * Draws the small pictures of the touch widgets from path data and keeps them for reuse.
 * touchImage looks a picture up in a shared map and has drawTouchImage paint it when the entry is
 * still null. That function picks a size and chains strokes and fills on a Sketch, which paint
 * over each other in the order of the calls. The map is shared without a lock, so the calls have
 * to stay on one thread.
 */
#include "ui/touch/look/TouchImages.h"

#include <juce_gui_basics/juce_gui_basics.h>

#include <map>

#include "plugin/signals/SingletonDeletedAtShutdown.h"
#include "ui/touch/values/TouchPalette.h"

namespace Zel {

namespace {

// A picture whose lines are given as SVG path data, in pixels.
class Sketch {
public:
    // The last argument clears the image, so whatever isn't painted stays transparent.
    Sketch(int width, int height) : image(juce::Image::ARGB, width, height, true) {}

    // Round caps and joints reach half the thickness beyond the path, so an outline has to keep
    // that distance from the image's edge or it is cut off. Returns itself for chaining.
    Sketch& stroke(const char* outline, float thickness, juce::Colour colour = TouchPalette::white) {
        juce::Graphics g(image);
        g.setColour(colour);
        g.strokePath(juce::Drawable::parseSVGPath(outline),
                     {thickness, juce::PathStrokeType::curved, juce::PathStrokeType::rounded});
        return *this;
    }
    // A corner size of 0 leaves the outline as it is.
    Sketch& fill(const char* outline, juce::Colour colour = TouchPalette::white, float cornerSize = 0.0f) {
        juce::Graphics g(image);
        g.setColour(colour);
        g.fillPath(juce::Drawable::parseSVGPath(outline).createPathWithRoundedCorners(cornerSize));
        return *this;
    }

    // Lets a chain of calls be returned directly as an image. Copies of a JUCE image share their
    // pixels.
    operator juce::Image() const { return image; }

private:
    juce::Image image;
};

juce::Image drawTouchImage(TouchImage which) {
    using namespace TouchPalette;
    // Shared by the ticked and the empty box, so that the frame stays in place when the state
    // changes.
    const char* const box = "M3 3 H47 V47 H3 Z";
    switch (which) {
        // The look draws caps two pixels low, so their index lines lie two pixels above the middle.
        case TouchImage::FaderCap:
            // From back to front: a half-transparent shadow shifted one pixel left and four down,
            // a frame, a face one pixel smaller on all sides, four grooves and the index line. The
            // line runs from 35 to 38, so its middle is 36.5, two above the picture's 38.5, and
            // the grooves mirror each other around it.
            return Sketch(73, 77)
                .fill("M1 4 H72 V77 H1 Z", black.withAlpha(0.5f), 8.0f)
                .fill("M2 0 H71 V73 H2 Z", grey42, 7.0f)
                .fill("M3 1 H70 V72 H3 Z", grey18, 6.0f)
                .stroke("M14 13 H59 M14 22 H59 M14 51 H59 M14 60 H59", 2.0f, grey09)
                .fill("M3 35 H70 V38 H3 Z");
        case TouchImage::ThresholdArrow:
            // Two triangles point at each other across a line from 27 to 30. Its middle, 28.5, is
            // again two pixels above the picture's.
            return Sketch(106, 61)
                .fill("M2 6 L28 28.5 L2 51 Z M104 6 L78 28.5 L104 51 Z")
                .fill("M24 27 H82 V30 H24 Z");
        case TouchImage::MinimalCap:
            // The body is 14 pixels high in a picture of 18, so its line, centred at 7, lies two
            // above the middle at 9.
            return Sketch(110, 18).fill("M0 0 H110 V14 H0 Z", grey82, 4.0f).fill("M6 6 H104 V8 H6 Z", red);
        case TouchImage::Minus:
            return Sketch(184, 91).stroke("M72 45.5 H112", 3.0f);
        case TouchImage::Plus:
            return Sketch(184, 91).stroke("M72.5 45.5 H112.5 M92.5 25.5 V65.5", 3.0f);
        case TouchImage::Backspace:
            return Sketch(55, 37).stroke("M2 18.5 L17 2 H53 V35 H17 Z M26 11 L41 26 M41 11 L26 26", 2.0f);
        case TouchImage::TimesTwo:
            return Sketch(55, 38).stroke("M3 16 L21 34 M21 16 L3 34 M32 5 C44 -1 57 5 49 17 L32 36 H53",
                                         2.5f);
        case TouchImage::DivideByTwo:
            return Sketch(35, 39).stroke("M2 37 L11 2 M17 6 C27 0 37 6 30 18 L16 37 H33", 2.5f);
        case TouchImage::PlusMinus:
            return Sketch(63, 43).stroke("M2 14 H22 M12 4 V24 M24 41 L39 2 M42 29 H61", 2.5f);
        case TouchImage::DoIt:
            return Sketch(29, 28).stroke("M26 3 V17 H3 M11 9 L3 17 L11 25", 3.0f);
        case TouchImage::Clear:
            // The circle is made of two half arcs, as an SVG arc that ends where it starts draws
            // nothing.
            return Sketch(40, 40)
                .fill("M0 20 A20 20 0 0 1 40 20 A20 20 0 0 1 0 20 Z", grey42)
                .stroke("M13 13 L27 27 M27 13 L13 27", 3.0f);
        case TouchImage::BackArrow:
            return Sketch(32, 33).stroke("M30 16.5 H2 M16 2.5 L2 16.5 L16 30.5", 3.0f);
        case TouchImage::Tick:
            return Sketch(24, 24).stroke("M2 13 L9 20 L22 4", 3.0f);
        case TouchImage::SubmenuArrow:
            return Sketch(16, 16).fill("M3 0 L14 8 L3 16 Z");
        case TouchImage::TickedBox:
            return Sketch(50, 50).stroke(box, 2.0f, grey42).stroke("M12 26 L21 35 L38 15", 5.0f, red);
        case TouchImage::EmptyBox:
            return Sketch(50, 50).stroke(box, 2.0f, grey42);
        case TouchImage::OpenNode:
            return Sketch(24, 24).fill("M4 6 H20 L12 18 Z");
        case TouchImage::ClosedNode:
            return Sketch(14, 14).fill("M2 0 L13 7 L2 14 Z");
    }
    // Reached for a value without a case. touchImage would see a null image and try again at each
    // call.
    return {};
}

}  // namespace

juce::Image touchImage(TouchImage which) {
    // The lookup adds a null image on first use, and the reference lets the next line fill that
    // entry in place.
    juce::Image& image = SingletonDeletedAtShutdown<std::map<TouchImage, juce::Image>>::get()[which];
    if (image.isNull()) image = drawTouchImage(which);
    // The copy shares its pixels with the kept image, so painting into it would change the picture
    // for later callers too.
    return image;
}

}  // namespace Zel
