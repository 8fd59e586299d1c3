#include "tests/support/DrawnWorld.h"
#include "engine/graphics/Display.h"
#include "engine/graphics/RenderSettings.h"
#include "engine/io/Files.h"
#include "tests/support/Folders.h"

#include <GLES3/gl32.h>

namespace Testing
{

using namespace Engine;

DrawnWorld::DrawnWorld(int width, int height)
{
    EXPECT_TRUE(Display::OpenHeadless(width, height));
    RenderSettings::Reset();
    Graphics::Globals().Clear();
}

DrawnWorld::~DrawnWorld()
{
    world.reset();
    if (Display::IsOpen())
    {
        EXPECT_EQ(glGetError(), static_cast<GLenum>(GL_NO_ERROR))
            << "something was asked wrongly of the device";
    }
    RenderSettings::Reset();
    Display::Close();
}

void DrawnWorld::Shine(Vector3 degrees, float strength)
{
    auto& globals = Graphics::Globals();
    globals.SetVector("_GPrimaryLightDirection", Vector4(FromEuler(degrees) * Vector3(0, 0, -1), 0));
    globals.SetVector("_GMainGIParams", {2, 0, 0.5f, 4});
    for (const char* color : {"_GPrimaryLightColorForStaticObj", "_GPrimaryLightColorForDynamicObj"})
    {
        globals.SetVector(color, Vector4(Vector3(strength), 0));
    }
}

Color DrawnWorld::PixelAt(int x, int y)
{
    const auto bytes = Display::GetTarget()->ReadBytes();
    const size_t place = static_cast<size_t>(y * Display::GetWidth() + x) * 4;
    const auto part = [&](size_t i) { return static_cast<float>(bytes.at(place + i)) / 255; };
    return {part(0), part(1), part(2), part(3)};
}

double DrawnWorld::Difference(const Images::Pixels& a, const Images::Pixels& b)
{
    if (a.width != b.width || a.height != b.height)
    {
        return 100;
    }
    constexpr int Clear = 16; // of 255, in any colour
    int off = 0;
    for (size_t i = 0; i < a.bytes.size(); i += 4)
    {
        off += std::abs(a.bytes[i] - b.bytes[i]) > Clear ||
               std::abs(a.bytes[i + 1] - b.bytes[i + 1]) > Clear ||
               std::abs(a.bytes[i + 2] - b.bytes[i + 2]) > Clear;
    }
    return off * 100.0 / (a.width * b.height);
}

void DrawnWorld::ExpectPicture(const std::string& folder, const std::string& name)
{
    const auto frame = BuildFolder() / "pictures" / folder / (name + ".png");
    const auto kept = SourceFolder() / "tests" / folder / "pictures" / (name + ".png");
    ASSERT_TRUE(Display::SavePicture(frame));
    const auto file = Files::Read(kept);
    ASSERT_TRUE(file) << "there is no " << kept << "; the frame is in " << frame;
    const auto now = Images::Read(name, *Files::Read(frame));
    const auto wanted = Images::Read(name, *file);
    ASSERT_TRUE(now && wanted);
    EXPECT_LT(Difference(*now, *wanted), Tolerance) << "the frame in " << frame << " is not " << kept;
}

} // namespace Testing
