/*
 * Checks that references to content share it until one of them calls `Edit`, which gives that
 * reference its own copy. Image lifetimes are observed through the use count of an `owner` that
 * stands for the image.
 */
#include "data/content/content.h"
#include "graphics/icons.h"

#include <gtest/gtest.h>

namespace {

/// Returns a null pointer that shares the ownership of `owner`, so that tests can count the references to an
/// image.
std::shared_ptr<const VoBitmap> MakeBitmap(const std::shared_ptr<int>& owner) {
    // This constructor shares the counter of `owner` but stores the null pointer.
    return {owner, static_cast<const VoBitmap*>(nullptr)};
}

} // namespace

TEST(Content, EditingDoesntChangeOtherReferences) {
    VoContentDataRef first({.text = "Play", .image = VoStdIcon::kPlay});
    const VoContentDataRef second = first;
    VoContentData& edited = first.Edit();
    edited.text = "Pause";
    edited.image = VoStdIcon::kPause;
    EXPECT_EQ(first->GetText(), "Pause");
    EXPECT_EQ(second->GetText(), "Play");
    EXPECT_EQ(std::get<VoStdIcon>(second->image), VoStdIcon::kPlay);
}

TEST(Content, ImagesAreDeletedWithTheLastCopy) {
    const auto owner = std::make_shared<int>();
    {
        VoContentDataRef first({.image = MakeBitmap(owner)});
        VoContentDataRef second = first;
        second.Edit().text = "Preset";
        first = VoContentDataRef();
        // `Edit` has copied the content together with its image, and `first` has just dropped its
        // own. `owner` and `second` remain, which makes 2. `Reset` then removes the image from
        // `second`.
        EXPECT_EQ(owner.use_count(), 2);
        second.Edit().Reset();
        EXPECT_EQ(owner.use_count(), 1);
    }
    EXPECT_EQ(owner.use_count(), 1);
}

TEST(Content, ResetKeepsAlignmentAndBorders) {
    VoContentData content{.text = "Gain",
                          .textFlags = 16,
                          .font = VoStdFont::kBold,
                          .borders = {{3, 4}},
                          .alignment = VoAlignment::kCenter};
    content.Reset();
    EXPECT_TRUE(std::holds_alternative<std::monostate>(content.text));
    EXPECT_EQ(content.GetText(), "");
    // `Reset` restores the flags to 8, not to 0.
    EXPECT_EQ(content.textFlags, 8);
    EXPECT_FALSE(content.font);
    EXPECT_EQ(content.alignment, VoAlignment::kCenter);
    EXPECT_EQ(content.borders->y, 4);
}

TEST(Content, TextFunctionIsCalledEachTime) {
    // The function captures this by reference, so it must outlive `content`.
    int callCount = 0;
    const VoContentDataRef content(
        {.text = [&](const VoContentData&) { return VoString::FromInt64(++callCount); }});
    EXPECT_EQ(content->GetText(), "1");
    EXPECT_EQ(content->GetText(), "2");
}
