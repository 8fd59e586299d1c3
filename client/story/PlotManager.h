#pragma once

#include "engine/core/Ref.h"
#include "engine/scene/Component.h"

namespace Client
{

/// What plots have in common, in whatever scene: the actors that only they know, by number, and the view in
/// which a scene without a battle opens.
class PlotManager : public Engine::Component
{
public:
    using Node = Engine::Node;

    std::vector<std::pair<int, Engine::Ref<Node>>> PlotAvatarDic;

    /// From a monster's record, at the place of a node. Of several with one number the first counts.
    void InstantiateAvatar(int itemId, int actorId, const Node& place);
    Node* FindAvatar(int actorId) const;
    void SetCameraState();

    /// A scene of plots alone: its actors are awaited, as a battle's are.
    void OpenScene();

private:
    Engine::Routine WaitForAvatars();

    int loading = 0; // avatars on their way
};

} // namespace Client
