#pragma once

#include "client/actors/ActorEnums.h"
#include "engine/core/Math.h"

#include <variant>

namespace Client
{
class Skill;
}

namespace TavGamePlay
{

class Actor;

/// What a fighter tells of itself to whoever shows it. Nothing of the fight waits for an answer.
namespace News
{

// Its model, and what floats over it.
struct Dressed // anew; what follows parts of the old model follows the new one
{
};
struct NumbersWanted
{
};
struct NumbersEnded
{
};
struct NumbersHidden
{
    float seconds; // 0: they are shown again
};
struct BarWanted
{
};
struct BarEnded
{
};
struct BarHidden
{
    bool isHidden; // for a while
};
struct Unseen // neither bar nor numbers, for good
{
};

// What it does and suffers.
struct Damaged
{
    float damage; // below 0: healed
    DamageResultTypes result;
    const Actor* attacker;
};
struct Absorbed
{
    float damage;
    const Actor* attacker;
};
struct Blocked
{
    float damage;
};
struct Immune
{
    int effectType; // a BuffEffectType, or -1
};
struct Interrupted
{
};
struct HealthChanged // or its shields
{
};
struct BuffNamed
{
    const std::string& name;
};
struct BuffIcon
{
    int buffId;
    int buffKey;             // of this one buff
    const std::string* icon; // none: it is over
    int layers;
};
struct Casting // for longer than a moment
{
};
struct SkillNamed
{
    const std::string& name;
    const std::string& icon;
};
struct SkillSuffered
{
    int skillId;
};
struct SkillChanged
{
    int oldId;
    Client::Skill& skill;
};
struct SkillAwaited
{
    const Client::Skill& skill;
    float seconds;
};
struct Dropped // something that flies to its counter
{
    int kind;
    Engine::Vector3 place;
};
struct EnergyBallsWanted
{
    int places;
};
struct EnergyBallsLost
{
};
struct Introduced // a boss, before its fight
{
};
struct Violent // and stronger from now on
{
};
struct Speaking
{
    const std::string& text; // none: it is silent
    bool isKeptInScreen;
};
struct Choosable
{
    bool isChoosable;
};

} // namespace News

using AnyNews =
    std::variant<News::Dressed, News::NumbersWanted, News::NumbersEnded, News::NumbersHidden, News::BarWanted,
                 News::BarEnded, News::BarHidden, News::Unseen, News::Damaged, News::Absorbed, News::Blocked,
                 News::Immune, News::Interrupted, News::HealthChanged, News::BuffNamed, News::BuffIcon,
                 News::Casting, News::SkillNamed, News::SkillSuffered, News::SkillChanged, News::SkillAwaited,
                 News::Dropped, News::EnergyBallsWanted, News::EnergyBallsLost, News::Introduced,
                 News::Violent, News::Speaking, News::Choosable>;
struct ActorNews : AnyNews
{
    using AnyNews::AnyNews;
};

} // namespace TavGamePlay
