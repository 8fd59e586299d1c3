/*
 * Two components that make textures and water flow by writing an offset into their renderer's
 * material in each frame. Both work the offset out from the current time instead of adding to the
 * last one. Several users of one material with the same speeds therefore write the same value and
 * don't make it run faster.
 */
#include "engine/core/Describe.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/Renderer.h"
#include "engine/scene/Node.h"
#include "engine/scene/Time.h"

// They write the material that all its users share, so that a whole river flows.

namespace Client
{

using Engine::Time;
using Engine::Vector4;

class ScrollUV : public Engine::Component
{
public:
    float scrollSpeed_X = 0.5f;
    float scrollSpeed_Y = 0.5f;

private:
    void OnFrame() override
    {
        const auto* const renderer = Get<Engine::Renderer>();
        if (renderer != nullptr && renderer->GetMaterial())
        {
            // Keeps the fraction, and does so before the cast to float, which would lose fine
            // steps in a large number. 3600.75 gives 0.75, and -0.25 gives 0.75 too, so negative
            // speeds run on smoothly.
            const auto wrap = [](double offset) { return static_cast<float>(offset - std::floor(offset)); };
            renderer->GetMaterial()->SetTextureOffset(
                MainTexture, {wrap(Time::Now() * scrollSpeed_X), wrap(Time::Now() * scrollSpeed_Y)});
        }
    }
    static inline const Engine::PropertyId MainTexture{"_MainTex"};
};

/// Lets the waves of a water shader run: their speeds and scale stand in its material.
class LumoplayWaterBasic : public Engine::Component
{
private:
    void OnFrame() override
    {
        const auto* const renderer = Get<Engine::Renderer>();
        const auto material = renderer != nullptr ? renderer->GetMaterial() : nullptr;
        if (!material)
        {
            return;
        }
        constexpr double Wrap = 60; // the shaders repeat after that much
        // Scale and speeds are read anew in each frame, so a change in the material shows at once.
        const double time = material->GetFloat(WaveScale) * Time::Now() / 20;
        const Vector4 speed = material->GetVector(WaveSpeed);
        Vector4 offset;
        for (int i = 0; i < 4; ++i)
        {
            const double way = speed[i] * time;
            // Brought into the range from 0 to 60, also for negative speeds: 70 becomes 10, and
            // -10 becomes 50.
            offset[i] = static_cast<float>(way - std::floor(way / Wrap) * Wrap);
        }
        material->SetVector(WaveOffset, offset);
    }
    static inline const Engine::PropertyId WaveScale{"_WaveScale"};
    static inline const Engine::PropertyId WaveSpeed{"_WaveSpeed"};
    static inline const Engine::PropertyId WaveOffset{"_WaveOffset"};
};

} // namespace Client

DESCRIBE(Client::ScrollUV, Engine::Component)
{
    Field("scrollSpeed_X", &Self::scrollSpeed_X);
    Field("scrollSpeed_Y", &Self::scrollSpeed_Y);
}

DESCRIBE(Client::LumoplayWaterBasic, Engine::Component) {}
