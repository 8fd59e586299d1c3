#include "engine/core/Log.h"
#include "engine/core/LogOutput.h"

#include <gmock/gmock.h>

using Engine::Log;
using testing::ElementsAre;
using testing::HasSubstr;

TEST(Log, SwitchedOffItTellsNobodyButOfCaughtErrors)
{
    std::vector<std::string> told;
    const int notice = Log::OnLine(
        [&told](const Log::Line& line)
        {
            told.push_back(line.message);
            Log::Info("a notice that writes is not told of its own line");
        });
    Engine::LogOutput::Set(nullptr); // to standard error, as in a program
    const auto writeAll = []
    {
        testing::internal::CaptureStderr();
        Log::Warning("low");
        Log::Caught("frame", "broken");
        return testing::internal::GetCapturedStderr();
    };
    Log::SwitchOn(false);
    const std::string silent = writeAll();
    EXPECT_EQ(silent, "[exception] frame: broken\n");
    EXPECT_TRUE(told.empty());

    Log::KeepOn(true); // the user's setting goes before the program's switch
    EXPECT_THAT(writeAll(), HasSubstr("[warning] low"));
    Log::KeepOn(false);
    Log::SwitchOn(true);
    Log::RemoveNotice(notice);
    writeAll();
    EXPECT_THAT(told, ElementsAre("low", "frame: broken"));
}
