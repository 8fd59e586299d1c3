#pragma once

namespace Client
{

/// A pool that is filled before a battle starts. Each one is a static object beside the class that it keeps.
class BattlePool
{
public:
    /// Before which battles.
    enum class Wanted
    {
        Always,
        OnDevice // that it simulates
    };

    explicit BattlePool(size_t preload, Wanted wanted = Wanted::Always);
    BattlePool(const BattlePool&) = delete;

    /// Empties it and makes so many new ones.
    virtual void Preload(size_t count) = 0;
    virtual void Clear() = 0;

    static void PreloadAll(bool isOnDevice);
    static void ClearAll();

protected:
    ~BattlePool() = default;

private:
    size_t preload;
    Wanted wanted;
};

} // namespace Client
