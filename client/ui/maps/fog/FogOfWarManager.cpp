/*
 * Drives the fog from set-up to screen. InitializeMaps builds the factions with their cells and
 * textures, and OnFrame then has the cells computed, turns them into bytes and uploads them, with
 * a blurred copy if asked for. The grid, the factions and the map's position are static state in
 * FogOfWar, shared with the scripts' controller, so OnFrame does nothing until factions exist. The
 * same conversion between cells and bytes serves the uploads, the resistance map and the saved
 * pictures.
 */
#include "client/ui/maps/fog/FogOfWarManager.h"
#include "client/ui/maps/fog/FogOfWarBlur.h"
#include "engine/core/Describe.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/device/Application.h"
#include "engine/graphics/Display.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/Images.h"
#include "engine/graphics/RenderTexture.h"
#include "engine/graphics/Texture2D.h"
#include "engine/io/Files.h"
#include "engine/physics/Physics.h"
#include "engine/scene/Node.h"
#include "engine/scene/Time.h"

namespace Client
{

using Engine::Color;
using Engine::Graphics;
using Engine::Log;
using Engine::RenderTexture;
using Engine::Texture2D;
using Engine::Vector4;

namespace
{

// Adding a half makes the cast round instead of cutting off: 0.5 gives 127.5 + 0.5 = 128. Values
// outside 0 to 1 are clamped first, as they would not fit a byte.
uint8_t ToByte(float value)
{
    return static_cast<uint8_t>(Engine::Clamp01(value) * 255 + 0.5f);
}

// Reads four bytes from the pointer, so the caller must have checked that they are there. The way
// back is not exact: 0.5 was stored as 128 and returns as about 0.502.
Color ToColor(const uint8_t* pixel)
{
    constexpr float whole = 255;
    return {static_cast<float>(pixel[0]) / whole, static_cast<float>(pixel[1]) / whole,
            static_cast<float>(pixel[2]) / whole, static_cast<float>(pixel[3]) / whole};
}

// Appends four bytes a cell, in the order r, g, b, a, and keeps what is already there. SaveFogMaps
// relies on that to put several factions into one image; UploadFaction clears its buffer first.
void AddBytes(std::vector<uint8_t>& bytes, const FogCells& cells)
{
    const size_t start = bytes.size();
    bytes.resize(start + cells.size() * 4);
    uint8_t* byte = bytes.data() + start;
    for (const Color& cell : cells)
    {
        for (const float part : {cell.r, cell.g, cell.b, cell.a})
        {
            *byte++ = ToByte(part);
        }
    }
}

std::optional<std::filesystem::path> GetSave(const std::string& name)
{
    return Engine::Files::Inside(Engine::Application::persistentFolder / "Saves", name + ".png");
}

} // namespace

void FogOfWarManager::OnEnabled()
{
    const Engine::Node* const root = Engine::Node::Find("camera_ui");
    FogOfWar::UIToWorldRatio = root != nullptr ? root->GetScale().x : 1;
    FogOfWar::fogAlignment = fogAlignment;
}

void FogOfWarManager::OnDestroyed()
{
    // Waits for a computation still under way, so that none goes on after the manager is gone.
    FogOfWar::EndWorker();
}

// Set-up

void FogOfWarManager::InitializeMaps()
{
    // The worker uses the factions' buffers, so it has to end before they are thrown away. The
    // grid size is set next because AddFaction reads it from FogOfWar and not from this component.
    FogOfWar::EndWorker();
    FogOfWar::InitializeFogOfWar(LevelWidth, LevelHeight);
    FogOfWar::RevealOpacities = RevealOpacities;
    FogOfWar::Factions.clear();
    for (int i = 0; i < FactionCount; ++i)
    {
        AddFaction();
    }
    SetResistenceMap();
    ShowFaction(FogOfWar::RevealFaction);
    Graphics::Globals().SetFloat("_LevelWidth", static_cast<float>(FogOfWar::LevelWidth));
    Graphics::Globals().SetFloat("_LevelHeight", static_cast<float>(FogOfWar::LevelHeight));
}

void FogOfWarManager::AddFaction()
{
    // Both sides are widened before they are multiplied, so the product is not limited to the
    // range of int. A level without width or height has no cells, yet its textures still measure
    // at least 1 by 1.
    const auto size = static_cast<size_t>(FogOfWar::LevelWidth) * static_cast<size_t>(FogOfWar::LevelHeight);
    const int width = std::max(FogOfWar::LevelWidth, 1);
    const int height = std::max(FogOfWar::LevelHeight, 1);
    const auto faction = std::make_shared<Faction>();
    // Cells start with nothing but their blue part set. The buffer gets a copy, so both grids
    // begin with the same size and content.
    faction->FogOfWarMapData.assign(size, {0, RevealOpacities.b, 0, 0});
    *faction->FogOfWarMapDataBuffer = faction->FogOfWarMapData;
    faction->FogTexture = Engine::MakeAsset<Texture2D>("Fog", width, height);
    faction->FogTexture->SetFilter(FogTextureFilterMode);
    faction->FogTexture->SetWrap(Engine::Texture::Wrap::Clamp);
    // Only the blurred target is finer: a level 128 wide with an UpSample of 2 gets 256 texels
    // across, and its fog texture keeps 128. Values below 1 count as 1.
    const int factor = std::max(UpSample, 1);
    faction->BluredRenderTexture =
        Engine::MakeAsset<RenderTexture>("Blurred fog", factor * width, factor * height, 0);
    faction->BluredRenderTexture->SetFilter(FogTextureFilterMode);
    faction->BluredRenderTexture->SetWrap(Engine::Texture::Wrap::Clamp);
    FogOfWar::Factions.push_back(faction);
}

void FogOfWarManager::RemoveFaction(int index)
{
    Log::Info("Remove!");
    FogOfWar::RemoveFaction(index);
    // The number may now stand for another faction, so its texture is bound anew. If it stands for
    // none, ShowFaction leaves the binding alone.
    ShowFaction(FogOfWar::RevealFaction);
}

// Chooses which texture the shaders read as "_FogOfWar": the plain one or the blurred one. The
// choice is made here and not each frame, so this must be called again after BlurFog changes. A
// number out of range changes nothing.
void FogOfWarManager::ShowFaction(int faction)
{
    if (faction < 0 || static_cast<size_t>(faction) >= FogOfWar::Factions.size())
    {
        return;
    }
    FogOfWar::RevealFaction = faction;
    const Faction& shown = *FogOfWar::Factions[static_cast<size_t>(faction)];
    if (BlurFog == FogQuality::Off)
    {
        Graphics::Globals().SetTexture("_FogOfWar", shown.FogTexture);
        return;
    }
    // A blur component already on the node is preferred, which keeps its settings; otherwise one
    // is added with the defaults.
    if (!fogOfWarBlur)
    {
        auto* const there = Get<FogOfWarBlur>();
        fogOfWarBlur = there != nullptr ? there : &GetNode().Add<FogOfWarBlur>();
    }
    Graphics::Globals().SetTexture("_FogOfWar", shown.BluredRenderTexture);
}

void FogOfWarManager::SetResistenceMap()
{
    if (!Resistence)
    {
        Log::Warning("Resistence map not assigned! Use Fog manually.");
        return;
    }
    const std::vector<uint8_t>& pixels = Resistence->GetPixels();
    FogCells cells;
    cells.reserve(pixels.size() / 4);
    // Adding to i, rather than taking 4 from the size, keeps an empty list from wrapping around.
    // An incomplete pixel at the end is dropped: 10 bytes give 2 cells.
    for (size_t i = 0; i + 4 <= pixels.size(); i += 4)
    {
        cells.push_back(ToColor(&pixels[i]));
    }
    FogOfWar::SetResistenceMapData(cells);
}

Engine::Held<Texture2D> FogOfWarManager::GetResistenceMap()
{
    const FogCells& cells = FogOfWar::GetResistenceMapData();
    // The cells may have been replaced by a map of another size. For 128 by 128 cells the texture
    // must hold 65536 bytes, or null is returned and the texture stays as it was.
    if (!Resistence || cells.size() * 4 != Resistence->GetPixels().size())
    {
        return nullptr;
    }
    std::vector<uint8_t> pixels;
    AddBytes(pixels, cells);
    Resistence->SetPixels(pixels);
    return Resistence;
}

// Replaces only the green part of the resistance cells with the height of the ground, so the other
// parts survive. Without any cells it starts from a black grid of the component's own size.
void FogOfWarManager::AnalyzeTerrain()
{
    FogCells cells = FogOfWar::GetResistenceMapData();
    if (cells.empty())
    {
        Log::Info("ResistenceMapData was not initialized!");
        cells.assign(static_cast<size_t>(std::max(LevelWidth, 0)) *
                         static_cast<size_t>(std::max(LevelHeight, 0)),
                     {0, 0, 0, 1});
    }
    if (cells.empty())
    {
        Log::Info("No Data!");
        return;
    }
    // Starting slightly above the upper height lets a ray still meet ground that lies exactly at
    // it.
    const float top = StartEndHeight.y + 0.1f;
    for (size_t i = 0; i < cells.size(); ++i)
    {
        // Cells lie row by row, one world unit each, and the ray goes down through the middle.
        // With a LevelWidth of 128, cell 130 is x 2 and z 1, so its ray falls at 2.5 and 1.5.
        const auto x = static_cast<float>(i % static_cast<size_t>(LevelWidth));
        const auto z = static_cast<float>(i / static_cast<size_t>(LevelWidth));
        const auto hit = Engine::Physics::Raycast({{x + 0.5f, top, z + 0.5f}, {0, -1, 0}});
        // Heights are scaled to the range of StartEndHeight: between 0 and 10, a hit at 4 gives
        // 0.4. Where nothing is hit the cell counts as lowest.
        cells[i].g = hit ? (hit->point.y - StartEndHeight.x) / (StartEndHeight.y - StartEndHeight.x) : 0;
    }
    FogOfWar::SetResistenceMapData(cells);
}

// Each frame

void FogOfWarManager::TellShaders() const
{
    const Engine::Vector3 place = FogOfWar::mapCurrentWorldPos;
    const Engine::Vector3 way = place - FogOfWar::mapOriginalWorldPos;
    const float ratio = FogOfWar::UIToWorldRatio;
    auto& globals = Graphics::Globals();
    globals.SetVector("_LevelWorldPosDelta", {way.x, way.y, place.x, place.y});
    // The sizes are in units of the interface, and the ratio brings all four into the world: at
    // 0.01 the map measures 44.43 by 25.
    globals.SetVector("_FOW_SpecialParams", Vector4(FogOfWar::MapWidth, FogOfWar::MapHeight,
                                                    static_cast<float>(Engine::Display::GetWidth()),
                                                    static_cast<float>(Engine::Display::GetHeight())) *
                                                ratio);
}

void FogOfWarManager::OnFrame()
{
    if (FogOfWar::Factions.empty())
    {
        return; // nobody has set it up yet
    }
    TellShaders();
    // The map may move while the worker computes, so the shaders have been told its place already;
    // the cells must wait.
    if (UseThreading && FogOfWar::IsWorkerBusy())
    {
        return;
    }
    FogOfWar::ShowBlocker = ShowBlocker;
    FogOfWar::MainThreadDeltaTime = Engine::Time::Delta();
    FogOfWar::PrepareThread();
    FogOfWar::PrepareDynamicBlockers();
    if (UseThreading)
    {
        // The finished result is taken over and uploaded before the next computation starts, so
        // the fog shown comes from an earlier frame's positions.
        FogOfWar::Publish();
        for (const auto& faction : FogOfWar::Factions)
        {
            UploadFaction(*faction);
        }
        PublishTexture();
        FogOfWar::StartWorker(RevealSpeed, CoverSpeed);
        return;
    }
    // Computed within this frame. Only the shown faction is uploaded here, while the threaded way
    // uploads all of them.
    FogOfWar::RevealFog(RevealSpeed, CoverSpeed);
    PublishTexture();
    UploadFaction(*FogOfWar::Factions[static_cast<size_t>(FogOfWar::RevealFaction)]);
}

void FogOfWarManager::UploadFaction(Faction& faction)
{
    bytes.clear();
    AddBytes(bytes, faction.FogOfWarMapData);
    faction.FogTexture->SetPixels(bytes);
}

void FogOfWarManager::PublishTexture()
{
    const Faction& shown = *FogOfWar::Factions[static_cast<size_t>(FogOfWar::RevealFaction)];
    if (BlurFog == FogQuality::Off)
    {
        return; // shaders read the texture itself
    }
    // Has a name so that it lasts until the method returns and spans both the copy and the blur.
    const Graphics::KeptTarget target;
    Graphics::Blit(shown.FogTexture, shown.BluredRenderTexture.Get());
    if (fogOfWarBlur)
    {
        fogOfWarBlur->BlurImage(shown.BluredRenderTexture, shown.BluredRenderTexture);
    }
}

// What is kept between visits

void FogOfWarManager::SaveFogMaps(const std::string& name) const
{
    const auto file = GetSave(name);
    if (!file || FogOfWar::Factions.empty())
    {
        Log::Error("[FoW] there is nothing to save as " + name);
        return;
    }
    // The image is as wide as all factions together, but the bytes follow faction after faction.
    // With two of 128 by 128 the image is 256 by 128, and the first faction fills its first 64
    // rows. LoadFogMaps counts on this order.
    Engine::Images::Pixels image{
        static_cast<int>(FogOfWar::Factions.size()) * FogOfWar::LevelWidth, FogOfWar::LevelHeight, {}};
    for (const auto& faction : FogOfWar::Factions)
    {
        AddBytes(image.bytes, faction->FogOfWarMapData);
    }
    std::filesystem::create_directories(file->parent_path());
    if (Engine::Images::WritePng(*file, image))
    {
        Log::Info("File saved to: " + file->string());
    }
}

void FogOfWarManager::LoadFogMaps(const std::string& name)
{
    const auto file = GetSave(name);
    if (!file || !std::filesystem::is_directory(file->parent_path()))
    {
        Log::Warning("[FoW] Directory does not exist! Savegame could not be loaded.");
        return;
    }
    const auto data = Engine::Files::Read(*file);
    const auto image = data ? Engine::Images::Read(name, *data) : std::nullopt;
    const size_t size = FogOfWar::Factions.empty() ? 0 : FogOfWar::Factions.front()->FogOfWarMapData.size();
    // An unreadable file, an undecodable picture and a wrong amount of bytes all end here, before
    // any faction has been changed. The size of the first faction stands for all.
    if (!image || size == 0 || image->bytes.size() != FogOfWar::Factions.size() * size * 4)
    {
        Log::Warning("[FoW] no map of this size: " + file->string());
        return;
    }
    for (size_t i = 0; i < FogOfWar::Factions.size(); ++i)
    {
        FogCells cells(size);
        for (size_t k = 0; k < size; ++k)
        {
            // With 16384 cells to a faction, cell 2 of faction 1 begins at byte (16384 + 2) * 4 =
            // 65544.
            cells[k] = ToColor(&image->bytes[(i * size + k) * 4]);
            // Snaps red to 0, 0.5 or 1: a stored 128 reads as 0.502, doubles to 1.004, rounds to 1
            // and ends as 0.5. The other parts keep their byte steps.
            cells[k].r = std::round(cells[k].r * 2) / 2; // a byte has no half
        }
        FogOfWar::SetFogMapData(static_cast<int>(i), cells);
    }
    Log::Info("File loaded from: " + file->string());
}

} // namespace Client

