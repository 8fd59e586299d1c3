#pragma once

#include "client/render/pipeline/AttachedBuffer.h"
#include "client/render/pipeline/CasterRegistry.h"
#include "client/render/pipeline/RenderTypes.h"
#include "engine/graphics/Mesh.h"

namespace Engine
{
class Node;
}

namespace TavRender
{

/// The fighters' shadows on the ground: their outlines, cast along the light into a mask that the ground
/// reads; or, cheaper, a dark disc under each.
class Shadows
{
public:
    /// The slot's number, or -1. `locator` stands on the ground that takes the shadow; renderers with the
    /// same one share a disc.
    int Add(Engine::Renderer& renderer, Engine::Node* locator, float radius, float height);
    void Remove(int id) { casters.Remove(id); }
    void RemoveAll() { casters.RemoveAll(); }

    void SetPlanarShadowMode(PlanarShadowMode wanted);
    /// Of the quality tier: it counts from the next SetPlanarShadowMode on.
    PlanarShadowQuality qualityOfTier = PlanarShadowQuality::None;

    float heightBias = 0;
    float intensity = 0.125f;
    float lengthScaler = 1;
    float blurSize = 4;
    /// Of the light's elevation.
    float lightAngleTangent = 1;

    /// Before a frame. Without a mask, in safe mode, outlines become discs; `inAlpha`: the mask shares its
    /// target with silhouettes.
    void Update(Engine::Camera& maskCamera, Engine::Camera& mainCamera, bool isSceneShown, bool hasMask,
                bool inAlpha);
    bool HasMask() const { return planarBuffer.IsOn(); }
    /// Whether there would be one, were anybody in sight.
    bool HasOutlines() const { return quality == PlanarShadowQuality::Silhouette; }

private:
    struct Caster
    {
        Engine::Ref<Engine::Node> locator;
        float radiusScale = 0;
        float height = 1;
    };
    void UpdateMaterials(bool inAlpha);
    void UpdateBlobs();

    CasterRegistry<Caster> casters;
    PlanarShadowMode mode = PlanarShadowMode::Auto;
    PlanarShadowQuality quality = PlanarShadowQuality::None;
    AttachedBuffer planarBuffer{"PlanarShadow", Engine::Camera::Moment::AfterOpaque};
    AttachedBuffer blobBuffer{"BlobShadow", Engine::Camera::Moment::AfterOpaque};

    Engine::Held<Engine::Mesh> blobMesh;
    // Kept for their memory.
    std::vector<Engine::Node*> locators;
    std::vector<Engine::Vector3> vertices;
    std::vector<Engine::Vector2> uvs;
    std::vector<int> corners;
};

} // namespace TavRender
