#pragma once

#include "engine/core/Ref.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/Renderer.h"

namespace TavRender
{

/// Renderers that are drawn once more, each in a slot whose number is its id. A slot is free again once its
/// renderer is removed or gone.
template <class Extra> class CasterRegistry
{
public:
    static constexpr int SlotCount = 128;

    struct Slot : Extra
    {
        Engine::Ref<Engine::Renderer> renderer;
        Engine::Held<Engine::Material> material; // stays for whoever takes the slot next
        int subMeshCount = 1;
    };

    /// Null when the renderer is transparent or all slots are taken.
    Slot* Add(Engine::Renderer& renderer);
    int GetId(const Slot& slot) const { return static_cast<int>(&slot - slots.data()); }
    /// Null when there is none of that number.
    Slot* Find(int id) { return id >= 0 && id < SlotCount ? &slots[static_cast<size_t>(id)] : nullptr; }
    void Remove(int id)
    {
        if (Slot* slot = Find(id))
        {
            slot->renderer = nullptr;
            isChanged = true;
        }
    }
    void RemoveAll()
    {
        for (Slot& slot : slots)
        {
            slot.renderer = nullptr;
        }
        isChanged = true;
    }

    template <class Function> void ForEach(Function&& function)
    {
        for (Slot& slot : slots)
        {
            if (slot.renderer)
            {
                function(slot);
            }
        }
    }
    bool HasAny() const
    {
        return std::any_of(slots.begin(), slots.end(),
                           [](const Slot& slot) { return static_cast<bool>(slot.renderer); });
    }
    /// True once after each change; all that are there have their materials then.
    bool TakeChange(const char* shader);

private:
    std::array<Slot, SlotCount> slots;
    bool isChanged = false;
};

/// Transparent ones have no outline to draw.
bool HasOutline(const Engine::Renderer& renderer);
int CountSubMeshes(const Engine::Renderer& renderer);

template <class Extra>
typename CasterRegistry<Extra>::Slot* CasterRegistry<Extra>::Add(Engine::Renderer& renderer)
{
    const auto free =
        std::find_if(slots.begin(), slots.end(), [](const Slot& slot) { return !slot.renderer; });
    if (!HasOutline(renderer) || free == slots.end())
    {
        return nullptr;
    }
    free->renderer = renderer;
    free->subMeshCount = CountSubMeshes(renderer);
    isChanged = true;
    return &*free;
}

template <class Extra> bool CasterRegistry<Extra>::TakeChange(const char* shader)
{
    if (!std::exchange(isChanged, false))
    {
        return false;
    }
    ForEach(
        [shader](Slot& slot)
        {
            if (!slot.material)
            {
                slot.material = Engine::MakeAsset<Engine::Material>(shader, shader);
            }
        });
    return true;
}

} // namespace TavRender
