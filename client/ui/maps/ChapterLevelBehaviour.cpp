/*
 * Opens the level panel for taps on the nodes of a chapter's map. Init connects the nodes that are
 * in the list at that moment; a tap reads the SceneId from the node's own component and passes it
 * to the panel.
 */
#include "client/ui/maps/ChapterLevelBehaviour.h"
#include "client/ui/panels/UIManager.h"
#include "engine/core/Describe.h"
#include "engine/scene/Node.h"
#include "engine/widgets/EventListener.h"

namespace Client
{

void ChapterLevelBehaviour::Init()
{
    // Nodes put into the list later have no handler from here until Init runs again. Empty links
    // are passed over.
    for (const auto& node : Nodes)
    {
        if (node)
        {
            Engine::EventListener::Get(node->GetNode())
                .onClick.Set<&ChapterLevelBehaviour::ShowMapLevelInfo>(*this);
        }
    }
}

void ChapterLevelBehaviour::ShowMapLevelInfo(Engine::Node& button)
{
    if (const auto* node = button.Get<ChapterNodeBehaviour>())
    {
        UIManager::ShowUIPanel("MapLevelInfoPanel", true, {Engine::Value::OfInt(node->SceneId)});
    }
}

} // namespace Client

DESCRIBE_ENUM(Client::ChapterNodeType, Normal, Elite, Boss, Box)

DESCRIBE(Client::ChapterNodeBehaviour, Engine::Component)
{
    Field("SceneId", &Self::SceneId);
    Field("Type", &Self::Type);
}

DESCRIBE(Client::ChapterLevelBehaviour, Engine::Component)
{
    Field("Nodes", &Self::Nodes);
    Field("Boxes", &Self::Boxes);
    Field("NormalRoot", &Self::NormalRoot);
    Field("EliteRoot", &Self::EliteRoot);
    Field("BossRoot", &Self::BossRoot);
    Field("BoxRoot", &Self::BoxRoot);
    Field("MainSceneRoot", &Self::MainSceneRoot);
    Method("Init", &Self::Init);
    Method("ShowMapLevelInfo", &Self::ShowMapLevelInfo);
}
