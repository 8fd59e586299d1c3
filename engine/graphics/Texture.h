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

    size_t GetWeight() const override
    {
        return size_t(4) * static_cast<size_t>(width) * static_cast<size_t>(height);
    }
    int GetWidth() const { return width; }
    int GetHeight() const { return height; }
    Filter GetFilter() const { return filter; }
    void SetFilter(Filter value);
    Wrap GetWrap() const { return wrap; }
    void SetWrap(Wrap value);

    /// How often it may be halved where it is shown small. With a limit, it is never shown at less than its
    /// size to spare the device either.
    void SetMostHalvings(int value);

    /// Nothing shows through any of it; false also where nobody knows.
    bool IsOpaque() const { return isOpaque; }

    /// There are smaller ones of it, for where it is shown small.
    bool HasHalvings() const { return hasMipmaps; }

    /// Binds it to a texture unit, after taking what is new to the graphics device. Needs an open display.
    /// Whoever never shows it small does without its halvings: devices then don't look for the right one.
    void Bind(int unit, bool withHalvings = true);
    /// Grows whenever any texture changes: until then what is bound may stay.
    static uint32_t GetChangeCount() { return changeCount; }

protected:
    Texture() = default;
    /// Called with the texture bound, when there is no device texture yet or `isChanged` is set.
    virtual void Upload() {}
    virtual uint32_t GetKind() const; // the GL target
    void MarkChanged();
    void MarkSamplingChanged() { isSamplingChanged = true; }
    void DropName();

    int width = 0;
    int height = 0;
    Filter filter = Filter::Bilinear;
    Wrap wrap = Wrap::Repeat;
    bool isChanged = true;
    uint32_t name = 0;   // the GL name
    uint32_t device = 0; // the display's generation that `name` belongs to
    bool hasMipmaps = false;
    mutable bool isOpaque = false; // known with the pixels
    double usedAt = 0;             // bound last, or read for that; unscaled time
    static inline uint32_t changeCount = 1;

private:
    void ApplySampling();

    bool isSamplingChanged = true;
    bool isHalved = true; // as bound last
    static constexpr int noLimit = 1000;
    int mostHalvings = noLimit;
    int limit = 0; // of the resolution, as applied
};

} // namespace Engine
