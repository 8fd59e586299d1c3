#include "engine/core/Retry.h"

#include <gtest/gtest.h>

namespace
{

TEST(Retry, IsDueNowAndThenWhileItIsWanted)
{
    constexpr float frame = 0.25f;
    Engine::Retry retry(1);
    const auto count = [&retry](int frames)
    {
        std::string due;
        for (int i = 0; i < frames; ++i)
        {
            due += retry.IsDue(frame) ? '!' : '.';
        }
        return due;
    };
    EXPECT_EQ(count(8), "........");
    retry.isWanted = true;
    EXPECT_EQ(count(9), "...!...!.");
    retry.isWanted = false; // it has worked
    EXPECT_EQ(count(8), "........");
}

} // namespace
