#pragma once

#include "engine/core/Object.h"

namespace Engine
{

/// Base of what is loaded from content and shared by its users: textures, sounds, atlases, templates.
class Asset : public Object, public std::enable_shared_from_this<Asset>
{
public:
    const std::string& GetName() const { return name; }
    void SetName(std::string value) { name = std::move(value); }

    /// Called once it can be found under its path: it finds the assets that it refers to, of which one may
    /// refer back to it.
    virtual void Resolve() {}
    /// Every Held and Ref to it reads null from now on; its memory goes with the last Held.
    virtual void Unload() { EndLife(); }
    /// Bytes that a script's collector doesn't see.
    virtual size_t GetWeight() const { return 0; }

private:
    std::string name;
};

/// Holds an asset: it stays in memory while held, and reads null once it was unloaded with its bundle.
template <class T> class Held
{
public:
    Held() = default;
    Held(std::nullptr_t) {}
    Held(std::shared_ptr<T> asset) : asset(std::move(asset)) {}
    template <class U>
    requires std::is_convertible_v<U*, T*> Held(const Held<U>& other) : asset(other.Share()) {}

    T* Get() const { return asset && asset->IsAlive() ? asset.get() : nullptr; }
    T* operator->() const { return Need(Get()); }
    T& operator*() const { return *Need(Get()); }
    explicit operator bool() const { return Get() != nullptr; }
    std::shared_ptr<T> Share() const { return Get() ? asset : nullptr; }
    friend bool operator==(const Held& a, const Held& b) { return a.Get() == b.Get(); }
    friend bool operator==(const Held& a, std::nullptr_t) { return !a; }

private:
    std::shared_ptr<T> asset;
};

template <class T, class... Arguments> Held<T> MakeAsset(std::string name, Arguments&&... arguments)
{
    auto asset = std::make_shared<T>(std::forward<Arguments>(arguments)...);
    asset->SetName(std::move(name));
    return Held<T>(std::move(asset));
}

} // namespace Engine
