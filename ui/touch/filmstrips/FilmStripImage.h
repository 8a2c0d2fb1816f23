#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

#include "ui/touch/filmstrips/FilmStripFrame.h"

namespace Zel {

// Shows one frame of a film strip, stretched to its bounds. It starts with the size of a frame.
class FilmStripImage : public juce::Component, public TypedSignalListener<void> {
public:
    enum class Repaint { OnFrameChange, LeftToOwner };

    FilmStripImage(SharedFilmStrip strip, juce::Colour background, ConstProperty<bool>* ownerActive,
                   Repaint repaintRule = Repaint::OnFrameChange);

    int getNumFrames() const { return shown.getNumFrames(); }
    void paint(juce::Graphics& g) override;

    // At most the number of frames, which shows only the background.
    Property<unsigned, LockingPolicies::RecursiveMutexLocking> frame;

private:
    FilmStripFrame shown;
    const juce::Colour background;
};

}  // namespace Zel
