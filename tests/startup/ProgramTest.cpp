/*
 * Starts the built client as a process of its own and judges it by its exit code, its output and
 * the files it leaves. The first test runs several command lines at once, and the second takes the
 * X server away from a client that is drawing into its window. Both read the output to its end
 * before pclose, which waits for the process and yields its code.
 */
#include "engine/core/Text.h"
#include "engine/io/Files.h"
#include "tests/support/Folders.h"
#include "tests/support/PackedContent.h"
#include "tests/support/TemporaryFolder.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <sys/wait.h>

namespace
{

/// How the client itself ends, and what it says by then.
TEST(Program, SaysWhyItCannotStart)
{
    const Testing::TemporaryFolder folder;
    ASSERT_TRUE(Engine::Files::Write(folder / "broken.json", "{"));
    // Paths are quoted because the whole line goes through a shell.
    const std::string client = Testing::Quote(Testing::BuildFolder() / "client");
    const std::filesystem::path picture = folder / "last.png";
    const std::string usual =
        Engine::Concat(" --content ", Testing::Quote(Testing::SampleContent().folder),
                       " --size 64x36 --frame-time 0.02 --frames 2 --picture ", Testing::Quote(picture));
    const std::string broken = Testing::Quote(folder / "broken.json");
    const struct
    {
        std::string arguments; // the last of a name counts
        // 2 stands for arguments that make no sense, 1 for a start or a picture that fails, 0 for
        // a good end. Two frames of 0.02 s give the 0.04 s of the last case.
        int code;
        const char* words;
    } cases[] = {
        {" --surprise", 2, "there is no option --surprise"},
        {usual + " --frames none", 2, "does not take \"none\""},
        {usual + " --settings " + broken, 1, "broken.json: "},
        {Engine::Concat(usual, " --data ", broken, "/data"), 1, "broken.json"},
        {usual + " --picture " + broken + "/last.png", 1, "broken.json/last.png"},
        {usual, 0, "2 frames, 0.04 s"},
    };
    std::vector<FILE*> outputs; // they run side by side, each with data of its own
    for (const auto& [arguments, code, words] : cases)
    {
        // The number is joined to the quoted path by the shell, which makes data0, data1 and so
        // on. It stands before the case's own arguments, so the case that gives another --data
        // overrules it.
        const std::string data = Engine::Concat(" --data ", Testing::Quote(folder / "data"), outputs.size());
        outputs.push_back(popen(Engine::Concat(client, data, arguments, " 2>&1").c_str(), "r"));
    }
    for (size_t i = 0; i < outputs.size(); ++i)
    {
        std::string said;
        for (int letter = 0; (letter = std::fgetc(outputs[i])) != EOF;)
        {
            said += static_cast<char>(letter);
        }
        EXPECT_EQ(WEXITSTATUS(pclose(outputs[i])), cases[i].code) << cases[i].arguments << "\n" << said;
        EXPECT_THAT(said, testing::HasSubstr(cases[i].words)) << cases[i].arguments;
    }
    EXPECT_TRUE(std::filesystem::exists(picture));
}

TEST(Program, EndsInGoodOrderWithTheDesktopThatShowsIt)
{
    const Testing::TemporaryFolder folder;
    // Xvfb writes its display number into the pipe, and read blocks until it is there, so the
    // client starts only with a desktop. The loop waits for the picture of the second frame, or
    // for the client's death, before the desktop is killed. The last wait makes the client's exit
    // code that of the script.
    const std::string script = Engine::Concat(
        "cd ", Testing::Quote(folder.GetPath()),
        "; mkfifo number; Xvfb -displayfd 9 9>number 2>/dev/null & desktop=$!; ",
        "read number <number; DISPLAY=:$number timeout 100 ",
        Testing::Quote(Testing::BuildFolder() / "client"),
        " --window --size 640x360 --every 1 --picture frame.png --data data --content ",
        Testing::Quote(Testing::SampleContent().folder), " 2>&1 & client=$!; ",
        "while kill -0 $client && [ ! -e frame-000002.png ]; do sleep 0.1; done; kill -9 $desktop; wait "
        "$client");
    FILE* const output = popen(script.c_str(), "r");
    std::string said;
    for (int letter = 0; (letter = std::fgetc(output)) != EOF;)
    {
        said += static_cast<char>(letter);
    }
    // If the client hangs, timeout ends it after 100 seconds with a code other than 0.
    EXPECT_EQ(WEXITSTATUS(pclose(output)), 0) << said;
    EXPECT_THAT(said, testing::HasSubstr("scene LoginScene")) << "its last words";
    // Losing the desktop has to be an ordinary end, without a crash report.
    EXPECT_TRUE(Engine::Files::FilesIn(folder / "data/CrashReports").empty());
}

} // namespace
