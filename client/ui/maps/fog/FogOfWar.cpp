/*
 * Keeps the shared state of the fog for all factions and turns it into runs of FogComputation.
 * PrepareThread copies the positions of revealers and blockers, PrepareDynamicBlockers writes the
 * blockers into the resistance map, and Prepare gathers both into a turn, which RevealFog runs at
 * once and StartWorker in the background. A turn writes to each faction's FogOfWarMapDataBuffer;
 * Publish copies that to FogOfWarMapData, which the questions read. Methods that write to a buffer
 * on the calling thread wait for the worker first.
 */
#include "client/ui/maps/fog/FogOfWar.h"
#include "engine/core/Background.h"
#include "engine/core/Describe.h"
#include "engine/core/Log.h"
#include "engine/core/Rounding.h"
#include "engine/core/Text.h"
#include "engine/graphics/RenderTexture.h"
#include "engine/graphics/Texture2D.h"
#include "engine/scene/Node.h"

namespace Client
{

using Engine::Node;
using Engine::Vector3;

namespace
{

constexpr Engine::Color openGround{0, 0, 0, 1};

int ToCell(float value)
{
    // Rounds down and not toward zero: -0.5 must become cell -1, outside the grid, and not cell 0.
    return Engine::ToInt(std::floor(value));
}

} // namespace

// Null for an index outside the list, -1 included; the callers take that as a faction that does
// not exist.
Faction* FogOfWar::Find(int faction)
{
    const bool isThere = faction >= 0 && static_cast<size_t>(faction) < Factions.size();
    return isThere ? Factions[static_cast<size_t>(faction)].get() : nullptr;
}

// Who sees, and who is in the way

void FogOfWar::RegisterRevealer(const std::shared_ptr<Revealer>& revealer)
{
    if (Faction* const faction = Find(revealer->Faction))
    {
        faction->FogOfWarRevealer.push_back(revealer);
        // Both lists are read with the same index, so they must grow and shrink together;
        // PrepareThread fills in the real position.
        faction->FogOfWarRevealerPositions.emplace_back(0);
        return;
    }
    Engine::Log::Warning(Engine::Concat("[FoW] Could not Register Revealer Faction <", revealer->Faction,
                                        "> because this Faction does not exist!"));
}

void FogOfWar::UnRegisterRevealer(const std::shared_ptr<Revealer>& revealer)
{
    // Searches the faction the revealer names now, so its Faction must still be the one it was
    // registered under.
    Faction* const faction = Find(revealer->Faction);
    if (faction == nullptr)
    {
        Engine::Log::Warning(Engine::Concat("[FoW] Could not unregister Revealer, becasue Faction ",
                                            revealer->Faction, " does not exist"));
        return;
    }
    auto& revealers = faction->FogOfWarRevealer;
    // Runs backwards, so that an erase does not shift entries still to be looked at.
    for (size_t i = revealers.size(); i-- > 0;)
    {
        // The same node is enough: another Revealer made for it is removed as well.
        if (revealers[i] == revealer || revealers[i]->RevealerObject == revealer->RevealerObject)
        {
            revealers.erase(revealers.begin() + static_cast<ptrdiff_t>(i));
            faction->FogOfWarRevealerPositions.erase(faction->FogOfWarRevealerPositions.begin() +
                                                     static_cast<ptrdiff_t>(i));
        }
    }
}

bool FogOfWar::IsRegistered(const Revealer& revealer)
{
    const Faction* const faction = Find(revealer.Faction);
    // Goes by the identity of the Revealer alone, whereas unregistering also accepts one with the
    // same node.
    return faction != nullptr && std::ranges::any_of(faction->FogOfWarRevealer, [&](const auto& known)
                                                     { return known.get() == &revealer; });
}

void FogOfWar::RegisterVisionBlocker(Node* object)
{
    // Duplicates are not filtered: an object registered twice is listed twice, and unregistering
    // it once removes both.
    FogOfWarVisionBlocker.emplace_back(object);
    FogOfWarVisionBlockerPositions.emplace_back(0);
}

void FogOfWar::UnRegisterVisionBlocker(Node* object)
{
    for (size_t i = FogOfWarVisionBlocker.size(); i-- > 0;)
    {
        if (FogOfWarVisionBlocker[i] == object)
        {
            FogOfWarVisionBlocker.erase(FogOfWarVisionBlocker.begin() + static_cast<ptrdiff_t>(i));
            FogOfWarVisionBlockerPositions.erase(FogOfWarVisionBlockerPositions.begin() +
                                                 static_cast<ptrdiff_t>(i));
        }
    }
}

// Returns a copy of the list, so a caller may unregister while going through it; the revealers in
// it are shared.
std::vector<std::shared_ptr<Revealer>> FogOfWar::GetRevealers(int faction)
{
    const Faction* const found = Find(faction);
    return found != nullptr ? found->FogOfWarRevealer : std::vector<std::shared_ptr<Revealer>>();
}

// The grid

void FogOfWar::InitializeFogOfWar(int width, int height)
{
    // A negative size becomes 0, since the casts to size_t further down would make it huge. The
    // cells of the factions are not resized here.
    LevelWidth = std::max(width, 0);
    LevelHeight = std::max(height, 0);
}

FogCells FogOfWar::GetFogMapData(int faction)
{
    const Faction* const found = Find(faction);
    return found != nullptr ? found->FogOfWarMapData : FogCells();
}

void FogOfWar::SetFogMapData(int faction, const FogCells& data)
{
    if (Faction* const found = Find(faction))
    {
        WaitForWorker(); // whose result must not replace this
        // The map keeps its size whatever the data brings: of 4 cells, 3 given ones leave the last
        // at zero, and a fifth is dropped. The buffer gets the same cells, or the next Publish
        // would bring the old ones back.
        const size_t size = found->FogOfWarMapData.size();
        found->FogOfWarMapData = data;
        found->FogOfWarMapData.resize(size, {0, 0, 0, 0});
        *found->FogOfWarMapDataBuffer = found->FogOfWarMapData;
    }
}

void FogOfWar::SetResistenceMapData(const FogCells& data)
{
    resistance = std::make_shared<FogCells>(data); // a worker may still have the old one
}

// Copies the map before a change if somebody else holds it, as a turn on the worker may be reading
// it; a sole owner changes it in place.
FogCells& FogOfWar::GetOwnResistance()
{
    if (resistance.use_count() > 1)
    {
        resistance = std::make_shared<FogCells>(*resistance);
    }
    return *resistance;
}

// A turn

Engine::Vector2 FogOfWar::ToPlane(Vector3 position)
{
    return {position.x, fogAlignment == FogAlignment::Horizontal ? position.z : position.y};
}

// Reads the nodes here so that a turn needs only plain positions. An entry whose node is gone
// keeps its last position, and a revealer goes on seeing from there until it is unregistered.
void FogOfWar::PrepareThread()
{
    for (const auto& faction : Factions)
    {
        for (size_t i = 0; i < faction->FogOfWarRevealer.size(); ++i)
        {
            if (const auto& object = faction->FogOfWarRevealer[i]->RevealerObject)
            {
                faction->FogOfWarRevealerPositions[i] = object->GetPosition();
            }
        }
    }
    for (size_t i = 0; i < FogOfWarVisionBlocker.size(); ++i)
    {
        if (FogOfWarVisionBlocker[i])
        {
            FogOfWarVisionBlockerPositions[i] = FogOfWarVisionBlocker[i]->GetPosition();
        }
    }
}

void FogOfWar::PrepareDynamicBlockers()
{
    const auto isBlocked = [](const Engine::Color& cell) { return cell.b != 0; };
    // The second test matters after the last blocker has left: its mark is still in the map and
    // has to be cleared once.
    if (FogOfWarVisionBlockerPositions.empty() && std::ranges::none_of(*resistance, isBlocked))
    {
        return;
    }
    FogCells& cells = GetOwnResistance();
    // Only ever grows the map. New cells need zone 1, because a zone of 0 would block the sight
    // from any other zone.
    cells.resize(std::max(cells.size(), static_cast<size_t>(LevelWidth) * static_cast<size_t>(LevelHeight)),
                 openGround);
    for (Engine::Color& cell : cells)
    {
        cell.b = 0;
    }
    for (const Vector3& position : FogOfWarVisionBlockerPositions)
    {
        const Engine::Vector2 place = ToPlane(position);
        const int x = ToCell(place.x);
        const int y = ToCell(place.y);
        if (x >= 0 && x < LevelWidth && y >= 0 && y < LevelHeight)
        {
            cells[static_cast<size_t>(x + y * LevelWidth)].b = 1;
        }
    }
}

// Turns a place in the world into a cell by its share of the map's size in the world. The map's
// position is its upper left corner, so y offsets are negative and LevelHeight lifts them into the
// grid: on a map 10 wide and high with 100 by 100 cells, an offset of 2.5, -2.5 gives cell 25, 75.
FogComputation::Look FogOfWar::MakeLook(float x, float y, float visionRange, float upVision)
{
    const auto width = static_cast<float>(LevelWidth);
    const auto height = static_cast<float>(LevelHeight);
    return {ToCell((x - mapCurrentWorldPos.x) / (UIToWorldRatio * MapWidth) * width),
            ToCell((y - mapCurrentWorldPos.y) / (UIToWorldRatio * MapHeight) * height) + LevelHeight,
            visionRange, upVision};
}

/// All that a turn needs, as it is now.
FogComputation FogOfWar::Prepare()
{
    // The resistance map is shared and not copied, which is why it is replaced, never edited,
    // while a turn holds it.
    FogComputation turn{.width = LevelWidth,
                        .height = LevelHeight,
                        .resistance = resistance,
                        .showsBlockers = ShowBlocker,
                        .opacities = RevealOpacities,
                        .frameTime = MainThreadDeltaTime,
                        .layers = {}};
    for (size_t i = 0; i < Factions.size(); ++i)
    {
        const Faction& faction = *Factions[i];
        // Shares ownership of the buffer, so the cells outlive a faction that is removed while the
        // turn runs.
        FogComputation::Layer layer{faction.FogOfWarMapDataBuffer, {}};
        for (size_t k = 0; k < faction.FogOfWarRevealer.size(); ++k)
        {
            const Revealer& revealer = *faction.FogOfWarRevealer[k];
            const Engine::Vector2 place = ToPlane(faction.FogOfWarRevealerPositions[k]);
            // Compares with the Faction of this moment: a revealer whose number changed sees for
            // nobody, while -1 sees for the faction that lists it.
            if (revealer.Faction == static_cast<int>(i) || revealer.Faction == -1)
            {
                layer.looks.push_back(MakeLook(place.x, place.y, revealer.VisionRange, revealer.UpVision));
            }
        }
        turn.layers.push_back(std::move(layer));
    }
    return turn;
}

// A whole turn on the calling thread, with its result published at once.
void FogOfWar::RevealFog(float revealSpeed, float coverSpeed)
{
    WaitForWorker();
    Prepare().Run(revealSpeed, coverSpeed);
    Publish();
}

// Fades without looking around, so cells in sight drop from 1 to 0.5. This happens in the buffers;
// a later Publish carries it to the maps that are read.
void FogOfWar::ResetFog(float revealSpeed, float coverSpeed)
{
    WaitForWorker();
    const FogComputation turn = Prepare();
    for (const auto& layer : turn.layers)
    {
        turn.Fade(*layer.cells, revealSpeed, coverSpeed);
    }
}

void FogOfWar::CalculateFOV(float x, float y, float visionRange, float upVision)
{
    // Takes a place in the world, already on the plane of the fog, where the other overload takes
    // a cell.
    const FogComputation::Look look = MakeLook(x, y, visionRange, upVision);
    CalculateFOV(look.x, look.y, visionRange, upVision);
}

void FogOfWar::CalculateFOV(int x, int y, float visionRange, float upVision)
{
    // Kept because CastLight takes its origin and range from here; the faction for both comes from
    // FI.
    StartX = x;
    StartY = y;
    VisionRange = visionRange;
    if (const Faction* const faction = Find(FI))
    {
        WaitForWorker();
        // Adds to what the buffer already shows, without fading first and without publishing.
        Prepare().LookAround(*faction->FogOfWarMapDataBuffer, {x, y, visionRange, upVision});
    }
}

void FogOfWar::CastLight(int row, float start, float end, int xx, int xy, int yx, int yy, int startCell,
                         float upVision)
{
    const auto isStep = [](int value) { return value >= -1 && value <= 1; };
    const bool isInside = StartX >= 0 && StartX < LevelWidth && StartY >= 0 && StartY < LevelHeight;
    // Scripts can call this directly. A bad row or factor throws even when no faction is there to
    // be lit, whereas a start outside the grid is passed over quietly.
    if (row < 1 || !isStep(xx) || !isStep(xy) || !isStep(yx) || !isStep(yy))
    {
        throw std::invalid_argument("light is cast from row 1 on, along ways of -1, 0 and 1");
    }
    if (const Faction* const faction = Find(FI); faction != nullptr && isInside)
    {
        WaitForWorker();
        // startCell becomes the look's eye: height and zone are taken from it, while the light
        // spreads from StartX, StartY.
        Prepare().CastLight(*faction->FogOfWarMapDataBuffer,
                            {StartX, StartY, VisionRange, upVision, startCell}, row, start, end,
                            {xx, xy, yx, yy});
    }
}

bool FogOfWar::IsBlocked(int cell, int startCell, float upVision)
{
    // Gathers a whole turn, with the looks of all factions, for a single answer, so it is costly
    // in a loop.
    return Prepare().IsBlocked(cell, startCell, upVision);
}

// Does not wait by itself, so it must not run while a worker is still writing to the buffers.
void FogOfWar::Publish()
{
    for (const auto& faction : Factions)
    {
        faction->FogOfWarMapData = *faction->FogOfWarMapDataBuffer;
    }
}

// The worker

bool FogOfWar::StartWorker(float revealSpeed, float coverSpeed)
{
    // One turn at a time: false means that nothing was started. The flag falls when the done
    // callback runs or in EndWorker, not at the moment the cells are finished.
    if (isWorkerBusy)
    {
        return false;
    }
    // Shared, because a promise cannot be copied, while a callable that holds a pointer to it can.
    const auto finished = std::make_shared<std::promise<void>>();
    worker = finished->get_future().share();
    isWorkerBusy = true;
    // Prepare runs here, on the calling thread, so the worker gets a snapshot and does not touch
    // the nodes or lists.
    const auto work = [turn = Prepare(), revealSpeed, coverSpeed, finished]
    {
        turn.Run(revealSpeed, coverSpeed);
        finished->set_value();
    };
    // The number tells whether this turn is still the latest. If EndWorker raised the count from 5
    // to 6 meanwhile, the callback of turn 5 leaves the flag alone, which may by then belong to a
    // newer turn.
    const auto done = [number = ++workers]
    {
        if (number == workers)
        {
            isWorkerBusy = false;
        }
    };
    Engine::Background::Run(work, done);
    return true;
}

/// Before anything that it has its hands on is changed.
void FogOfWar::WaitForWorker()
{
    // Not valid before the first start; after a finished turn the wait returns at once.
    if (worker.valid())
    {
        worker.wait();
    }
}

void FogOfWar::RemoveFaction(int index)
{
    // The last faction cannot be removed, so the upper bound for RevealFaction below is at least
    // 0.
    if (Find(index) != nullptr && Factions.size() > 1)
    {
        Factions.erase(Factions.begin() + index);
        // Pulled back into the list: with three factions and RevealFaction 2, it becomes 1.
        RevealFaction = std::min(RevealFaction, static_cast<int>(Factions.size()) - 1);
    }
}

// Waits for the work to finish, then raises the count so that a callback still on its way has no
// effect. The cells stay in the buffers unpublished.
void FogOfWar::EndWorker()
{
    WaitForWorker();
    isWorkerBusy = false;
    ++workers;
}

// Questions

float FogOfWar::Remap(float value, float from1, float to1, float from2, float to2)
{
    // 5 from 0..10 to 0..100 gives 50. Nothing is clamped, so 15 gives 150, and from1 must differ
    // from to1.
    return (value - from1) * (to2 - from2) / (to1 - from1) + from2;
}

// Answers from the published map, so a turn still in the buffer does not count yet. A cell seen
// before, with 0.5, is not revealed.
bool FogOfWar::IsPositionRevealedByFaction(Vector3 position, int faction)
{
    const Faction* const found = Find(faction);
    if (found == nullptr)
    {
        Engine::Log::Warning(Engine::Concat("[FoW] Tested faction ", faction, "does not exist!"));
        return false;
    }
    const Engine::Vector2 place = ToPlane(position);
    // Only the cell is wanted, so range and height are 0.
    const auto cell = MakeLook(place.x, place.y, 0, 0);
    // May be meaningless for a cell outside the grid; the tests below come first and keep it from
    // being used. The size is tested too, as the map need not match the grid.
    const auto index = static_cast<size_t>(cell.x + cell.y * LevelWidth);
    return cell.x >= 0 && cell.x < LevelWidth && cell.y >= 0 && cell.y < LevelHeight &&
           index < found->FogOfWarMapData.size() && found->FogOfWarMapData[index].r == 1;
}

} // namespace Client

