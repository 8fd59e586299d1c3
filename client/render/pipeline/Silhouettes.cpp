/*
 * Records draws for two separate sets of bodies, soft ones and occludees, and switches their
 * buffers before a frame. The soft ones go through the mask camera, and a full-screen draw on the
 * main camera lays the texture given to SetGlow over the scene; occludees are drawn straight on
 * the main camera. Draws are recorded anew only when a set changes, while colours go to the
 * materials in any frame that shows them.
 */
#include "client/render/pipeline/Silhouettes.h"
#include "client/render/pipeline/LumoPropertyHashID.h"
#include "engine/graphics/Mesh.h"

namespace TavRender
{

int Silhouettes::AddSoft(Engine::Renderer& renderer)
{
    const auto* slot = soft.Add(renderer);
    return slot != nullptr ? soft.GetId(*slot) : -1;
}

void Silhouettes::SetSoftColor(int id, const Engine::Color& color)
{
    // A number that is not found is ignored, so a late colour for a removed body does no harm.
    if (auto* slot = soft.Find(id))
    {
        slot->tintColor = color;
    }
}

int Silhouettes::AddOccludee(Engine::Renderer& renderer, const Engine::Color& color)
{
    auto* slot = occludees.Add(renderer);
    if (slot == nullptr)
    {
        return -1;
    }
    slot->tintColor = color;
    return occludees.GetId(*slot);
}

void Silhouettes::Update(Engine::Camera& maskCamera, Engine::Camera& mainCamera, bool isSceneShown,
                         bool hasMask)
{
    const auto record = [](auto& registry, Engine::CommandBuffer& commands, int pass)
    {
        registry.ForEach(
            [&](auto& slot)
            {
                // A renderer needs one draw for each of its sub-meshes; a single one would cover
                // only part of the body.
                for (int part = 0; part < slot.subMeshCount; ++part)
                {
                    commands.DrawRenderer(*slot.renderer, slot.material, part, pass);
                }
            });
    };
    if (soft.TakeChange("Hidden/LUMOPLAY/Miscellaneous/Replacement_Silhouette"))
    {
        softBuffer.Commands().Clear();
        record(soft, softBuffer.Commands(), 0);
    }
    if (occludees.TakeChange("Hidden/LUMOPLAY/Miscellaneous/Replacement_SilhouetteExtrusive"))
    {
        // What is seen of all of them is marked first: a body must not show through its own arm.
        occludeeBuffer.Commands().Clear();
        record(occludees, occludeeBuffer.Commands(), 0);
        record(occludees, occludeeBuffer.Commands(), 1);
    }
    const bool isSoft = isSceneShown && hasMask && soft.HasAny();
    softBuffer.Switch(&maskCamera, isSoft);
    // Switched together with the soft buffer: without a fresh mask there is nothing to lay over
    // the scene.
    combineBuffer.Switch(&mainCamera, isSoft);
    occludeeBuffer.Switch(&mainCamera, isSceneShown && occludees.HasAny());
    const auto tint = [](auto& slot)
    { slot.material->SetColor(LumoPropertyHashID::TintColor, slot.tintColor); };
    // Setting the colours here lets SetSoftColor take effect in the next shown frame without
    // recording the draws again.
    if (isSoft)
    {
        soft.ForEach(tint);
    }
    if (occludeeBuffer.IsOn())
    {
        occludees.ForEach(tint);
    }
}

void Silhouettes::SetGlow(const Engine::Held<Engine::RenderTexture>& texture)
{
    // Material and draw are made at the first call; later calls only exchange the texture, so a
    // resized target can be handed in without adding a second draw.
    if (!combineMaterial)
    {
        combineMaterial = Engine::MakeAsset<Engine::Material>("silhouettes",
                                                              "Hidden/LUMOPLAY/Miscellaneous/PostEffect_CSC");
        combineBuffer.Commands().DrawMesh(Engine::Mesh::FullScreen(), Engine::Matrix4(1), combineMaterial, 0,
                                          0);
    }
    combineMaterial->SetTexture(LumoPropertyHashID::MainTex, texture);
}

} // namespace TavRender
