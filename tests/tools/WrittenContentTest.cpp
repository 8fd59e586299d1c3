#include "tests/support/Folders.h"

#include <cstdlib>
#include <gtest/gtest.h>

/// A change by hand would be gone with the next run of the script that writes the file.
TEST(WrittenContent, IsAsItsScriptsWriteIt)
{
    testing::internal::CaptureStderr();
    const int result = std::system(Testing::Quote(Testing::SourceFolder() / "tools/check_content").c_str());
    const std::string faults = testing::internal::GetCapturedStderr();
    EXPECT_EQ(result, 0) << faults;
}
