/*
 * Tests who deletes the objects held by service arguments and by a tag table. Both tests store
 * objects that count their destruction and compare the counters before and after the end of an
 * inner scope.
 */
#include "core/memory/tag_table.h"

#include <gtest/gtest.h>

namespace {

struct CountedObject : VoObject {
    explicit CountedObject(int& destroyed) : destroyed_(destroyed) {}
    ~CountedObject() override { ++destroyed_; }
    int& destroyed_;
};

} // namespace

TEST(ServiceArgs, DeletesOnlyOwnedObjects) {
    // The counters are declared before the objects, because the destructors still write to them
    // through references.
    int destroyed = 0, destroyedBorrowed = 0;
    CountedObject borrowed(destroyedBorrowed);
    {
        VoServiceArgs args(-1, static_cast<VoObject*>(&borrowed));
        EXPECT_EQ(args.GetInteger(0), -1);
        EXPECT_EQ(args.GetPointer<VoObject>(1), &borrowed);
        EXPECT_EQ(args.GetValue(3), 0);
        args.SetOwnedObject(2, new CountedObject(destroyed));
        // Setting the same argument again deletes the previous object at once, and the destructor
        // of `args` deletes the new one, which makes two.
        args.SetOwnedObject(2, new CountedObject(destroyed));
        EXPECT_EQ(destroyed, 1) << "the second takes the place of the first";
    }
    EXPECT_EQ(destroyed, 2);
    EXPECT_EQ(destroyedBorrowed, 0);
}

TEST(TagTable, DeletesItsObjectsAndIsntCopied) {
    constexpr std::uint32_t kNumber = 1, kObject = 2;
    int destroyed = 0;
    {
        VoTagTable tags;
        tags.Insert(kNumber, 5);
        // Inserting an existing tag replaces its value: 6 + 2 gives 7 below.
        tags.Insert(kNumber, 6);
        tags.Insert(kObject, std::make_unique<CountedObject>(destroyed));
        *tags.Find(kNumber) += 2;
        EXPECT_EQ(*tags.Find(kNumber), 7);
        EXPECT_EQ(tags.Find(3), nullptr);
        // The copy doesn't get the object, and assigning the copy back leaves the object in
        // `tags`. Otherwise, two tables would delete it.
        VoTagTable copy = tags;
        EXPECT_EQ(copy.Find(kObject), nullptr);
        tags = copy;
        EXPECT_NE(tags.Find(kObject), nullptr);
        EXPECT_EQ(destroyed, 0);
    }
    EXPECT_EQ(destroyed, 1);
}
