/*
 * Switches on one prepared object of a scene: the tier picks one of three lists, the index an
 * entry in it. A request that fits no list or no entry is dropped in silence, so a caller is not
 * told whether anything came on. The lists, the tier names and the method are described to the
 * engine by name below.
 */
#include "client/render/pipeline/SceneRenderingControllerConsole.h"
#include "engine/core/Describe.h"
#include "engine/scene/Node.h"

namespace TavRender
{

void SceneRenderingControllerConsole::EnableSceneRenderingController(SceneRenderingControllerTiers tier,
                                                                     int index)
{
    const std::array groups{&sceneRenderingControllerObjectGroupT0, &sceneRenderingControllerObjectGroupT1,
                            &sceneRenderingControllerObjectGroupT2};
    // The tiers count from 1 and the array from 0: Tier0 gives 0 and Tier2 gives 2, while a raw 0
    // gives -1 and is turned away.
    const int number = static_cast<int>(tier) - 1;
    if (number < 0 || number >= static_cast<int>(groups.size()))
    {
        return;
    }
    const Group& group = *groups[static_cast<size_t>(number)];
    // The bounds are tested before the entry is read; the last test passes over a link that leads
    // to no node.
    if (index >= 0 && static_cast<size_t>(index) < group.size() && group[static_cast<size_t>(index)])
    {
        group[static_cast<size_t>(index)]->SetActive(true);
    }
}

} // namespace TavRender

DESCRIBE(TavRender::SceneRenderingControllerConsole, Engine::Component)
{
    Field("sceneRenderingControllerObjectGroupT0", &Self::sceneRenderingControllerObjectGroupT0);
    Field("sceneRenderingControllerObjectGroupT1", &Self::sceneRenderingControllerObjectGroupT1);
    Field("sceneRenderingControllerObjectGroupT2", &Self::sceneRenderingControllerObjectGroupT2);
    Enum<Self::SceneRenderingControllerTiers>("SceneRenderingControllerTiers",
                                              {{"Tier0", Self::SceneRenderingControllerTiers::Tier0},
                                               {"Tier1", Self::SceneRenderingControllerTiers::Tier1},
                                               {"Tier2", Self::SceneRenderingControllerTiers::Tier2}});
    Method("EnableSceneRenderingController", &Self::EnableSceneRenderingController);
}
