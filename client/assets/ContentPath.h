#pragma once

namespace Client
{

/// Content is sorted into folders by what it is, in lower case: "pictures/Atlas/Icons.png",
/// "resources/UI/Window.prefab".
class ContentPath
{
public:
    /// The name in bundles of what content calls so: the asset key, or for "resources/…" the path without
    /// extension. The folder is left out, and so is an extension behind another one, which only tells what
    /// the file is ("Icons.png.atlas" is the atlas that the client knows as "Icons.png").
    static std::string ToName(std::string_view path);
};

} // namespace Client
