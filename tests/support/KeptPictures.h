#pragma once

#include "engine/graphics/Images.h"

namespace Testing
{

/// Frames that are compared with pictures kept beside the tests.
struct KeptPictures
{
    /// How many of a hundred pixels may be clearly off. Drivers may differ along edges.
    static constexpr double Tolerance = 0.5;

    /// The last frame against FOLDER/pictures/NAME.png below tests/. What differs is in the build folder. To
    /// accept it, copy it over the picture, or set RECORD in the environment.
    static void ExpectPicture(const std::string& folder, const std::string& name,
                              double tolerance = Tolerance);
    static double Difference(const Engine::Images::Pixels& a, const Engine::Images::Pixels& b);
};

} // namespace Testing
