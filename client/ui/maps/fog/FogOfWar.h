#pragma once

#include "client/ui/maps/fog/FogComputation.h"
#include "engine/core/Asset.h"
#include "engine/core/Ref.h"

#include <future>

namespace Engine
{
class Node;
class RenderTexture;
class Texture2D;
} // namespace Engine

namespace Client
{

/// The plane of the world that the grid lies in.
enum class FogAlignment
{
    Horizontal, // x and z
    Vertical    // x and y
};

/// Somebody who sees, for a faction.
struct Revealer
{
    float VisionRange = 6; // in cells
    int Faction = 0;
    float UpVision = 0; // how much higher a cell may be and not block
    Engine::Ref<Engine::Node> RevealerObject;
};

struct Faction
{
    std::vector<std::shared_ptr<Revealer>> FogOfWarRevealer;
    std::vector<Engine::Vector3> FogOfWarRevealerPositions;
    FogCells FogOfWarMapData;                                                       // as it was computed last
    std::shared_ptr<FogCells> FogOfWarMapDataBuffer = std::make_shared<FogCells>(); // is computed
    Engine::Held<Engine::Texture2D> FogTexture;
    Engine::Held<Engine::RenderTexture> BluredRenderTexture;
};

/// What is known of the secret area: for each faction a grid of cells that clear up where it has been and
/// can see. See FogComputation for what a cell holds, and FogOfWarManager for who turns it.
///
/// Everything here belongs to the main thread. A worker has copies, and the buffers until it is done.
class FogOfWar
{
public:
    /// The map in units of the interface. Its grid hangs below its place, to the right.
    static constexpr float MapWidth = 4443;
    static constexpr float MapHeight = 2500;

    static inline FogAlignment fogAlignment = FogAlignment::Horizontal;
    static inline std::vector<std::shared_ptr<Faction>> Factions;
    static inline std::vector<Engine::Ref<Engine::Node>> FogOfWarVisionBlocker;
    static inline std::vector<Engine::Vector3> FogOfWarVisionBlockerPositions; // in cells
    static inline float MainThreadDeltaTime = 0;
    static inline int LevelWidth = 0; // in cells
    static inline int LevelHeight = 0;
    static inline int RevealFaction = 0; // the one whose fog is shown
    static inline Engine::Color RevealOpacities{1, 1, 0, 1};
    static inline bool ShowBlocker = false;
    static inline Engine::Vector3 mapCurrentWorldPos;
    static inline Engine::Vector3 mapOriginalWorldPos;
    static inline float UIToWorldRatio = 1;
    static inline int FI = 0; // whose cells CalculateFOV clears
    // From where CalculateFOV looked last, and how far. CastLight goes on from there.
    static inline int StartX = 0;
    static inline int StartY = 0;
    static inline float VisionRange = 0;
    static inline bool UpdateAllFactions = true; // scripts know it; all always are

    static void RegisterRevealer(const std::shared_ptr<Revealer>& revealer);
    /// All of its object's.
    static void UnRegisterRevealer(const std::shared_ptr<Revealer>& revealer);
    static bool IsRegistered(const Revealer& revealer);
    static void RegisterVisionBlocker(Engine::Node* object);
    static void UnRegisterVisionBlocker(Engine::Node* object);
    static std::vector<std::shared_ptr<Revealer>> GetRevealers(int faction);

    static void InitializeFogOfWar(int width, int height);
    static FogCells GetFogMapData(int faction);
    static void SetFogMapData(int faction, const FogCells& data);
    static void SetResistenceMapData(const FogCells& data);
    static const FogCells& GetResistenceMapData() { return *resistance; }

    /// Where everybody is.
    static void PrepareThread();
    static void PrepareDynamicBlockers();
    /// The whole turn at once.
    static void RevealFog(float revealSpeed, float coverSpeed);
    static void ResetFog(float revealSpeed, float coverSpeed);
    /// What is seen from a place of the world, or from a cell.
    static void CalculateFOV(float x, float y, float visionRange, float upVision);
    static void CalculateFOV(int x, int y, float visionRange, float upVision);
    /// One octant, from a row on and between two slopes.
    static void CastLight(int row, float start, float end, int xx, int xy, int yx, int yy, int startCell,
                          float upVision);
    static bool IsBlocked(int cell, int startCell, float upVision);
    static float CalculateVisionRange(float dx, float dy) { return std::hypot(dx, dy); }
    static float Remap(float value, float from1, float to1, float from2, float to2);
    /// Seen at this moment.
    static bool IsPositionRevealedByFaction(Engine::Vector3 position, int faction);

    // For the manager.
    /// On a worker; false while the last one is at it.
    static bool StartWorker(float revealSpeed, float coverSpeed);
    static bool IsWorkerBusy() { return isWorkerBusy; }
    /// Waits for it, and drops what it has to say.
    static void EndWorker();
    /// What was computed last becomes what is known.
    static void Publish();
    static void RemoveFaction(int index);

private:
    static Faction* Find(int faction);
    static FogComputation Prepare();
    static FogComputation::Look MakeLook(float x, float y, float visionRange, float upVision);
    static Engine::Vector2 ToPlane(Engine::Vector3 position);
    static FogCells& GetOwnResistance();
    static void WaitForWorker();

    static inline std::shared_ptr<FogCells> resistance = std::make_shared<FogCells>();
    static inline std::shared_future<void> worker;
    static inline bool isWorkerBusy = false;
    static inline int workers = 0; // names the one at work
};

} // namespace Client
