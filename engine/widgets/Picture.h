#pragma once

#include "engine/widgets/Widget.h"

namespace Engine
{

/// Any texture, or none: portraits, downloaded images, render textures.
class Picture : public Widget
{
public:
    const Held<Texture>& GetPictureTexture() const { return texture; }
    void SetTexture(Held<Texture> value);
    /// The part of the texture that is shown, as shares from the lower left.
    const Rect& GetUvRect() const { return uvRect; }
    void SetUvRect(const Rect& value);
    /// Draws it by a shader of its own, which finds the texture as "_MainTex".
    void SetMaterial(Held<Material> value);
    const Held<Material>& GetOwnMaterial() const { return material; }

    void MakeNativeSize();

    Texture* GetTexture() const override;
    Material* GetMaterial() const override;

protected:
    void Fill(std::vector<Corner>& corners) const override;

private:
    Held<Texture> texture;
    Held<Material> material;
    Rect uvRect{0, 0, 1, 1};
};

} // namespace Engine
