#pragma once

#include "engine/core/Json.h"

namespace TavGamePlay
{
enum class MapLevelTypes;
}

namespace Tools
{

class Accounts;

/// What the development server makes of the battles beside the levels of the map: each kind has a route of
/// its own, and leaves its mark in the player's game.
class BattleResults
{
public:
    using Json = Engine::Json;

    explicit BattleResults(Accounts& accounts) : accounts(accounts) {}

    /// The reply to a result, or to the start of a race; nothing for any other route. What changes is written
    /// into `game`. A level that isn't open to the player yet has none. For one request.
    std::optional<Json> Take(std::string_view route, const Json& game, const Json& result);
    /// The items that a trial brings him, none if it has paid already.
    Json PayWinner(const Json& game, const Json& level);

    /// What the player is told beside the reply, once his account is kept: without a route nothing.
    struct News
    {
        std::string route;
        Json message;
    };
    const News& GetNews() const { return news; }

private:
    using Types = TavGamePlay::MapLevelTypes;
    using Answer = Json (BattleResults::*)(const Json& game, const Json& result);
    struct Route
    {
        std::string_view name;
        Answer answer;
        std::optional<Types> kind = {}; // of the levels whose result it is, if it is one
    };
    static const Route Routes[];

    bool MayFight(const Json& game, std::optional<Types> kind, const Json& result);

    Json EndCrusade(const Json& game, const Json& result);
    Json EndTraining(const Json& game, const Json& result);
    static void KeepCart(const Json& kept, int level, int stars);
    Json EndResources(const Json& game, const Json& result);
    Json EndSecret(const Json& game, const Json& result);
    Json EndEndless(const Json& game, const Json& result);
    Json EndBoss(const Json& game, const Json& result);
    Json EndUltimateChallenge(const Json& game, const Json& result);
    Json EndProfession(const Json& game, const Json& result);
    Json EndHolyTemple(const Json& game, const Json& result);
    Json EndArena(const Json& game, const Json& result);
    Json StartRace(const Json& game, const Json& result);
    Json EndRace(const Json& game, const Json& result);
    Json EndWorldBoss(const Json& game, const Json& result);
    Json PayTrial(const Json& game, const Json& result);
    Json Give(const Json& game, const Json& rewards);
    Json OpenStarChest(const Json& game, const Json& order);
    Json SaveClientData(const Json& game, const Json& result);
    Json NoteToday(const Json& game, const Json& note);
    Json Hear(const Json& game, const Json& result);

    Accounts& accounts;
    Json reply = Json::Object();
    News news;
};

} // namespace Tools
