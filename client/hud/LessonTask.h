#pragma once

namespace Client
{

class BattleMainUI;

/// What the player is to do in a lesson, and what he gets for it.
class LessonTask
{
public:
    explicit LessonTask(BattleMainUI& panel) : panel(panel) {}

    void Configure();
    void Show(const std::string& task, bool isDone);

private:
    BattleMainUI& panel;
};

} // namespace Client
