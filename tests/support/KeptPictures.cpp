/*
 * Saves the current frame in the build folder and compares it with the kept picture, or writes it
 * over that picture when RECORD is set. The frame is read back from its file, so that both sides
 * come out of the same decoding.
 */
#include "tests/support/KeptPictures.h"
#include "engine/graphics/Display.h"
#include "engine/io/Files.h"
#include "tests/support/Folders.h"

#include <gtest/gtest.h>

namespace Testing
{

using namespace Engine;

double KeptPictures::Difference(const Images::Pixels& a, const Images::Pixels& b)
{
    if (a.width != b.width || a.height != b.height)
    {
        return 100;
    }
    constexpr int Clear = 16; // of 255, in any colour
    int off = 0;
    // Four bytes a pixel, of which the fourth is not compared. A pixel counts once, however many
    // of its colours are off.
    for (size_t i = 0; i < a.bytes.size(); i += 4)
    {
        off += std::abs(a.bytes[i] - b.bytes[i]) > Clear ||
               std::abs(a.bytes[i + 1] - b.bytes[i + 1]) > Clear ||
               std::abs(a.bytes[i + 2] - b.bytes[i + 2]) > Clear;
    }
    // Of 320 x 180 = 57600 pixels, 288 off make 0.5, which already fails the usual tolerance: the
    // result has to be below it.
    return off * 100.0 / (a.width * b.height);
}

void KeptPictures::ExpectPicture(const std::string& folder, const std::string& name, double tolerance)
{
    const auto frame = BuildFolder() / "pictures" / folder / (name + ".png");
    const auto kept = SourceFolder() / "tests" / folder / "pictures" / (name + ".png");
    ASSERT_TRUE(Display::SavePicture(frame));
    if (std::getenv("RECORD") != nullptr)
    {
        ASSERT_TRUE(Files::Write(kept, *Files::Read(frame)));
        return;
    }
    const auto file = Files::Read(kept);
    ASSERT_TRUE(file) << "there is no " << kept << "; the frame is in " << frame;
    const auto now = Images::Read(name, *Files::Read(frame));
    const auto wanted = Images::Read(name, *file);
    ASSERT_TRUE(now && wanted);
    EXPECT_LT(Difference(*now, *wanted), tolerance) << "the frame in " << frame << " is not " << kept;
}

} // namespace Testing