DESCRIBE_ENUM(Client::FogAlignment, Horizontal, Vertical)

DESCRIBE(Client::Revealer)
{
    Field("VisionRange", &Self::VisionRange);
    Field("Faction", &Self::Faction);
    Field("UpVision", &Self::UpVision);
    Field("RevealerObject", &Self::RevealerObject);
}

DESCRIBE(Client::Faction)
{
    Field("FogOfWarRevealer", &Self::FogOfWarRevealer);
    Field("FogOfWarRevealerPositions", &Self::FogOfWarRevealerPositions);
    Field("FogOfWarMapData", &Self::FogOfWarMapData);
    Field("FogTexture", &Self::FogTexture);
    Field("BluredRenderTexture", &Self::BluredRenderTexture);
}

DESCRIBE(Client::FogOfWar)
{
    Static("fogAlignment", &Self::fogAlignment);
    Static("Factions", &Self::Factions);
    Static("FogOfWarVisionBlocker", &Self::FogOfWarVisionBlocker);
    Static("FogOfWarVisionBlockerPositions", &Self::FogOfWarVisionBlockerPositions);
    Static("MainThreadDeltaTime", &Self::MainThreadDeltaTime);
    Static("LevelWidth", &Self::LevelWidth);
    Static("LevelHeight", &Self::LevelHeight);
    Static("RevealFaction", &Self::RevealFaction);
    Static("RevealOpacities", &Self::RevealOpacities);
    Static("ShowBlocker", &Self::ShowBlocker);
    Static("mapCurrentWorldPos", &Self::mapCurrentWorldPos);
    Static("mapOriginalWorldPos", &Self::mapOriginalWorldPos);
    Static("UIToWorldRatio", &Self::UIToWorldRatio);
    Static("FI", &Self::FI);
    Static("StartX", &Self::StartX);
    Static("StartY", &Self::StartY);
    Static("VisionRange", &Self::VisionRange);
    Static("UpdateAllFactions", &Self::UpdateAllFactions);
    StaticProperty("ResistenceMapData", &Self::GetResistenceMapData, &Self::SetResistenceMapData);
    Static("CastLight", &Self::CastLight);
    using Revealer = std::shared_ptr<Client::Revealer>;
    // A null from a script is dropped here, because the method itself reads the revealer's Faction
    // without asking.
    Static(
        "RegisterRevealer",
        +[](const Revealer& revealer)
        {
            if (revealer)
            {
                Self::RegisterRevealer(revealer);
            }
        });
    Static(
        "UnRegisterRevealer",
        +[](const Revealer& revealer)
        {
            if (revealer)
            {
                Self::UnRegisterRevealer(revealer);
            }
        });
    Static("RegisterVisionBlocker", &Self::RegisterVisionBlocker);
    Static("UnRegisterVisionBlocker", &Self::UnRegisterVisionBlocker);
    Static("GetRevealers", &Self::GetRevealers);
    Static("GetFogMapData", &Self::GetFogMapData);
    Static("SetFogMapData", &Self::SetFogMapData);
    Static("SetResistenceMapData", &Self::SetResistenceMapData);
    Static("InitializeFogOfWar", &Self::InitializeFogOfWar);
    Static("PrepareThread", &Self::PrepareThread);
    Static("PrepareDynamicBlockers", &Self::PrepareDynamicBlockers);
    Static("ResetFog", &Self::ResetFog);
    Static("RevealFog", &Self::RevealFog);
    // The listed types pick one of the two overloads, which share a name: floats are a place in
    // the world, ints a cell.
    Static<void, float, float, float, float>("CalculateFOV", &Self::CalculateFOV);
    Static<void, int, int, float, float>("CalculateFOV", &Self::CalculateFOV);
    Static("IsBlocked", &Self::IsBlocked);
    Static("CalculateVisionRange", &Self::CalculateVisionRange);
    Static("Remap", &Self::Remap);
    Static("IsPositionRevealedByFaction", &Self::IsPositionRevealedByFaction);
}
