#pragma once

namespace Client
{

class BattleMainUI;

/// How long the way to the server of a shared battle takes.
class ConnectionSignal
{
public:
    explicit ConnectionSignal(BattleMainUI& panel) : panel(panel) {}

    void Configure();
    void Advance(float seconds);

private:
    void Refresh() const;

    BattleMainUI& panel;
    float time = 0;
};

} // namespace Client
