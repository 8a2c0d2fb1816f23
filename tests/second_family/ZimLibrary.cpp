/*
 * Checks how a library is filled from a text dump, written as a tree of numbered folders, read
 * back and saved again. setDump() places the dump in a temporary folder, open() builds a library
 * over that folder, and outline() flattens the result into one line to compare. Opening can import
 * and write, so a second open() in a test reads what the first one left on disk.
 */
#include "second_family/ZimLibrary.h"

#include <gtest/gtest.h>

#include "second_family/ZimFiles.h"
#include "tests/support/FullDisk.h"
#include "tests/support/TemporaryFolder.h"

using namespace Zel;
namespace fs = std::filesystem;

namespace {
int diskSyncs = 0;
}

// Reports success without waiting for a disk, so tests learn how often a sync is asked for, not
// what it achieves.
extern "C" int fsync(int) {  // in place of the system's
    ++diskSyncs;
    return 0;
}

namespace {

const std::string header = "Quorvex Tonal Version 1.5 Dump\n";

std::string patchDump(const std::string& name, const std::string& text = "") {
    return "Start Patch: " + name + "\n" + text + "End Patch: " + name + "\n";
}
std::string categoryDump(const std::string& name, const std::string& text) {
    return "Category Dump: " + name + "\n" + text + "End Category Dump: " + name + "\n";
}
std::string groupDump(const std::string& name, const std::string& text = "") {
    return "Group Dump: " + name + "\n" + text + "End Group Dump: " + name + "\n";
}
std::string groupSection(int count, const std::string& text) {
    return "Multi Group: " + std::to_string(count) + "\n" + text + "End Multi Group:\n";
}

// "group(category[patch,patch,]...)..."
std::string outline(const ZimLibrary& library) {
    std::string text;
    for (const ZimGroup& group : library.groups) {
        text += group.displayName + "(";
        for (const ZimCategory& category : group.categories) {
            text += category.displayName + "[";
            for (const std::string& name : category.patchDisplayNames) text += name + ",";
            text += "]";
        }
        text += ")";
    }
    return text;
}

class Library : public testing::Test {
protected:
    Library() { fs::create_directory(folder.path("library")); }
    ZimLibrary open() const { return {folder.path("factory/"), folder.path("library/"), '/'}; }
    void setDump(const std::string& dump) const { folder.write("factory/defaultLibrary", dump); }

    TemporaryFolder folder;
};

}  // namespace

TEST_F(Library, ImportsADumpUpToItsFirstIncompleteSection) {
    // The patch starts as x and names itself y inside; the cases expect x, so the name on the
    // Start Patch line wins.
    const std::string patches =
        "Multi Patch: 1\nP\nC\n" + patchDump("x", "4 : PatchName = y\n") + "End Multi Patch:\n";
    // A taken name gets the next free number: A, A 1, A becomes A, A 1, A 2. A count that is too
    // high does no harm, but a section without its end line stops the import after what is
    // complete. Slot 4 is shown as 5, and the second patch that asks for it is listed without a
    // number.
    const std::pair<std::string, std::string> cases[] = {
        {header + groupSection(3, groupDump("A") + groupDump("A 1") + groupDump("A")), "A()A 1()A 2()"},
        {header + groupSection(0, "") + "between\n" + patches, "P(C[x,])"},
        {header + groupSection(INT32_MAX, groupDump("A")) + patches, "A()P(C[x,])"},
        {header + "before\n" + patches, ""},
        {"Version 1.5 Dump\n" + patches, ""},
        {header + "Multi Group: 1\n" + groupDump("A") + patches, "A()"},
        {header + "Multi Category: 1\nG\n" +
             categoryDump("C", patchDump("a") + "Start Patch: b\n" + patchDump("c")) +
             "End Multi Category:\nMulti Patch: 1",
         "G(C[a,])"},
        {header + groupSection(1, groupDump("G", categoryDump("C", patchDump("a", "15 : 4\n") +
                                                                       patchDump("b", "15 : 4\n")))),
         "G(C[5: a,b,])"},
    };
    for (const auto& [dump, expected] : cases) {
        // Without a groupList the next open() imports again; the one after it finds the list and
        // reads the tree.
        fs::remove(folder.path("library/groupList"));
        setDump(dump);
        EXPECT_EQ(outline(open()), expected) << dump;
        EXPECT_EQ(outline(open()), expected) << "from the written tree";
    }
}

