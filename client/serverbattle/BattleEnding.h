#pragma once

#include "engine/core/Json.h"
#include "engine/scene/Routine.h"

namespace Client
{

class ServerBattleManager;

enum class BattleResult
{
    None,
    Attack_Win,
    Defense_Win,
    Time_Out
};

/// How a battle that a server decides ends for the player: he leaves the field, sees the last blow, and then
/// hears how it went. What the game server says of that may come before any of it.
class BattleEnding
{
public:
    using Json = Engine::Json;
    using Word = std::function<void()>;

    explicit BattleEnding(ServerBattleManager& served) : served(served) {}
    /// Another battle.
    void Reset();

    BattleResult GetResult() const { return now.result; }
    void SetResult(BattleResult result) { now.result = result; }
    /// The player has no part in it any more.
    bool IsOver() const { return now.isOver; }
    /// The game server has said how it went. The player hears it once he has seen the last blow.
    bool IsKnown() const { return !now.words.empty() || now.isTold; }

    /// By the battle server's record, or without one as the game server says.
    void End(const Json& record);
    /// Of a replay: without slow motion, and at once.
    void Hurry() { now.isHurried = true; }
    /// Once the last blow has been seen, in the order in which they came.
    void Hear(Word word);
    /// Nobody waits for ever for the last blows. In real seconds.
    void WaitForLastBlows(float seconds);
    void SetPatience(float seconds) { now.patience = seconds; }
    bool IsWaitingForLastBlows() const;

    void ReadyToShowPanel();
    void ShowPanel();

    // An alliance's boss, who fights on without him.
    void Leave(bool needRequest);
    void RequestToLeave();

private:
    struct State
    {
        bool isOver = false;
        bool isSeen = false;
        bool isTold = false;
        bool isHurried = false;
        std::vector<Word> words;
        float patience = 10; // seconds
        BattleResult result{};
    };

    void LeaveField();
    void Tell(const std::vector<Word>& words);
    Engine::Routine WaitForPanel();

    ServerBattleManager& served;
    State now;
    int battle = 0; // counts them: what is told may end its own
};

} // namespace Client
