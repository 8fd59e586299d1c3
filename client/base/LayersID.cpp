#include "client/base/LayersID.h"
#include "engine/core/Describe.h"

DESCRIBE_ENUM(Client::LayersID, {"Default", Self::Default}, {"TransparentFX", Self::TransparentFX},
              {"IgnoreRaycast", Self::IgnoreRaycast}, {"Water", Self::Water}, {"UI", Self::UI},
              {"WidgetUI", Self::WidgetUI}, {"SceneEditor", Self::SceneEditor}, {"Blocks", Self::Blocks},
              {"Terrain", Self::Terrain}, {"Units", Self::Units}, {"ParticleFX", Self::ParticleFX},
              {"ParticleFXLF", Self::ParticleFXLF}, {"AuxCamera1", Self::AuxCamera1},
              {"AuxCamera2", Self::AuxCamera2}, {"Default1", Self::Default1},
              {"TransparentFX1", Self::TransparentFX1}, {"Default2", Self::Default2},
              {"TransparentFX2", Self::TransparentFX2}, {"Decal", Self::Decal}, {"IBLProxy", Self::IBLProxy},
              {"OSD", Self::OSD}, {"ReflectionProxy", Self::ReflectionProxy},
              {"LightSourceProxy", Self::LightSourceProxy}, {"ObjectPoolLayer", Self::ObjectPoolLayer},
              {"LightmapBakingAux", Self::LightmapBakingAux})
