/*
 * Switches drawing on for the frames that a window or a picture needs, and saves the pictures.
 * BeforeFrame decides on drawing, AfterFrame saves the numbered pictures, and End saves the final
 * one under the plain name.
 */
#include "client/startup/Film.h"
#include "client/startup/Options.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Display.h"
#include "engine/widgets/Gui.h"

#include <cstdio>

namespace Client
{

namespace
{

/// Mirrors and blurs take up what the frame before has left.
constexpr int FramesForPicture = 3;

} // namespace

void Film::BeforeFrame(int frame) const
{
    // Frames until the next numbered picture, 0 on its own frame. With every 10, frame 7 has 3
    // left and is skipped, while 8, 9 and 10 are drawn.
    const int left =
        options.every ? (*options.every - frame % *options.every) % *options.every : FramesForPicture;
    Engine::Camera::SetDrawingFrames(options.isWindow || left < FramesForPicture ||
                                     (options.frames && *options.frames - frame < FramesForPicture));
}

bool Film::AfterFrame(int frame) const
{
    if (!options.every || frame % *options.every != 0)
    {
        return true;
    }
    char number[16];
    std::snprintf(number, sizeof(number), "-%06d", frame);
    auto file = options.picture;
    file.replace_filename(options.picture.stem().string() + number + options.picture.extension().string());
    return Engine::Display::SavePicture(file);
}

bool Film::End() const
{
    if (options.picture.empty())
    {
        return true;
    }
    // A run may stop on a frame that was not drawn, so that one is drawn now.
    if (!Engine::Camera::IsDrawingFrames())
    {
        Engine::Camera::DrawFrame();
        Engine::Gui::Draw();
    }
    return Engine::Display::SavePicture(options.picture);
}

} // namespace Client
