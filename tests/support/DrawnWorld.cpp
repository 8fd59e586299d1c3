/*
 * Opens a display without a window for a test, lights the scene through global shader values,
 * reads back pixels and closes the display at the end.
 */
#include "tests/support/DrawnWorld.h"
#include "engine/graphics/Display.h"
#include "engine/graphics/RenderSettings.h"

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
    // The world goes while the device is still open, so errors raised by its clean-up are caught
    // by the check below too.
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
    // The direction is (0, 0, -1) turned by the angles, so zero degrees leave it as it is.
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
    // Four bytes a pixel, row after row: at width 64, pixel (3, 2) begins at (2 * 64 + 3) * 4 =
    // 524.
    const size_t place = static_cast<size_t>(y * Display::GetWidth() + x) * 4;
    const auto part = [&](size_t i) { return static_cast<float>(bytes.at(place + i)) / 255; };
    return {part(0), part(1), part(2), part(3)};
}

} // namespace Testing
