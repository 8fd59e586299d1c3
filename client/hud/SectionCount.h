#pragma once

#include "engine/core/Ref.h"

namespace Client
{

class BattleMainUI;
class UIRichLabel;

/// Which of the level's sections is fought; the round, where they have no end. Beside it stands the time.
class SectionCount
{
public:
    explicit SectionCount(BattleMainUI& panel) : panel(panel) {}

    void Configure();
    void Refresh(int section);
    void Show();

private:
    BattleMainUI& panel;
    Engine::Link<UIRichLabel> label;
    float height = 0; // of the label, below the time
};

} // namespace Client
