/*
 * Makes a child process crash for real and then reads, in the parent, the report that it left in a
 * temporary folder. The reporting is set up inside the child, just before the fault, so the parent
 * never takes it on. The report has to be JSON, with a stack that leads back into the function
 * that crashed.
 */
#include "engine/device/CrashSignals.h"
#include "engine/core/Json.h"
#include "engine/core/Text.h"
#include "engine/io/Files.h"
#include "tests/support/TemporaryFolder.h"

#include <csignal>
#include <dlfcn.h>
#include <gmock/gmock.h>

namespace
{

/// Its place in the report has to lead back to it.
[[gnu::noinline]] void CrashHere()
{
    std::raise(SIGSEGV);
    asm volatile(""); // or the call would be its last word, and leave no trace of who made it
}

TEST(CrashSignalsDeathTest, AProgramThatCrashesLeavesWordOfWhatItDidAndWhere)
{
    const Testing::TemporaryFolder folder;
    const auto crash = [&folder]
    {
        Engine::CrashSignals::Take(folder.GetPath());
        Engine::CrashSignals::Describe(R"("scene": "10001")");
        CrashHere();
    };
    // Death by a signal runs no destructors, so the child leaves the folder to the parent. The
    // empty pattern accepts whatever was printed.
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
    Dl_info program;
    ASSERT_NE(dladdr(reinterpret_cast<void*>(&CrashHere), &program), 0);
    // The load address can change from run to run, so the distance from the program's base is what
    // compares with the report.
    const uintptr_t place =
        reinterpret_cast<uintptr_t>(&CrashHere) - reinterpret_cast<uintptr_t>(program.dli_fbase);
    bool isNamed = false;
    for (const std::string& call : Engine::Split(stack, '\n'))
    {
        if (call.starts_with("client+0x"))
        {
            const uintptr_t found = std::stoull(call.substr(9), nullptr, 16);
            // A return address lies behind the call, so past the start of this short function and
            // never on it.
            isNamed = isNamed || (found > place && found < place + 200);
        }
    }
    EXPECT_TRUE(isNamed) << stack;
}

} // namespace
