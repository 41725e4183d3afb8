/*
 * Checks that the handle table owns its objects, hands out the lowest free number and reports when
 * it is full. The table is shared by both tests, so each gives back what it took; the second
 * counts on finding it empty.
 */
#include "base/handles.h"

#include <gtest/gtest.h>
#include <string>

namespace {

TEST(Handles, OwnTheirObjectsUntilTheyAreFreed)
{
    const auto witness = std::make_shared<int>(7);
    using Object = std::shared_ptr<int>;
    const Handle handle = AllocHandle(std::make_unique<Object>(witness));
    EXPECT_EQ(**DerefHandle<Object>(handle), 7);
    // Asking for another type than the stored one gives null, not a cast.
    EXPECT_EQ(DerefHandle<std::string>(handle), nullptr);
    EXPECT_EQ(DerefHandle<Object>(kNoHandle), nullptr);

    FreeHandle(kNoHandle);
    // The witness and the copy in the table make two owners; once the handle is freed, the witness
    // is alone.
    EXPECT_EQ(witness.use_count(), 2);
    FreeHandle(handle);
    EXPECT_EQ(witness.use_count(), 1);
    EXPECT_EQ(DerefHandle<Object>(handle), nullptr);
}

TEST(Handles, ComeLowestFirstUntilTheTableIsFull)
{
    const auto alloc = [] { return AllocHandle(std::make_unique<int>()); };
    for (int handle = 1; handle <= kHandles; ++handle) ASSERT_EQ(alloc(), handle);
    EXPECT_EQ(alloc(), kNoHandle);
    EXPECT_ANY_THROW(RequireHandle(alloc()));  // as fatal errors do in these tests

    for (const Handle handle : {5, 900}) FreeHandle(handle);
    EXPECT_EQ(alloc(), 5);
    EXPECT_EQ(alloc(), 900);
    for (int handle = 1; handle <= kHandles; ++handle) FreeHandle(static_cast<Handle>(handle));
}

}  // namespace
