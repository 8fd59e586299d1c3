#pragma once

#include "engine/graphics/Mesh.h"
#include "engine/scene/Component.h"

namespace Engine
{

class Material;

/// A component that cameras draw: those whose culling mask has its node's layer. It consists of parts, each
/// drawn with one material. Derive from it for anything else that has to appear in a camera's picture.
class Renderer : public Component
{
public:
    Renderer();
    ~Renderer() override;

    /// One for each part; shared with whoever else uses the same material.
    const std::vector<Held<Material>>& GetMaterials() const { return materials; }
    void SetMaterials(std::vector<Held<Material>> values) { materials = std::move(values); }
    Held<Material> GetMaterial(size_t part = 0) const;
    void SetMaterial(Held<Material> material);
    /// This renderer's own copy, made on first use.
    Held<Material> GetOwnMaterial();

    /// Among transparent objects of one render queue: lower ones first, whatever their distance.
    int GetSortingOrder() const { return sortingOrder; }
    void SetSortingOrder(int value) { sortingOrder = value; }

    virtual size_t GetPartCount() const { return 1; }
    /// Null: the part is not drawn.
    virtual Material* GetPartMaterial(size_t part) const;
    /// Geometry only: the pass is selected, with GetMatrix() as the way to the world.
    virtual void DrawPart(size_t part) = 0;
    virtual Matrix4 GetMatrix() const;
    /// In the space of GetMatrix(). Nothing: it is drawn wherever the camera looks.
    virtual std::optional<Mesh::Bounds> GetBounds() { return std::nullopt; }

    /// All that exist, on or off.
    static std::span<Renderer* const> All();
    uint64_t GetSerial() const { return serial; }

private:
    std::vector<Held<Material>> materials;
    Ref<Material> ownMaterial;
    int sortingOrder = 0;
    size_t place = 0; // in All()
    uint64_t serial = 0;
};

} // namespace Engine
