#pragma once

namespace Client
{

/// A pool that is filled before a battle starts. Each one is a static object beside the class that it keeps.
class BattlePool
{
public:
    /// `preload` things are made before a battle that `isWanted` wants (none: every battle).
    explicit BattlePool(size_t preload, bool (*isWanted)() = nullptr);
    BattlePool(const BattlePool&) = delete;

    /// Empties it and makes so many new ones.
    virtual void Preload(size_t count) = 0;
    virtual void Clear() = 0;

    static void PreloadAll();
    static void ClearAll();

protected:
    ~BattlePool() = default;

private:
    size_t preload;
    bool (*isWanted)();
};

} // namespace Client
