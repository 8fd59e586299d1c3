#pragma once

namespace TavRender
{

/// f(v) = v / (v·B + C): how bright a light looks. Shaders evaluate it with the two numbers.
struct ToneCurve
{
    float b = 0;
    float c = 1;

    /// `white` becomes 1 and `midIn` `midOut`. Nothing where no such curve exists.
    static std::optional<ToneCurve> Through(float white, float midIn, float midOut)
    {
        const float c = white * midIn * (1 - midOut) / (midOut * (white - midIn));
        const float b = (midIn - midOut * c) / (midIn * midOut);
        return std::isfinite(b) && std::isfinite(c) ? std::optional(ToneCurve{b, c}) : std::nullopt;
    }
};

} // namespace TavRender
