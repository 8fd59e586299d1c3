#pragma once

#include "client/battle/ActorList.h"

#include <variant>

namespace Client
{
class Skill;
}

namespace TavGamePlay
{

class Battle;

/// What a battle tells of its course to whoever shows it. Nothing of the fight waits for an answer.
namespace News
{

struct Starting // everybody has landed
{
};
struct FightBegun // against a wave, or a boss
{
    bool isBossFight;
};
struct FriendsJoined
{
    const ActorList& friends;
};
struct StarsChanged
{
};
struct BattleDecided
{
};
struct BattleCleared // nothing of it is left
{
};
struct ReplayWanted // the same once more: nobody is there yet
{
};
struct ReplayReady
{
};

// The player chooses whom a skill hits.
struct TargetWanted
{
    const Client::Skill& skill;
};
struct CandidatesChanged
{
};
struct TargetSettled // or given up
{
};

} // namespace News

using AnyBattleNews =
    std::variant<News::Starting, News::FightBegun, News::FriendsJoined, News::StarsChanged,
                 News::BattleDecided, News::BattleCleared, News::ReplayWanted, News::ReplayReady,
                 News::TargetWanted, News::CandidatesChanged, News::TargetSettled>;
struct BattleNews : AnyBattleNews
{
    using AnyBattleNews::AnyBattleNews;
};

void Tell(const Battle& battle, const BattleNews& news);

} // namespace TavGamePlay
