#pragma once

#include "tools/content/pages/Picture.h"

// The pictures of the editor's pages.
namespace Pages::Pictures {

enum class Origin { Start, Middle };  // where the lit part of a knob or bar begins

// A knob leaves its value arc transparent, and the ring that lies under it gives the colour. So one strip
// serves all tints; the ring has a frame for each of them.
Picture knob(int size, Origin origin);
Picture knobRing(int size);
ButtonFaces rowBar(int width, int height);  // behind a name and its value
ButtonFaces depthBar(int width, int tint);  // from the middle
ButtonFaces outputMeter(int width);

ButtonFaces viewButton(const std::string& words, int width, int height);
ButtonFaces choiceButton(const std::string& words, int width, int height, int tint);
ButtonFaces filterButton(const std::string& mode, int width, int height);
ButtonFaces switchButton(int width, int height);
Picture listArrow();
Picture flowArrow();
Picture name();

Picture lfoShapes(int width, int height);
Picture operatorHeader(int index, bool isCarrier, int width, int height);
Picture algorithms(int width, int height);
ButtonFaces algorithmButton(int algorithm, int size);

}  // namespace Pages::Pictures
