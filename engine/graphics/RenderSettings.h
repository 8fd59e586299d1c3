#pragma once

#include "engine/core/Asset.h"

namespace Engine
{

class Material;

/// What holds for the whole picture of a scene.
class RenderSettings
{
public:
    static inline Held<Material> skybox;
    static inline Color ambientLight{0.32f, 0.35f, 0.42f, 1};
    static inline bool hasFog = false;
    static inline Color fogColor{0.5f, 0.5f, 0.5f, 1};
    static inline float fogStart = 0;
    static inline float fogEnd = 300;

    enum class Shadows
    {
        Off,
        Hard,
        All
    };
    /// The device's, not the scene's. The engine casts none by itself: kept for the passes that do.
    static inline Shadows shadows = Shadows::All;

    /// 1 shows textures with mipmaps at half their size, 2 at a quarter.
    static int GetTextureLimit();
    static void SetTextureLimit(int level);

    /// What belongs to the scene.
    static void Reset();
};

} // namespace Engine
