#pragma once

#include "ui/touch/connectables/overlays/TouchConnectableOverlay.h"
#include "ui/touch/overlays/TouchOverlayTitlebar.h"

namespace Zel {

// Makes a press on a title bar dismiss its overlay. Declare it after the title bar.
class TitlebarMouseListener final : private juce::MouseListener {
public:
    TitlebarMouseListener(TouchOverlayTitlebar& titlebar, TouchConnectableOverlay& overlay)
        : titlebar(titlebar), overlay(overlay) {
        titlebar.setInterceptsMouseClicks(true, true);
        titlebar.addMouseListener(this, true);
    }
    ~TitlebarMouseListener() override { titlebar.removeMouseListener(this); }

private:
    void mouseDown(const juce::MouseEvent&) override { overlay.runCloseActions(); }

    TouchOverlayTitlebar& titlebar;
    TouchConnectableOverlay& overlay;
};

}  // namespace Zel
