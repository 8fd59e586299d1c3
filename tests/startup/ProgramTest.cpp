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
    const std::string client = (Testing::BuildFolder() / "client").string();
    const std::string picture = (folder / "last.png").string();
    const std::string usual = Engine::Concat(
        " --content ", Testing::SampleContent().folder.string(), " --data ", (folder / "data").string(),
        " --size 64x36 --frame-time 0.02 --frames 2 --picture ", picture);
    const std::string broken = (folder / "broken.json").string();
    const struct
    {
        std::string arguments; // the last of a name counts
        int code;
        const char* words;
    } cases[] = {
        {"--help", 0, "usage: client"},
        {usual + " --frames none", 2, "does not take \"none\""},
        {usual + " --settings " + broken, 1, "broken.json: "},
        {Engine::Concat(usual, " --data ", broken, "/data"), 1, "broken.json"},
        {usual + " --picture " + broken + "/last.png", 1, "broken.json/last.png"},
        {usual, 0, "2 frames, 0.04 s"},
    };
    for (const auto& [arguments, code, words] : cases)
    {
        const std::string output = (folder / "output").string();
        const int status = std::system(Engine::Concat(client, " ", arguments, " >", output, " 2>&1").c_str());
        const std::string said = Engine::Files::Read(output).value_or("");
        EXPECT_EQ(WEXITSTATUS(status), code) << arguments << "\n" << said;
        EXPECT_THAT(said, testing::HasSubstr(words)) << arguments;
    }
    EXPECT_TRUE(std::filesystem::exists(picture));
}

} // namespace
