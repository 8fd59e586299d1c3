#include "engine/device/CrashSignals.h"
#include "engine/core/Json.h"
#include "engine/io/Files.h"
#include "tests/support/TemporaryFolder.h"

#include <csignal>
#include <gmock/gmock.h>

namespace
{

TEST(CrashSignalsDeathTest, AProgramThatCrashesLeavesWordOfWhatItDidAndWhere)
{
    const Testing::TemporaryFolder folder;
    const auto crash = [&folder]
    {
        Engine::CrashSignals::Take(folder.GetPath());
        Engine::CrashSignals::Describe(R"("scene": "10001")");
        std::raise(SIGSEGV);
    };
    EXPECT_DEATH(crash(), "");
    const auto files = Engine::Files::FilesIn(folder.GetPath());
    ASSERT_EQ(files.size(), 1u);
    const auto report = Engine::Json::Parse(Engine::Files::Read(files[0]).value());
    ASSERT_TRUE(report);
    EXPECT_EQ((*report)["message"], Engine::Json("signal 11"));
    EXPECT_EQ((*report)["scene"], Engine::Json("10001"));
    const std::string stack = (*report)["stack"].ToText();
    EXPECT_THAT(stack, testing::HasSubstr("client+0x")) << "the program itself, for addr2line";
    EXPECT_THAT(stack, testing::HasSubstr("libc.so"));
    EXPECT_THAT(stack, testing::Not(testing::HasSubstr("?")));
}

} // namespace
