#include <gtest/gtest.h>
#include <sys/stat.h>

#include "editor/decoders/ImageDecoders.h"
#include "engine/util/WholeFile.h"
#include "plugin/facade/OutsideText.h"
#include "tests/support/Folders.h"
#include "tests/support/TemporaryFolder.h"
#include "tests/support/ui/TestPictures.h"
#include "ui/assets/ImageFiles.h"
#include "ui/assets/PageAssets.h"

using namespace Zel;
using namespace std::string_literals;

namespace {

struct Assets : testing::Test {
    Assets() { files.write("strip.png", encodedImage(greyFilmStrip(4, 4, 8))); }

    TemporaryFolder files;
    const juce::File folder{files.path("")};
    const std::shared_ptr<AssetsCache> cache = std::make_shared<AssetsCache>();
    PageAssets assets{cache};
};
using AssetsThreads = Assets;

juce::Colour colourOfFrame(const FilmStripPainter::SharedInterface& painter, unsigned frame) {
    juce::Image canvas(juce::Image::ARGB, 8, 8, true);
    {
        juce::Graphics g(canvas);
        painter.paintFrame(g, canvas.getBounds(), frame);
    }
    return canvas.getPixelAt(4, 4);
}

const std::string onePixelGif =
    "GIF89a\1\0\1\0\x80\0\0\xFF\xFF\xFF\0\0\0!\xF9\4\0\0\0\0\0,\0\0\0\0\1\0\1\0\0\2\2\x44\1\0;"s;

}  // namespace

TEST_F(Assets, TheFirstRegistrationOfANameAndOfAFileWins) {
    assets.addFilmStrip(8, "strip.png", folder);
    assets.addFilmStrip(2, "strip.png", folder.getChildFile("other"));
    assets.addFilmStrip(16, "../strip.png", folder.getChildFile("other"));

    const auto first = assets.findPainter("strip.png"), second = assets.findPainter("../strip.png");
    EXPECT_EQ(first->getNumFrames(), 8);
    EXPECT_EQ(first->getFrameHeight(), 4);
    EXPECT_EQ(colourOfFrame(*first, 7).getARGB(), 0xFF070707);
    EXPECT_EQ(second->getNumFrames(), 16);
    EXPECT_EQ(second->getFrameHeight(), 4);
    EXPECT_TRUE(colourOfFrame(*second, 8).isTransparent());
}

TEST_F(Assets, AFileIsDecodedOnceWhileSomebodyHoldsIt) {
    const juce::File file = folder.getChildFile("strip.png");
    const auto future = cache->getImage(file);
    ASSERT_TRUE(future->get().isValid());
    file.deleteFile();
    assets.addImage("strip.png", folder);
    EXPECT_TRUE(assets.findImage("strip.png") == future->get());
}

TEST_F(Assets, WhatIsNotARegularFileInReachCountsAsMissing) {
    ::mkfifo(files.path("pipe").c_str(), 0600);
    files.write("text.png", "not a picture");
    const std::string names[] = {
        "none.png", "text.png", "pipe", ".", "../../../../../../../../dev/zero", files.path("strip.png")};
    for (const juce::String name : names) {
        assets.addImage(name, folder);
        assets.addFilmStrip(3, name, folder);
        EXPECT_FALSE(assets.findImage(name).isValid()) << name;
        EXPECT_EQ(assets.findPainter(name)->getFrameWidth(), 0);
        EXPECT_EQ(assets.findPainter(name)->getNumFrames(), 3);
        EXPECT_TRUE(colourOfFrame(*assets.findPainter(name), 0).isTransparent());
    }
    assets.addFilmStrip(1, "", folder);
    EXPECT_EQ(assets.findPainter(""), nullptr);
    assets.addFilmStrip(-5, "strip.png", folder);
    EXPECT_EQ(assets.findPainter("strip.png")->getNumFrames(), 0);
}

