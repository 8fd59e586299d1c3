/*
 * Describes each layer to the engine by its name; one added to the header needs its name here too.
 */
#include "client/base/LayersID.h"
#include "engine/core/Describe.h"

DESCRIBE_ENUM(Client::LayersID, Default, TransparentFX, IgnoreRaycast, Water, UI, WidgetUI, SceneEditor,
              Blocks, Terrain, Units, ParticleFX, ParticleFXLF, AuxCamera1, AuxCamera2, Default1,
              TransparentFX1, Default2, TransparentFX2, Decal, IBLProxy, OSD, ReflectionProxy,
              LightSourceProxy, ObjectPoolLayer, LightmapBakingAux)
