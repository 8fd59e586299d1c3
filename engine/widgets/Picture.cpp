/*
 * Shows a texture, or a part of it, as a single quad over the widget's sides. Each setter stores
 * its value and calls Change, and Fill makes the corners from what is stored.
 */
#include "engine/widgets/Picture.h"
#include "engine/core/Describe.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/Texture.h"

namespace Engine
{

void Picture::SetTexture(Held<Texture> value)
{
    texture = std::move(value);
    Change();
}

void Picture::SetUvRect(const Rect& value)
{
    uvRect = value;
    Change();
}

void Picture::SetMaterial(Held<Material> value)
{
    material = std::move(value);
    Change();
}

void Picture::MakeNativeSize()
{
    // Without a texture the size stays as it is.
    if (texture)
    {
        SetSize(texture->GetWidth(), texture->GetHeight());
    }
}

Texture* Picture::GetTexture() const
{
    return texture.Get();
}

Material* Picture::GetMaterial() const
{
    // With none, the panel's renderer chooses one of the materials that widgets share.
    return material.Get();
}

void Picture::Fill(std::vector<Corner>& corners) const
{
    const Rect sides = GetSides();
    const Rect& part = GetShownPart();
    const auto add = [&](float x, float y)
    {
        // Place and texture are narrowed alike, so a part is cut out and not squeezed: with a part
        // of half the width, x = 1 becomes 0.5 in both.
        x = part.x + part.width * x;
        y = part.y + part.height * y;
        corners.push_back({{sides.x + sides.width * x, sides.y + sides.height * y},
                           {uvRect.x + uvRect.width * x, uvRect.y + uvRect.height * y},
                           GetTint()});
    };
    add(0, 0);
    add(0, 1);
    add(1, 1);
    add(1, 0);
}

} // namespace Engine

DESCRIBE(Engine::Picture, Engine::Widget)
{
    Stored("texture", &Self::GetPictureTexture, &Self::SetTexture);
    Stored("uvRect", &Self::GetUvRect, &Self::SetUvRect);
    Stored("material", &Self::GetOwnMaterial, &Self::SetMaterial);
    Method("MakeNativeSize", &Self::MakeNativeSize);
}