TEST_F(Library, NamesManyEqualGroupsQuickly) {
    std::string groups;
    for (int i = 0; i < 10000; ++i) groups += groupDump("A");
    ZimLibrary library = open();
    library.importDump(folder.write("dump", header + groupSection(10000, groups)));
    // The first group keeps its name and the second becomes A 1, so the last of 10000 is A 9999.
    EXPECT_TRUE(library.hasGroupNamed("A 9999"));
}

TEST_F(Library, ListsNameTheirChildrenByPosition) {
    folder.write("library/groupList", "One\nTwo\r\nThree");
    // Folders are numbered from 0 by place in the list, so Three is library/2. The blank line
    // takes no place, which makes Second, not First, the owner of library/2/1.
    folder.write("library/2/catagoryList", "\n  First\rSecond\n");
    folder.write("library/2/1/patchList", "Listed\nMissing\n");
    // The name in the file replaces Listed, while Missing has no file and keeps its listed name.
    folder.write("library/2/1/0.zim", "15 : 0\r\n4 : PatchName = Own\r\n7 : PatchNotes = a\r\nb\r\n");
    ZimLibrary library = open();
    EXPECT_EQ(outline(library), "One()Two()Three(First[]Second[1: Own,Missing,])");
    EXPECT_EQ(library.groups[2].slots[0]->notes, "a\rb");
    ASSERT_TRUE(library.save());
    EXPECT_EQ(ZimFiles::readText(folder.path("library/2/1/patchList")), "Own\nMissing\n");
    EXPECT_FALSE(fs::exists(folder.path("library/2/1/1.zim"))) << "it isn't dirty";
}

TEST_F(Library, AnImportThatCannotBeWrittenWhollyIsRepeated) {
    setDump(header + groupSection(1, groupDump("G", categoryDump("A", patchDump("a")) +
                                                        categoryDump("B", patchDump("b")))));
    fs::create_directories(folder.path("library/0"));
    // Category A belongs in library/0/0, now a link to another folder, so writing it fails while B
    // succeeds. No groupList may be left then, or the next open() would take the partial tree for
    // whole.
    fs::create_directory_symlink(folder.path("factory"), folder.path("library/0/0"));
    const ZimLibrary library = open();
    EXPECT_EQ(outline(library), "G(A[a,]B[b,])");
    EXPECT_TRUE(library.dirty && library.groups[0].categories[0].dirty &&
                !library.groups[0].categories[1].dirty);
    EXPECT_FALSE(fs::exists(folder.path("library/groupList")));
    EXPECT_FALSE(fs::exists(folder.path("factory/0.zim"))) << "a planted link was followed";

    fs::remove(folder.path("library/0/0"));
    EXPECT_FALSE(open().dirty);
    // With the dump emptied, the names can only come from the tree.
    setDump("");
    EXPECT_EQ(outline(open()), "G(A[a,]B[b,])");
}

TEST_F(Library, AFullDiskLeavesThePatchesAsTheyWere) {
    folder.write("library/groupList", "G\n");
    folder.write("library/0/catagoryList", "C\n");
    folder.write("library/0/0/patchList", "P\n");
    folder.write("library/0/0/0.zim", "7 : PatchNotes = old\n");
    ZimLibrary library = open();
    ZimPatch& patch = library.groups[0].categories[0].patches[0];
    patch.notes = std::string(1000, 'x');
    patch.dirty = true;
    {
        const FullDisk disk(500);
        EXPECT_FALSE(library.save());
    }
    EXPECT_TRUE(patch.dirty);
    EXPECT_EQ(open().groups[0].categories[0].patches[0].notes, "old");
}

// Thousands of patches would take minutes on a slow disk.
TEST_F(Library, OnlyItsListsWaitForTheDisk) {
    std::string patches;
    for (int i = 0; i < 100; ++i) patches += patchDump("a");
    setDump(header +
            groupSection(1, groupDump("G", categoryDump("A", patches) + categoryDump("B", patches))));
    diskSyncs = 0;
    EXPECT_FALSE(open().dirty);
    // One groupList, one catagoryList and two patchLists make 4; the 200 patch files are not
    // waited for.
    EXPECT_EQ(diskSyncs, 4);
}

TEST_F(Library, AListThatDoesNotOpenStartsNoImport) {
    setDump(header + groupSection(1, groupDump("G")));
    // A folder in the list's place exists but can't be read as a list, which must not count as a
    // missing one.
    fs::create_directory(folder.path("library/groupList"));
    EXPECT_EQ(outline(open()), "");
}
