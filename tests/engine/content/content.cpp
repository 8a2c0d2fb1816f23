#include "engine/content/content.h"

#include <gtest/gtest.h>

#include <atomic>
#include <thread>
#include <vector>

#include "engine/content/TuningTable.h"
#include "engine/core/Log.h"
#include "engine/samples/Sample.h"
#include "tests/support/FileBytes.h"
#include "tests/support/RealtimeGuard.h"
#include "tests/support/TemporaryFolder.h"

using namespace Zel::H3M;

namespace {

std::vector<std::string> logLines;

class Content : public testing::Test {
protected:
    Content() {
        logLines.clear();
        h3SetDebugSink([](const char* text) { logLines.push_back(text); });
        h3SetDebugMask(LogLevel::content);
    }
    ~Content() override {
        h3SetDebugMask(0);
        h3SetDebugSink(nullptr);
    }
    void idle(int times) {
        for (int i = 0; i < times; ++i) manager.idle();
    }
    static bool logged(const std::string& line) {
        return std::find(logLines.begin(), logLines.end(), line) != logLines.end();
    }

    TemporaryFolder folder;
    content manager;
};

}  // namespace

TEST_F(Content, IsSharedByPathAndUnloadedOnTheFifthIdlePass) {
    const std::string path = folder.write("a/kit.txt", "hello");
    ContentRef first = manager.load(path, true);
    ContentRef second = manager.load(folder.path("a\\kit.txt"), true);
    ASSERT_TRUE(first);
    EXPECT_EQ(first.get(), second.get());
    EXPECT_EQ(first->getText(), "hello");
    EXPECT_EQ(first->getData()[5], 0);

    H3ContentItem* const item = first.get();
    first.reset();
    idle(10);
    second.reset();
    idle(3);
    second = manager.load(path, true);
    EXPECT_EQ(second.get(), item);
    second.reset();
    idle(4);
    const std::string unloaded = "  unload shared content: " + path;
    EXPECT_FALSE(logged(unloaded));
    const ContentRef fresh = manager.load(path, true);
    EXPECT_NE(fresh.get(), item);
    idle(1);
    EXPECT_TRUE(logged(unloaded));
    EXPECT_EQ(fresh->getText(), "hello");
}

TEST_F(Content, ReportsItsSizeWhenThatChanged) {
    ContentRef item = manager.load(folder.write("a.txt", "hello"), true);
    idle(51);
    EXPECT_TRUE(logged("  content = 5 bytes (was: 0)"));
    item.reset();
    idle(51);
    EXPECT_TRUE(logged("  content = 0 bytes (was: 5)"));
}

TEST_F(Content, BelongsToTheCallerWhenNotShared) {
    const std::string path = folder.write("a.txt", "hello");
    const ContentRef own = manager.load(path, false);
    const ContentRef shared = manager.load(path, true);
    EXPECT_NE(own.get(), shared.get());
}

TEST_F(Content, SaysWhyItDoesNotLoad) {
    EXPECT_FALSE(manager.load("", true));
    const std::pair<std::string, const char*> cases[] = {
        {folder.path("missing.txt"), "Could not open file"},
        {folder.path(""), "Could not open file"},
        {folder.write("empty.txt", ""), "Invalid file length"},
        {folder.write("big.txt", std::string(10'000'001, 'x')), "File is too big"},
    };
    for (const auto& [path, message] : cases) {
        logLines.clear();
        EXPECT_FALSE(manager.load(path, true)) << path;
        EXPECT_EQ(logLines.back(), message) << path;
    }
}

TEST_F(Content, KnowsWhatAFileIs) {
    EXPECT_TRUE(manager.load(folder.write("a.txt", wavFile(1, 1, 16, "12")), true)->asSample());
    const ContentRef text = manager.load(folder.write("a.wav", "no sound"), true);
    ASSERT_TRUE(text);
    EXPECT_FALSE(text->asSample() || text->asSampleMap());
    EXPECT_FALSE(manager.loadSample(folder.path("a.wav"), true));
    EXPECT_FALSE(manager.load(folder.write("b.wav", wavFile(9, 1, 16, "12")), true));
    EXPECT_TRUE(logged("Unsupported format (9)"));

    const ContentRef tuning = manager.load(folder.write("a.SCL", "x\n1\n150.0\n"), true);
    ASSERT_EQ(tuning->getSize(), sizeof(TuningTable));
    EXPECT_EQ(reinterpret_cast<const TuningTable*>(tuning->getData())->offsets[1], 0.5f);
}

