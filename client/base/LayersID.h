#pragma once

namespace Client
{

/// The layers that nodes are on and cameras choose from.
enum class LayersID
{
    Default = 0,
    TransparentFX = 1,
    IgnoreRaycast = 2,
    Water = 4,
    UI = 5,
    WidgetUI = 8, // the interface's widgets
    SceneEditor = 9,
    Blocks = 10,
    Terrain = 11,
    Units = 12,
    ParticleFX = 13,
    ParticleFXLF = 14,
    AuxCamera1 = 15,
    AuxCamera2 = 16,
    Default1 = 17,
    TransparentFX1 = 18,
    Default2 = 19,
    TransparentFX2 = 20,
    Decal = 21,
    IBLProxy = 22,
    OSD = 23,
    ReflectionProxy = 24,
    LightSourceProxy = 25,
    ObjectPoolLayer = 26, // what waits in a pool: no camera draws it
    LightmapBakingAux = 31
};

/// A bit for each layer, but for the last two, which are one bit too low: content is made for them as they
/// are.
enum class LayersMask : int
{
    None = 0,
    Default = 1,
    TransparentFX = 2,
    IgnoreRaycast = 4,
    Water = 16,
    UI = 32,
    WidgetUI = 256,
    SceneEditor = 512,
    Blocks = 1024,
    Terrain = 2048,
    Units = 4096,
    ParticleFX = 8192,
    AuxCamera1 = 16384,
    AuxCamera2 = 32768
};

} // namespace Client