TEST_F(Assets, AHeaderThatClaimsTooManyPixelsGivesNoImage) {
    const juce::Image picture = plainImage(8, 8, juce::Colours::red);
    const std::string png = encodedImage(picture), jpeg = encodedImage<juce::JPEGImageFormat>(picture);
    const std::tuple<std::string, size_t, std::string> cases[] = {
        {png, 16, "\0\x0F\x42\x40\0\x0F\x42\x40"s},
        {jpeg, jpeg.find("\xFF\xC0") + 5, "\xF0\0\xF0\0"s},
        {onePixelGif, onePixelGif.find(',') + 5, "\xFF\xFF\xFF\xFF"s}};
    for (auto [bytes, sizePosition, hugeSize] : cases) {
        EXPECT_TRUE(loadImageAsset(juce::File(files.write("picture", bytes))).isValid());
        bytes.replace(sizePosition, hugeSize.size(), hugeSize);
        EXPECT_FALSE(loadImageAsset(juce::File(files.write("picture", bytes))).isValid());
    }
}

TEST_F(Assets, PicturesThatNoLongerFitIntoTheMemoryStayBlankUntilOthersAreGone) {
    AssetsCache small(PictureMemory(2 * 10 * 10 * 4));
    for (const char* name : {"a.png", "b.png", "c.png"})
        files.write(name, encodedImage(juce::Image(juce::Image::RGB, 10, 10, true)));
    const auto pictureOf = [&](const char* name) { return small.getImage(folder.getChildFile(name)); };
    // The thread that loads a picture may hold it for a moment after it is there.
    const auto letGo = [](auto& picture) {
        const std::weak_ptr held = picture;
        picture.reset();
        while (!held.expired()) std::this_thread::yield();
    };
    auto first = pictureOf("a.png"), second = pictureOf("b.png");
    juce::Image copy = first->get();
    EXPECT_TRUE(copy.isValid() && second->get().isValid());
    letGo(first);
    auto third = pictureOf("c.png");
    EXPECT_FALSE(third->get().isValid());
    letGo(third);
    copy = {};
    EXPECT_TRUE(pictureOf("c.png")->get().isValid());
}

TEST_F(AssetsThreads, FuturesOutliveTheCacheThatWasLoadingThem) {
    for (int round = 0; round < 20; ++round) {
        std::vector<std::shared_ptr<FutureImage>> futures;
        {
            AssetsCacheNonCaching loader;
            for (int i = 0; i < 40; ++i) futures.push_back(loader.getImage(folder.getChildFile("strip.png")));
            futures.resize(20);
        }
        for (const auto& future : futures) EXPECT_EQ(future->get().getHeight(), 32);
    }
}

TEST(LoadingThreads, RunAtMostEightJobsAtOnceAndSurviveThoseThatThrow) {
    std::atomic<int> running = 0, finished = 0;
    LoadingThreads threads;
    for (int i = 0; i < 50; ++i)
        threads.add([&] {
            EXPECT_LE(++running, 8);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
            --running;
            ++finished;
            throw std::bad_alloc();
        });
    while (finished < 50) std::this_thread::yield();
}

TEST(Pictures, DecodeAsJuceDecodesThemAndSurviveAnyDamagedByte) {
    const juce::File samples = juce::File(testFile("fuzz/seeds/picture"));
    // JUCE reads out of bounds even for an intact GIF, so it gets the same picture as a PNG.
    const std::pair<const char*, const char*> files[] = {{"translucent.png", "translucent.png"},
                                                         {"gradient.jpg", "gradient.jpg"},
                                                         {"interlaced.gif", "interlaced.png"}};
    for (const auto& [name, reference] : files) {
        const std::string intact = H3M::readWholeFile(pathOf(samples.getChildFile(name)), 10000).value();
        const juce::Image image = decodeImage(intact);
        const juce::Image expected = juce::ImageFileFormat::loadFrom(samples.getChildFile(reference));
        ASSERT_TRUE(image.isValid() && image.getBounds() == expected.getBounds()) << name;
        for (int y = 0; y < image.getHeight(); ++y)
            for (int x = 0; x < image.getWidth(); ++x)
                ASSERT_EQ(image.getPixelAt(x, y).getARGB(), expected.getPixelAt(x, y).getARGB()) << name;

        EXPECT_FALSE(decodeImage(intact.substr(0, intact.size() / 2)).isValid()) << name;
        for (size_t position = 0; position < intact.size(); ++position) {
            std::string damaged = intact;
            damaged[position] ^= 0x15;
            decodeImage(damaged);
            decodeImage(intact.substr(0, position));
        }
    }
}
