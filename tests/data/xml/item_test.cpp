/*
 * Builds small element trees by hand, changes them and compares the outcome with a one-line text,
 * single values or the message of an expected error. Name lookups disregard case, and the element
 * remembers its last search result, so the order of searches and changes matters in these tests.
 * Several checks compare addresses instead of contents, to tell a returned child from an equal
 * copy of it.
 */
#include "data/xml/item.h"
#include "support/expect_error.h"

#include <algorithm>
#include <chrono>

namespace {

// Lists attributes in stored order, then the names of direct children. Text and grandchildren do
// not appear, so tests read those separately.
std::string Describe(const VoXMLItem& item) {
    std::string text;
    for (const VoAttribute& attribute : item.GetAttributes())
        text += attribute.name.ToUTF8() + "=" + attribute.value.ToUTF8() + " ";
    for (const VoXMLItem* child : item.GetSubItems())
        text.append("<").append(child->GetName().ToUTF8()).append("> ");
    return text;
}

} // namespace

TEST(XMLItem, SortsAttributesWithoutRegardToCase) {
    VoXMLItem item("preset");
    item.SetAttribute("b", "1");
    item.SetAttribute("mode", "2");
    item.SetAttribute("A", "3");
    // This finds the existing mode: the value becomes 4, but the name keeps its first spelling.
    item.SetAttribute("Mode", "4");
    item.SetNumber("c", 1.0 / 3);
    item.SetInteger("d", -7);
    EXPECT_EQ(Describe(item), "A=3 b=1 c=0.3333 d=-7 mode=4 ");

    EXPECT_EQ(item.GetAttribute("MODE", "none").ToUTF8(), "4");
    EXPECT_EQ(item.GetAttribute("model", "none").ToUTF8(), "none");
    // The number is read back from its text of four decimals, so 1/3 returns as exactly 0.3333.
    EXPECT_EQ(item.GetNumber("c", 9.0), 0.3333);
    EXPECT_EQ(item.GetNumber("x", 9.0), 9.0);
    EXPECT_EQ(item.GetInteger("d", 9), -7);
    EXPECT_EQ(item.GetInteger("x", 9), 9);
    EXPECT_EQ(item.GetRequiredAttribute("B").ToUTF8(), "1");
    ExpectError([&] { item.GetRequiredAttribute("gain"); }, "Could not find required attribute (gain).");

    EXPECT_TRUE(item.RemoveAttribute("D"));
    EXPECT_FALSE(item.RemoveAttribute("D"));
}

TEST(XMLItem, CachesItsLastResultUntilTheNextSearchOrChange) {
    VoXMLItem item;
    item.SetAttribute("gain", "1");
    item.AppendSubItem("shape");
    ASSERT_TRUE(item.HasAttribute("Gain"));
    ASSERT_TRUE(item.HasSubItem("Shape"));
    EXPECT_EQ(item.GetCachedAttribute().ToUTF8(), "1");
    EXPECT_EQ(&item.GetCachedSubItem(), item.GetSubItems()[0]);

    // Both removals must also drop the cached results, which would otherwise refer to an attribute
    // and a child that are gone.
    item.RemoveAttribute("gain");
    item.RemoveSubItems("shape");
    const std::string noAttribute = "There is no attribute in the cache. Previous call to HasAttribute "
                                    "probably did not succeed.";
    const std::string noChild = "There is no subitem in the cache. Previous call to HasSubItem probably did "
                                "not succeed.";
    ExpectError([&] { item.GetCachedAttribute(); }, noAttribute);
    ExpectError([&] { item.GetCachedSubItem(); }, noChild);
    item.SetAttribute("gain", "1");
    // The successful search runs first and fills the cache. The failed one must empty it again, or
    // the value of gain would pass for that of volume.
    EXPECT_TRUE(item.HasAttribute("gain") && !item.HasAttribute("volume"));
    ExpectError([&] { item.GetCachedAttribute(); }, noAttribute);
}

TEST(XMLItem, FindsCreatesAndReplacesChildren) {
    VoXMLItem item("envelope");
    VoXMLItem& first = item.GetOrCreateSubItem("Point");
    item.AppendSubItem("Other");
    item.AppendSubItem("Point").SetAttribute("x", "1");
    EXPECT_EQ(&item.GetOrCreateSubItem("point"), &first);
    EXPECT_EQ(Describe(item), "<Point> <Other> <Point> ");

    VoXMLItemIterator points(std::as_const(item), "POINT");
    EXPECT_EQ(points.Next(), &first);
    EXPECT_EQ(&points.GetCurrent(), &first);
    EXPECT_EQ(points.Next()->GetAttribute("x").ToUTF8(), "1");
    EXPECT_EQ(points.Next(), nullptr);
    ExpectError([&] { points.GetCurrent(); }, "XML item iterator has not been initialized.");

    // The argument refers to the name of a child that this call deletes, so the name must stay
    // usable until the new child has it. Both old Points go and an empty one is added at the end.
    // From here on, first is dangling.
    EXPECT_TRUE(item.RecreateSubItem(first.GetName()).GetAttributes().empty());
    EXPECT_EQ(Describe(item), "<Other> <Point> ");
}

