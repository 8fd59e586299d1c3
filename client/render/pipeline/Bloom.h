#pragma once

#include "engine/graphics/Camera.h"
#include "engine/graphics/Material.h"

namespace TavRender
{

struct PictureSettings;

/// The halo around what is brighter than white. It is kept from frame to frame: what flickers glows calmly.
class Bloom
{
public:
    Bloom();

    /// `auxCamera` draws the glow of marked units, as `mainCamera` sees them.
    void DoHDRBloom(const Engine::Held<Engine::RenderTexture>& source, const PictureSettings& settings,
                    int mostLevels, Engine::Camera& auxCamera, const Engine::Camera& mainCamera);
    /// Of the latest bloom, in a quarter of its source's width and height.
    const Engine::Held<Engine::RenderTexture>& GetResult() const { return bloomRT; }

    /// Of halves of halves, for a source of that quarter height.
    static int CountLevels(int quarterHeight, int most);

private:
    void PrepareResources(int width, int height);
    void Draw(Engine::Material& material, int pass, Engine::RenderTexture& target) const;

    Engine::Held<Engine::Material> material;
    Engine::Held<Engine::Material> historyMaterial;
    std::array<Engine::Held<Engine::RenderTexture>, 2> history; // used in turns, like the results
    std::array<Engine::Held<Engine::RenderTexture>, 2> results;
    Engine::Held<Engine::RenderTexture> bloomRT;
    size_t latest = 0;
    uint32_t device = 0; // that the history was drawn on
};

} // namespace TavRender