TEST_F(Content, IsFoundInOtherLetterCaseWhenTheExactNameIsMissing) {
    folder.write("Drums/Kick.TXT", "kick");
    const ContentRef item = manager.load(folder.path("drums/kick.txt"), true);
    ASSERT_TRUE(item);
    EXPECT_EQ(item->getText(), "kick");
    EXPECT_NE(manager.load(folder.path("Drums/Kick.TXT"), true).get(), item.get());
}

TEST_F(Content, ComesFromWhereTheHostKeepsIt) {
    struct Handler : DefaultH3PathHandler {
        bool resolvePath(std::string& path) override {
            path.erase(0, 2);
            return true;
        }
        std::unique_ptr<H3File> openFile(const std::string& path) override {
            logLines.push_back("open " + path);
            return nullptr;
        }
    };
    setPathHandlerFactory([]() -> std::unique_ptr<H3PathHandler> { return std::make_unique<Handler>(); });
    content own;
    setPathHandlerFactory(nullptr);
    own.load("C:\\samples\\a.wav", true);
    EXPECT_TRUE(logged("open /samples/a.wav"));
    own.load("samples/a.wav", true);
    EXPECT_TRUE(logged("open samples/a.wav"));
}

TEST_F(Content, IsReleasedByTheAudioThreadWithoutFreeing) {
    const std::string path = folder.write("a.txt", "hello");
    H3ContentQueue queue;
    queue.push(nullptr);
    EXPECT_EQ(queue.front(), nullptr);
    queue.push(manager.load(path, true));
    queue.push(manager.load(path, false));
    {
        RealtimeGuard guard;
        H3ContentItem* const item = queue.front();
        item->addRef();
        queue.pop(&manager);
        item->release();
        queue.pop(&manager);
        EXPECT_EQ(guard.violations(), 0);
    }
    EXPECT_EQ(queue.front(), nullptr);
    idle(5);
    EXPECT_TRUE(logged("  unload shared content: " + path));
}

// An instrument whose content is replaced while it plays.
TEST(ContentThreads, ShareItemsWhileTheyAreReplacedAndUnloaded) {
    const TemporaryFolder folder;
    std::string paths[3];
    for (int i = 0; i < 3; ++i) paths[i] = folder.write(std::to_string(i), std::string(64, char('a' + i)));
    content manager;
    H3ContentQueue queue;
    std::atomic<bool> done = false;
    std::thread audio([&] {
        H3ContentItem* playing = nullptr;
        while (true) {
            const bool last = done.load();
            while (H3ContentItem* next = queue.front()) {
                next->addRef();
                queue.pop(&manager);
                if (playing) playing->release();
                playing = next;
                const std::string_view text = playing->getText();
                EXPECT_EQ(text.front(), text.back());
            }
            if (last) break;
        }
        if (playing) playing->release();
    });
    for (int i = 0; i < 3000; ++i) {
        queue.push(manager.load(paths[i * 7 % 3], true));
        if (i % 3) manager.idle();
    }
    done = true;
    audio.join();
    for (int i = 0; i < 5; ++i) manager.idle();
}

// One instrument asks for floats while another plays the integers of the same sample.
TEST(ContentThreads, ConvertSamplesWhileTheyPlay) {
    const TemporaryFolder folder;
    content manager;
    const ContentRef item =
        manager.load(folder.write("a.wav", wavFile(1, 1, 16, std::string(20000, '\1'))), true);
    Sample& sample = *item->asSample();
    std::thread audio([&] {
        const float* floats = nullptr;
        while (!floats) {
            EXPECT_EQ(sample.getIntegers()[9999], 257);
            floats = sample.getFloats();
        }
        EXPECT_EQ(floats[9999], 257.0f / 32768.0f);
        EXPECT_EQ(sample.getIntegers()[9999], 257);
    });
    sample.convertToFloat();
    audio.join();
}
