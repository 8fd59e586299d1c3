#pragma once

#include "engine/core/Math.h"

namespace Engine
{

struct GuiStyle
{
    int fontSize = 16;
    Color color;
};

/// Texts and buttons that last one frame, over everything else: for diagnostics, without any nodes. Call it
/// from a component's OnGui hook. Places are pixels from the screen's upper left corner.
class Gui
{
public:
    /// Lines are broken at the place's width; those below its height are left out.
    static void Label(const Rect& place, std::string text, const GuiStyle& style = {});
    /// True in the frame in which a click on it ends.
    static bool Button(const Rect& place, std::string text, const GuiStyle& style = {});

    /// Each frame ends with it; whoever draws the cameras once more calls it then.
    static void Draw();

    /// Something of the device's own lies over the program: nothing is drawn, and no button feels a click.
    static inline bool isCovered = false;
};

} // namespace Engine
