#include "core/module/service_args.h"

#include <gtest/gtest.h>

TEST(ServiceArgs, DeletesWhatItOwnsAndNothingElse) {
    struct Counted : VoObject {
        explicit Counted(int& ends) : ends_(ends) {}
        ~Counted() override { ++ends_; }
        int& ends_;
    };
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
