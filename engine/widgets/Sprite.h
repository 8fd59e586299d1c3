#pragma once

#include "engine/widgets/Atlas.h"
#include "engine/widgets/Widget.h"

namespace Engine
{

/// A picture of an atlas. One that the atlas doesn't hold shows nothing.
class Sprite : public Widget
{
public:
    enum class Type
    {
        Simple,
        Sliced, // the borders keep their shape
        Tiled,
        Filled // a part of it, by the fill amount
    };
    enum class FillDirection
    {
        Horizontal,
        Vertical,
        Radial90,
        Radial180,
        Radial360
    };
    enum class Flip
    {
        Nothing,
        Horizontally,
        Vertically,
        Both
    };

    const Held<Atlas>& GetAtlas() const { return atlas; }
    void SetAtlas(Held<Atlas> value);
    const std::string& GetSpriteName() const { return spriteName; }
    void SetSpriteName(std::string value);
    Type GetType() const { return type; }
    void SetType(Type value);
    Flip GetFlip() const { return flip; }
    void SetFlip(Flip value);

    float GetFillAmount() const { return fillAmount; }
    void SetFillAmount(float value); // 0 to 1
    FillDirection GetFillDirection() const { return fillDirection; }
    void SetFillDirection(FillDirection value);
    /// Fills from the other end, or turns the other way.
    bool IsFillInverted() const { return isFillInverted; }
    void SetFillInverted(bool value);

    /// Takes the picture's own size; no size for a picture that isn't there.
    void MakeNativeSize();

    Texture* GetTexture() const override;
    bool IsPlain() const override;

protected:
    void Fill(std::vector<Corner>& corners) const override;

private:
    const Atlas::Picture* Find() const { return atlas ? atlas->Find(spriteName) : nullptr; }

    Held<Atlas> atlas;
    std::string spriteName;
    Type type = Type::Simple;
    Flip flip = Flip::Nothing;
    float fillAmount = 1;
    FillDirection fillDirection = FillDirection::Radial360;
    bool isFillInverted = false;
};

} // namespace Engine
