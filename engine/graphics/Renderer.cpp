/*
 * Keeps a list of all living renderers and the materials of each one's parts. The constructor and
 * destructor enter and remove the object in one shared vector, which All() exposes directly, so a
 * span from it holds only until a renderer is made or destroyed.
 */
#include "engine/graphics/Renderer.h"
#include "engine/core/Describe.h"
#include "engine/graphics/Material.h"
#include "engine/scene/Node.h"

namespace Engine
{

namespace
{

std::vector<Renderer*>& GetRenderers()
{
    static std::vector<Renderer*> renderers;
    return renderers;
}

uint64_t lastSerial = 0;

} // namespace

Renderer::Renderer() : place(GetRenderers().size()), serial(++lastSerial)
{
    GetRenderers().push_back(this);
}

Renderer::~Renderer()
{
    auto& all = GetRenderers();
    // The last renderer fills the gap, so removal needs no search and does not keep the order.
    // With A, B, C, destroying A leaves C, B, and C's place becomes 0.
    all[place] = all.back();
    all[place]->place = place;
    all.pop_back();
}

std::span<Renderer* const> Renderer::All()
{
    return GetRenderers();
}

Held<Material> Renderer::GetMaterial(size_t part) const
{
    return part < materials.size() ? materials[part] : nullptr;
}

void Renderer::SetMaterial(Held<Material> material)
{
    materials.resize(std::max<size_t>(materials.size(), 1));
    materials[0] = std::move(material);
}

Held<Material> Renderer::GetOwnMaterial()
{
    const Held<Material> current = GetMaterial();
    // A copy already in slot 0 is kept; once SetMaterial puts another material there, the next
    // call copies that one.
    if (current && ownMaterial != current.Get())
    {
        const auto copy = std::make_shared<Material>(*current);
        ownMaterial = copy.get();
        SetMaterial(copy);
    }
    return GetMaterial();
}

Material* Renderer::GetPartMaterial(size_t part) const
{
    return part < materials.size() ? materials[part].Get() : nullptr;
}

Matrix4 Renderer::GetMatrix() const
{
    return GetNode().GetMatrix();
}

} // namespace Engine

DESCRIBE(Engine::Renderer, Engine::Component)
{
    Stored("sharedMaterials", &Self::GetMaterials, &Self::SetMaterials);
    Property(
        "sharedMaterial", +[](Self& self) { return self.GetMaterial(); }, &Self::SetMaterial);
    Property("material", &Self::GetOwnMaterial, &Self::SetMaterial);
    Stored("sortingOrder", &Self::GetSortingOrder, &Self::SetSortingOrder);
}
