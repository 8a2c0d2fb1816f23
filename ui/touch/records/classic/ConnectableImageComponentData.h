#pragma once

#include "ui/touch/records/ComponentDataBase.h"
#include "ui/values/EnumNames.h"

namespace Zel {

// A picture, or a film strip whose frame an element selects.
struct ConnectableImageComponentData final : ComponentDataBase {
    static constexpr const char* typeName = "Image";

    enum class ImageType : int32_t { Regular, FilmStrip };

    ConnectableImageComponentData() : ComponentDataBase("Image") {}

    void load(JsonArchive& archive);
    void registerAssets(PageAssets& assets, const juce::File& folder) const override;
    std::vector<juce::String> getHandleNames() const override {
        return imageType == ImageType::FilmStrip ? std::vector{handleName} : std::vector<juce::String>();
    }

    ImageType imageType = ImageType::Regular;
    juce::Colour colour;
    juce::String image;
    uint32_t numFrames = 0;
    bool animated = false;
    juce::String handleName = "Invalid";
};

template <>
inline constexpr auto enumNames<ConnectableImageComponentData::ImageType> =
    std::array{"Regular", "FilmStrip"};

}  // namespace Zel