DESCRIBE_ENUM(Client::FogQuality, Off, On)

DESCRIBE(Client::FogOfWarManager, Engine::Component)
{
    Field("fogOfWarBlur", &Self::fogOfWarBlur);
    Field("fogAlignment", &Self::fogAlignment);
    Field("LevelWidth", &Self::LevelWidth);
    Field("LevelHeight", &Self::LevelHeight);
    Field("Resistence", &Self::Resistence);
    Field("StartEndHeight", &Self::StartEndHeight);
    Field("RevealOpacities", &Self::RevealOpacities);
    Field("ShowBlocker", &Self::ShowBlocker);
    Field("FactionCount", &Self::FactionCount);
    Field("RevealSpeed", &Self::RevealSpeed);
    Field("CoverSpeed", &Self::CoverSpeed);
    Field("BlurFog", &Self::BlurFog);
    Field("UpSample", &Self::UpSample);
    Field("FogTextureFilterMode", &Self::FogTextureFilterMode);
    Field("UseThreading", &Self::UseThreading);
    Method("InitializeMaps", &Self::InitializeMaps);
    Method("AddFaction", &Self::AddFaction);
    Method("RemoveFaction", &Self::RemoveFaction);
    Method("ShowFaction", &Self::ShowFaction);
    Method("SetResistenceMap", &Self::SetResistenceMap);
    // Belongs to FogOfWar but is offered here too, so cells can be set without a Resistence
    // texture.
    Static("SetResistenceMapData", &Client::FogOfWar::SetResistenceMapData);
    Method("GetResistenceMap", &Self::GetResistenceMap);
    Method("AnalyzeTerrain", &Self::AnalyzeTerrain);
    Method("SaveFogMaps", &Self::SaveFogMaps);
    Method("LoadFogMaps", &Self::LoadFogMaps);
}
