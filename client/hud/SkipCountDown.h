#pragma once

namespace Client
{

class BattleMainUI;

/// A duel to watch can be skipped after some seconds.
class SkipCountDown
{
public:
    explicit SkipCountDown(BattleMainUI& panel) : panel(panel) {}

    void Configure();
    void Start();
    static void Skip();

private:
    void Show(int seconds) const;

    BattleMainUI& panel;
};

} // namespace Client
