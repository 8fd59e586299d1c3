#pragma once

#include "client/ui/maps/fog/FogOfWar.h"
#include "engine/graphics/Texture.h"
#include "engine/scene/Component.h"

namespace Client
{

class FogOfWarBlur;

enum class FogQuality
{
    Off,
    On // blurred
};

/// Turns the fog each frame and gives it to the shaders as "_FogOfWar". A worker computes; frames in which it
/// is still at it show the fog as it was.
class FogOfWarManager : public Engine::Component
{
public:
    Engine::Link<FogOfWarBlur> fogOfWarBlur;
    FogAlignment fogAlignment = FogAlignment::Horizontal;
    int LevelWidth = 128;
    int LevelHeight = 128;
    Engine::Held<Engine::Texture2D> Resistence; // see FogComputation for what its colours mean
    Engine::Vector2 StartEndHeight{0, 10};      // of the ground, for AnalyzeTerrain
    Engine::Color RevealOpacities{1, 1, 0, 1};
    bool ShowBlocker = false;
    int FactionCount = 1;
    float RevealSpeed = 15;
    float CoverSpeed = 5;
    FogQuality BlurFog = FogQuality::Off;
    int UpSample = 1; // how much finer the blurred fog is
    Engine::Texture::Filter FogTextureFilterMode = Engine::Texture::Filter::Bilinear;
    bool UseThreading = true;

    void InitializeMaps();
    void AddFaction();
    void RemoveFaction(int index);
    void ShowFaction(int faction);
    void SetResistenceMap();
    /// The map in its texture; null without one.
    Engine::Held<Engine::Texture2D> GetResistenceMap();
    /// Takes the height of the ground from what rays meet.
    void AnalyzeTerrain();
    /// What is known, as a picture in the folder "Saves".
    void SaveFogMaps(const std::string& name) const;
    void LoadFogMaps(const std::string& name);

private:
    void OnEnabled() override;
    void OnFrame() override;
    void OnDestroyed() override;

    void TellShaders() const;
    void UploadFaction(Faction& faction);
    void PublishTexture();

    std::vector<uint8_t> bytes; // kept for the next upload
};

} // namespace Client
