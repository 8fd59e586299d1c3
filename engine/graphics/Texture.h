#pragma once

#include "engine/core/Asset.h"

namespace Engine
{

/// What shaders can sample: pictures, cube maps and render textures. v = 0 is the bottom row.
class Texture : public Asset
{
public:
    enum class Filter
    {
        Point,
        Bilinear,
        Trilinear
    };
    enum class Wrap
    {
        Repeat,
        Clamp
    };

    ~Texture() override;

    int GetWidth() const { return width; }
    int GetHeight() const { return height; }
    Filter GetFilter() const { return filter; }
    void SetFilter(Filter value);
    Wrap GetWrap() const { return wrap; }
    void SetWrap(Wrap value);

    /// Binds it to a texture unit, after taking what is new to the graphics device. Needs an open display.
    void Bind(int unit);

protected:
    Texture() = default;
    /// Called with the texture bound, when there is no device texture yet or `isChanged` is set.
    virtual void Upload() {}
    virtual uint32_t GetKind() const; // the GL target

    int width = 0;
    int height = 0;
    Filter filter = Filter::Bilinear;
    Wrap wrap = Wrap::Repeat;
    bool isChanged = true;
    uint32_t name = 0;   // the GL name
    uint32_t device = 0; // the display's generation that `name` belongs to

private:
    friend class RenderTexture;
    void ApplySampling();
    void Release();

    bool isSamplingChanged = true;
};

} // namespace Engine
