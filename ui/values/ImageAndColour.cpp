/*
 * Reads a colour and its image path from a named object; any version but 1 throws before either
 * changes.
 */
#include "ui/values/ImageAndColour.h"

#include "ui/values/JsonArchive.h"

namespace Zel {

void loadImageAndColour(JsonArchive& archive, const char* name, ImageAndColour& value) {
    archive.loadObject(name, [&] {
        requireVersion(archive, 1);
        loadColour(archive, "colour", value.colour);
        loadString(archive, "image", value.image);
    });
}

}  // namespace Zel
