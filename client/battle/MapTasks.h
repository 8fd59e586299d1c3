#pragma once

namespace Client
{
class Skill;
struct MapTaskItem;
} // namespace Client

namespace TavGamePlay
{

class Battle;
class ClientBattleManager;

/// The small goals of a level, most of them of lessons: counted here, shown and judged by the scripts.
class MapTasks
{
public:
    MapTasks(ClientBattleManager& client, const Battle& battle);
    static MapTasks& Of(const Battle& battle);

    // The battle's data: a script may hold them for longer than an attempt lasts.
    std::vector<std::pair<int, std::shared_ptr<const Client::MapTaskItem>>>& tasks;
    std::vector<std::pair<int, int>>& counts;

    void Begin();
    void Restart();
    void OnInterrupted(const Client::Skill& skill);
    void OnStarted(const Client::Skill& skill);
    /// Everybody of the team is above the line, if there is one.
    bool CheckHealth();
    bool CheckEnemyDeaths();

private:
    const Client::MapTaskItem* Find(int type) const;

    ClientBattleManager& client;
    const Battle& battle;
};

} // namespace TavGamePlay
