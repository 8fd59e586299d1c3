#pragma once

#include "client/render/pipeline/AttachedBuffer.h"
#include "client/render/pipeline/CasterRegistry.h"

namespace Engine
{
class RenderTexture;
}

namespace TavRender
{

/// Bodies that glow around their outline, and bodies that show through what hides them.
class Silhouettes
{
public:
    int AddSoft(Engine::Renderer& renderer);
    void SetSoftColor(int id, const Engine::Color& color);
    void RemoveSoft(int id) { soft.Remove(id); }
    void RemoveAllSoft() { soft.RemoveAll(); }

    int AddOccludee(Engine::Renderer& renderer, const Engine::Color& color);
    void RemoveOccludee(int id) { occludees.Remove(id); }
    void RemoveAllOccludees() { occludees.RemoveAll(); }

    /// Before a frame. Soft ones need the mask, which safe mode has not got.
    void Update(Engine::Camera& maskCamera, Engine::Camera& mainCamera, bool isSceneShown, bool hasMask);
    bool HasMask() const { return softBuffer.IsOn(); }
    /// Laid over the scene while there is a mask.
    void SetGlow(const Engine::Held<Engine::RenderTexture>& texture);

private:
    struct Soft
    {
        Engine::Color tintColor;
    };
    struct Occludee
    {
        Engine::Color tintColor;
    };
    CasterRegistry<Soft> soft;
    CasterRegistry<Occludee> occludees;
    AttachedBuffer softBuffer{"SoftSilhouette", Engine::Camera::Moment::AfterOpaque};
    AttachedBuffer combineBuffer{"SoftSilhouetteCombine", Engine::Camera::Moment::AfterTransparent};
    AttachedBuffer occludeeBuffer{"Occludee", Engine::Camera::Moment::AfterTransparent};
    Engine::Held<Engine::Material> combineMaterial;
};

} // namespace TavRender