TEST(XMLItem, ReadsPrefixedSettingsWithoutChangingTheElement) {
    VoXMLItem node("voice");
    node.SetAttribute("lpfreq", "1");
    node.SetAttribute("freq", "2");
    node.SetAttribute("q", "3");
    node.AppendSubItem("shape");
    node.AppendSubItem("lpshape").SetText("inner");
    node.AppendSubItem("hp").SetAttribute("q", "5");
    const std::string before = Describe(node);

    for (int load = 0; load < 2; ++load) {
        // Gives the renamed copy a place to live, so it must outlast inner. In that copy lpfreq=1
        // replaces freq=2 and lpshape replaces shape, while q and hp stay. The second pass would
        // expose changes that the first made to node.
        std::optional<VoXMLItem> renamed;
        const VoXMLItem& inner = node.GetNestedSettings("lp", renamed);
        EXPECT_EQ(Describe(inner), "freq=1 q=3 <shape> <hp> ");
        EXPECT_EQ(inner.FindSubItem("shape")->GetText().ToUTF8(), "inner");
        // If no name has the prefix, nothing is copied, because documents may be large and objects may be
        // nested.
        EXPECT_EQ(&node.GetNestedSettings("hp", renamed), node.FindSubItem("hp"));
        EXPECT_EQ(&node.GetNestedSettings("bp", renamed), &node);
    }
    EXPECT_EQ(Describe(node), before);
}

TEST(XMLItem, RemovesOneChildAmongManyOfItsName) {
    VoXMLItem presets("presets");
    for (const char* text : {"a", "b", "c"})
        presets.AppendSubItem("preset").SetText(VoString::FromLiteral(text));
    // The three children share a name, so the one to remove is identified by its address: b goes,
    // a and c stay.
    presets.RemoveSubItem(*presets.GetSubItems()[1]);
    std::string left;
    const VoXMLItem copy(presets);
    VoXMLItemPrefixIterator<const VoXMLItem> rest(copy, "PRE");
    while (const VoXMLItem* preset = rest.Next())
        left += preset->GetText().ToUTF8();
    EXPECT_EQ(left, "ac");
    ExpectError([&] { rest.GetCurrent(); }, "XML item prefix iterator has not been initialized.");
    ExpectError([&] { presets.RemoveSubItem(copy); }, "Index out of range.");
}

TEST(XMLItem, StripsManyPrefixesAtOnce) {
    VoXMLItem node("voice");
    for (const char* name : {"x", "lpx", "lplpx", "LPX", "lpy", "y", "lplpy", "lpPoint"})
        node.AppendSubItem(VoString::FromLiteral(name));
    VoXMLItem old(node);
    // Each name loses one prefix and equal results merge: x, lpx and LPX leave a single x, while
    // lplpx becomes lpx and is not stripped again.
    old.StripNamePrefix("lp");
    EXPECT_EQ(Describe(old), "<x> <lpx> <y> <lpy> <Point> ");

    // Comparing each child with all others would take minutes.
    const auto start = std::chrono::steady_clock::now();
    for (int i = 0; i < 200'000; ++i)
        node.AppendSubItem("lpPoint");
    node.StripNamePrefix("lp");
    EXPECT_EQ(node.GetSubItems().size(), 5U);
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::minutes(1));
}

// The host may read and delete its trees after the library has been unloaded.
TEST(XMLItem, HoldsNoLiterals) {
    VoXMLItem item("root");
    item.SetAttribute("name", "value");
    item.SetAttribute("name", "");
    item.SetAttribute("new", "value");
    VoXMLItem& child = item.AppendSubItem("child");
    item.SetText("");

    // The last field of a string contains the flag for literals.
    const auto isLiteral = [](const VoString& text) {
        return (reinterpret_cast<const unsigned char*>(&text)[12] & 1) != 0;
    };
    // Confirms that byte 12 holds the flag. If the layout of the string changed, the checks below
    // could pass without testing anything.
    ASSERT_TRUE(isLiteral("literal"));
    // The references avoid copies, whose flag could differ from that of the stored strings.
    for (const VoString& text :
         {std::cref(item.GetName()), std::cref(item.GetText()), std::cref(item.GetAttributes()[0].name),
          std::cref(item.GetAttributes()[0].value), std::cref(item.GetAttributes()[1].value),
          std::cref(child.GetName()), std::cref(child.GetText())})
        EXPECT_FALSE(isLiteral(text)) << text.ToUTF8();
}
