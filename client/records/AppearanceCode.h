#pragma once

namespace Client
{

/// An enemy's look in one number: a colour, and from 1000000 on a special effect too.
struct AppearanceCode
{
    static int GetColorIdWithCode(int code) { return code < 1000000 ? code : (code - 1000000) / 1000; }
    static int GetSpecialEffectIdWithCode(int code) { return code < 1000000 ? 0 : (code - 1000000) % 1000; }
};

} // namespace Client
