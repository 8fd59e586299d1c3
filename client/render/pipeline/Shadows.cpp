/*
 * Keeps two command buffers for ground shadows, one with outlines and one with discs, and decides
 * before a frame which of them runs, if either. Add fills the casters and SetPlanarShadowMode
 * settles `quality`; Update reads both, records the outline draws anew when the casters have
 * changed, and switches the buffers on conditions that exclude one another. Only the way in use is
 * then refreshed: material values for outlines, one rebuilt mesh for discs.
 */
#include "client/render/pipeline/Shadows.h"
#include "client/render/pipeline/LumoPropertyHashID.h"
#include "engine/scene/Node.h"

namespace TavRender
{

using Engine::Vector2;
using Engine::Vector3;
using Engine::Vector4;

namespace
{

/// A body that has yet to arrive waits out of the world, while its place is known.
bool IsElsewhere(const Engine::Renderer& body, const Engine::Node& place)
{
    constexpr float reach = 100;
    // The distance counts height too, so a body parked far above or below its place is also
    // elsewhere.
    return Engine::Distance(body.GetNode().GetPosition(), place.GetPosition()) > reach;
}

} // namespace

int Shadows::Add(Engine::Renderer& renderer, Engine::Node* locator, float radius, float height)
{
    auto* slot = casters.Add(renderer);
    if (slot == nullptr)
    {
        return -1;
    }
    slot->locator = locator;
    // Kept as a width; UpdateBlobs takes 0.7 of it as half the side of a square. A radius of 0.5
    // is stored as 1 and gives a square 1.4 wide, before the locator's own scale.
    slot->radiusScale = 2 * radius;
    slot->height = height;
    return casters.GetId(*slot);
}

void Shadows::SetPlanarShadowMode(PlanarShadowMode wanted)
{
    mode = wanted;
    switch (mode)
    {
    case PlanarShadowMode::Off:
        quality = PlanarShadowQuality::None;
        break;
    case PlanarShadowMode::Auto:
        // A copy, not a link: `quality` keeps this value when qualityOfTier changes later.
        quality = qualityOfTier;
        break;
    case PlanarShadowMode::ForceBlob:
        quality = PlanarShadowQuality::Blob;
        break;
    case PlanarShadowMode::ForceSilhouette:
        quality = PlanarShadowQuality::Silhouette;
        break;
    }
}

void Shadows::Update(Engine::Camera& maskCamera, Engine::Camera& mainCamera, bool isSceneShown, bool hasMask,
                     bool inAlpha)
{
    if (casters.TakeChange("LUMOPLAY/Miscellaneous/PlanarShadow"))
    {
        // The old draws must go first, or removed casters would stay in the buffer and the others
        // would be drawn twice.
        planarBuffer.Commands().Clear();
        casters.ForEach(
            [this](auto& slot)
            {
                for (int part = 0; part < slot.subMeshCount; ++part)
                {
                    planarBuffer.Commands().DrawRenderer(*slot.renderer, slot.material, part, 0);
                }
            });
    }
    const bool isAny = isSceneShown && casters.HasAny();
    // Silhouette quality without a mask makes this false, and the discs step in two lines below.
    // With quality None neither buffer runs, since HasOutlines is false and the discs ask for
    // another quality.
    const bool isOutline = hasMask && HasOutlines();
    planarBuffer.Switch(&maskCamera, isAny && isOutline);
    blobBuffer.Switch(&mainCamera, isAny && !isOutline && quality != PlanarShadowQuality::None);
    if (planarBuffer.IsOn())
    {
        UpdateMaterials(inAlpha);
    }
    if (blobBuffer.IsOn())
    {
        UpdateBlobs();
    }
}

void Shadows::UpdateMaterials(bool inAlpha)
{
    using Id = LumoPropertyHashID;
    // A height or scaler of 0 counts as 1, which keeps the division below finite. Height 2 with
    // scaler 0 gives length 2, and a tangent of 1 then yields 0.5.
    const auto orOne = [](float value) { return value != 0 ? value : 1; };
    casters.ForEach(
        [&](auto& slot)
        {
            const Engine::Node& node = slot.renderer->GetNode();
            // Without a locator the ground is taken to lie at height 0, still raised by the bias.
            const float ground = (slot.locator ? slot.locator->GetPosition().y : 0) + heightBias;
            const float length = orOne(slot.height) * orOne(lengthScaler);
            Engine::Material& material = *slot.material;
            material.SetVector(Id::World2Receiver, {0, node.GetLocalScale().y, 0, -ground});
            material.SetVector(Id::StandPos,
                               Vector4(node.GetPosition(), std::abs(lightAngleTangent / length)));
            material.SetFloat(Id::PlanarShadowIntensity, intensity);
            // 0 keeps what is there, 1 adds.
            material.SetFloat(Id::SrcBlendRGB, inAlpha ? 0 : 1);
            // With `inAlpha` the colour factors are 0 and 1, so the colours in the shared target
            // stay as they are and the shadow is added to alpha alone; otherwise it is the other
            // way round.
            material.SetFloat(Id::DstBlendRGB, 1);
            material.SetFloat(Id::SrcBlendAlpha, inAlpha ? 1 : 0);
            material.SetFloat(Id::DstBlendAlpha, 1);
            material.SwitchKeyword("_GOutputToAlphaChannel", inAlpha);
        });
}

void Shadows::UpdateBlobs()
{
    locators.clear();
    vertices.clear();
    uvs.clear();
    corners.clear();
    casters.ForEach(
        [this](auto& slot)
        {
            Engine::Node* const locator = slot.locator.Get();
            // The search through `locators` gives renderers with a common locator one disc, whose
            // size comes from the first of them that passes the other tests.
            if (locator == nullptr || !slot.renderer->IsOn() || IsElsewhere(*slot.renderer, *locator) ||
                std::ranges::find(locators, locator) != locators.end())
            {
                return;
            }
            locators.push_back(locator);
            const Engine::Matrix4 matrix = locator->GetMatrix();
            const float radius = 0.7f * slot.radiusScale;
            // Corner numbers count through the whole mesh: the second square starts at 4, so its
            // triangles are 4, 5, 6 and 6, 7, 4.
            const auto first = static_cast<int>(vertices.size());
            for (const Vector2& side : {Vector2(-1, -1), Vector2(1, -1), Vector2(1, 1), Vector2(-1, 1)})
            {
                vertices.push_back(
                    Engine::TransformPoint(matrix, Vector3(side.x * radius, 0, side.y * radius)) +
                    Vector3(0, heightBias, 0));
                // These run from -0.5 to 0.5, with 0 in the middle of the disc.
                uvs.push_back(side * 0.5f);
            }
            for (const int corner : {0, 1, 2, 2, 3, 0})
            {
                corners.push_back(first + corner);
            }
        });
    // The draw is recorded just once, as it refers to the mesh and only the mesh's content
    // changes. The vertices are already in world space, hence the identity matrix.
    if (!blobMesh)
    {
        blobMesh = Engine::MakeAsset<Engine::Mesh>("blob shadows");
        blobBuffer.Commands().DrawMesh(blobMesh, Engine::Matrix4(1),
                                       Engine::MakeAsset<Engine::Material>(
                                           "blob shadows", "Hidden/LUMOPLAY/Miscellaneous/AOShadow_Simple"));
    }
    // Set also when the lists are empty, or the discs of the frame before would stay.
    blobMesh->SetVertices(vertices);
    blobMesh->SetUvs(uvs);
    blobMesh->SetTriangles(corners);
}

} // namespace TavRender
