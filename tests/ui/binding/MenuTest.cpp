/*
 * Checks the menu that is built from an element's choices, and the link in both directions between
 * its selected id and the element's value.
 */
#include <gtest/gtest.h>

#include "tests/support/ui/TestElement.h"
#include "ui/binding/menus/DataModelToMenuItem.h"
#include "ui/values/Menu.h"

namespace Zel {
namespace {

juce::String outline(const MenuItem& menu) {
    juce::StringArray entries;
    for (const auto& child : menu.children)
        entries.add(child->kind == MenuItem::SubMenu ? child->name + "(" + outline(*child) + ")"
                                                     : child->name + juce::String(child->id));
    return entries.joinIntoString(" ");
}

TEST(Menu, OnlyConsecutiveEntriesShareSubmenus) {
    const DataModelToMenuItem builder(TestElement::makeChoice({"A|x", "A|y", "B|C|z", "B|v", "", "A|w"}));
    Menu menu("Title");
    menu.root = builder.rootItem.get();
    // Ids are the choice's index plus 1 and count on across submenus. The second A is a menu of
    // its own because other entries lie between. The empty text keeps id 5 but is disabled, and
    // the popup does not count it as an item.
    EXPECT_EQ(outline(*menu.root), "A(x1 y2) B(C(z3) v4) 5 A(w6)");
    EXPECT_EQ(menu.getNumItems(), 6);
    EXPECT_EQ(menu.getItemIdAt(3), 4);
    EXPECT_EQ(menu.getItemIdAt(6), std::nullopt);
    EXPECT_FALSE(menu.root->findItemWithId(5)->enabled);
    EXPECT_EQ(menu.root->toPopupMenu().getNumItems(), 3);
}

TEST(Menu, FollowsValidityAndValue) {
    const auto element = TestElement::makeChoice({"a", "b", "c"}, 1.0);
    element->valid = false;
    const DataModelToMenuItem builder(element);
    EXPECT_EQ(builder.rootItem.get(), nullptr);
    EXPECT_EQ(builder.selectedId.get(), 0);
    element->changeValidity(true);
    EXPECT_EQ(builder.selectedId.get(), 2);
    element->automate(0.2);
    EXPECT_EQ(builder.selectedId.get(), 1);
    EXPECT_EQ(element->takeLog(), "");

    // This 1.8 is rounded to id 3 and written back as 2.0, whereas the automated 0.2 above
    // selected id 1 without any write.
    element->changeValue(1.8);
    EXPECT_EQ(element->writes, std::vector{2.0});
}

TEST(Menu, WritesAChoiceInOneGestureEvenIfTheChoiceRebuildsIt) {
    const auto element = TestElement::makeChoice({"a", "b", "c"});
    DataModelToMenuItem builder(element);
    for (const bool rebuilds : {false, true}) {
        builder.gestureActive.set(true);
        builder.selectedId.set(rebuilds ? 2 : 3);
        // The new text rebuilds the menu while the gesture is open, which must neither end it
        // early nor begin another.
        if (rebuilds) element->notify(ElementChange::Text);
        builder.gestureActive.set(false);
        EXPECT_EQ(element->takeLog(), "begin, set, end");
    }
    EXPECT_EQ(element->writes, (std::vector{2.0, 1.0}));
}

}  // namespace
}  // namespace Zel
