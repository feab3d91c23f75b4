#include "core/memory/tag_table.h"

#include <gtest/gtest.h>

namespace {

struct Counted : VoObject {
    explicit Counted(int& ends) : ends_(ends) {}
    ~Counted() override { ++ends_; }
    int& ends_;
};

} // namespace

TEST(ServiceArgs, DeletesWhatItOwnsAndNothingElse) {
    int ends = 0, others = 0;
    Counted borrowed(others);
    {
        VoServiceArgs args(-1, static_cast<VoObject*>(&borrowed));
        EXPECT_EQ(args.GetInteger(0), -1);
        EXPECT_EQ(args.GetPointer<VoObject>(1), &borrowed);
        EXPECT_EQ(args.GetValue(3), 0);
        args.SetOwnedObject(2, new Counted(ends));
        args.SetOwnedObject(2, new Counted(ends));
        EXPECT_EQ(ends, 1) << "the second takes the place of the first";
    }
    EXPECT_EQ(ends, 2);
    EXPECT_EQ(others, 0);
}

TEST(TagTable, KeepsWhatEndsWithItsHolder) {
    constexpr std::uint32_t kNumber = 1, kObject = 2;
    int ends = 0;
    {
        VoTagTable tags;
        tags.Insert(kNumber, 5);
        tags.Insert(kNumber, 6);
        tags.Insert(kObject, std::make_unique<Counted>(ends));
        *tags.Find(kNumber) += 2;
        EXPECT_EQ(*tags.Find(kNumber), 7);
        EXPECT_EQ(tags.Find(3), nullptr);
        VoTagTable copy = tags;
        EXPECT_EQ(copy.Find(kObject), nullptr);
        tags = copy;
        EXPECT_NE(tags.Find(kObject), nullptr);
        EXPECT_EQ(ends, 0);
    }
    EXPECT_EQ(ends, 1);
}
