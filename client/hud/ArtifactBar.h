#pragma once

#include "engine/core/Ref.h"

namespace Engine
{
class Grid;
}

namespace Client
{

class ArtifactSkillButton;
class BattleMainUI;

/// The buttons of the team's own skills: its artifacts' and the level's.
class ArtifactBar
{
public:
    explicit ArtifactBar(BattleMainUI& panel) : panel(panel) {}

    void Configure();
    void RefreshActors();
    /// Without what the last fight has left on the buttons.
    void Restart();
    ArtifactSkillButton* Find(int skillId) const;
    /// Whether this battle has such skills.
    bool IsUsed() const;

private:
    BattleMainUI& panel;
    Engine::Link<Engine::Grid> grid;
    std::vector<Engine::Link<ArtifactSkillButton>> buttons;
};

} // namespace Client
