#pragma once

#include "engine/core/Asset.h"

namespace Engine
{

class Texture;
class Texture2D;

/// Named pictures that share one texture. A file of one has this form; pixels count from the upper left, a
/// border (left, bottom, right, top) is kept in shape when the picture is stretched. Shown small, pictures
/// mix with two pixels around them: these belong to them, and their sides lie two pixels beside a multiple of
/// four:
///
///     { "texture": "pictures/ui/Shapes.png",
///       "sprites": { "button": { "rect": [0, 0, 64, 64], "border": [12, 12, 12, 12] } } }
class Atlas : public Asset
{
public:
    struct Picture
    {
        Rect pixels; // y from the upper left
        Vector4 border{0};
        bool isEven = false;  // between its left and right border one column is like the other
        bool isWhite = false; // all of it
    };

    /// The texture is looked for when it is first needed.
    static std::shared_ptr<Atlas> Parse(const std::string& name, std::string_view text);

    /// Null when it holds none of that name.
    const Picture* Find(std::string_view name) const;
    std::vector<std::string> GetNames() const;
    void Add(std::string name, const Picture& picture) { pictures[std::move(name)] = picture; }

    Texture* GetTexture() const;

private:
    void FindPlainParts(const Texture2D& pixels) const;

    mutable std::map<std::string, Picture, std::less<>> pictures;
    mutable std::string texturePath; // until it was looked for
    mutable Held<Texture> texture;
};

} // namespace Engine
