/*
 * Writes a picture and reads it back, then feeds the reader bytes that are empty, foreign, cut
 * short or claim a huge size. Such input has to end in a refusal with a message or in some
 * picture, never in a crash.
 */
#include "engine/graphics/Images.h"
#include "engine/io/Files.h"
#include "tests/support/Folders.h"
#include "tests/support/SteppedWorld.h"
#include "tests/support/TemporaryFolder.h"

namespace
{

using namespace Engine;

class ImagesTest : public Testing::SteppedWorld
{
protected:
    Testing::TemporaryFolder folder;
};

TEST_F(ImagesTest, AWrittenPictureReadsBack)
{
    Images::Pixels pixels{2, 3, {}};
    // 2 x 3 pixels of 4 bytes make 24, with values from 0 to 230, so each byte differs and a
    // swapped row or channel would show.
    for (uint8_t i = 0; i < 24; ++i)
    {
        pixels.bytes.push_back(static_cast<uint8_t>(i * 10));
    }
    // The folder "new" does not exist yet, so writing has to create it.
    ASSERT_TRUE(Images::WritePng(folder / "new/a.png", pixels));
    const auto read = Images::Read("a", *Files::Read(folder / "new/a.png"));
    ASSERT_TRUE(read);
    EXPECT_EQ(read->width, 2);
    EXPECT_EQ(read->bytes, pixels.bytes);
    // Here a file stands where a folder is needed, so writing must fail.
    EXPECT_FALSE(Images::WritePng(folder / "new/a.png/b.png", pixels));
    EXPECT_TRUE(HasLogged("can't be written"));
}

TEST_F(ImagesTest, WhatIsNoSoundPictureIsRefusedWithoutMuchWork)
{
    const std::string png =
        *Files::Read(Testing::SourceFolder() / "tests/graphics/pictures/damaged/large.png");
    for (const std::string& bytes : {std::string(), std::string("P6 900 900 256 "), png, png.substr(0, 20),
                                     std::string("\xff\xd8\xff"), std::string("GIF89a")})
    {
        EXPECT_FALSE(Images::Read("outside", bytes));
    }
    EXPECT_TRUE(HasLogged("30000 x 30000"));
    std::string large = *Files::Read(Testing::SourceFolder() / "tests/graphics/pictures/damaged/a.jpg");
    // The marker takes 2 bytes, the length 2 and the precision 1; then come height and width with
    // 2 bytes each, high byte first. 0x7531 is 30001.
    const size_t sides = large.find("\xff\xc2") + 5; // behind the head of the frame
    large.replace(sides, 4, "\x75\x31\x75\x31");
    EXPECT_FALSE(Images::Read("a large JPEG", large));
    EXPECT_TRUE(HasLogged("a large JPEG: a picture of 30001 x 30001"));
    for (const char* name : {"a.jpg", "b.jpg", "bare.jpg"})
    {
        const std::string jpeg =
            *Files::Read(Testing::SourceFolder() / "tests/graphics/pictures/damaged" / name);
        // Cutting off three bytes at a time ends the data in headers, tables and picture data
        // alike.
        for (size_t size = jpeg.size(); size > 2; size -= 3)
        {
            (void)Images::Read(name, jpeg.substr(0, size)); // a picture or none
        }
    }
}

} // namespace
