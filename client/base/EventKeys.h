#pragma once

#include "client/base/TavEventArgs.h"

namespace Client
{
enum class InterruptBuffType;
enum class SkillTriggerCondition;
} // namespace Client

namespace TavGamePlay
{
enum class ActorType;
}

/// What events tell, each with its type. Scripts read the same values under the names in quotes; Events.h
/// says which event carries which.
namespace TavNotification::EventKeys
{

inline constexpr EventKey<int> ActorId{"actorId"}; // unique within a battle
inline constexpr EventKey<TavGamePlay::ActorType> ActorType{"actorType"};
inline constexpr EventKey<int> BattleId{"battleId"};
inline constexpr EventKey<int> BuffKey{"buffKey"};
inline constexpr EventKey<int> BuffType{"buffType"};
inline constexpr EventKey<int> CasterId{"casterId"};
inline constexpr EventKey<float> Damage{"damage"};
inline constexpr EventKey<int> EffectId{"effectId"};
inline constexpr EventKey<std::vector<std::vector<double>>> Effects{"effects"}; // rows of a buff
inline constexpr EventKey<int> ExtendType{"extendType"};
inline constexpr EventKey<std::string> Flag{"flag"};
inline constexpr EventKey<Client::InterruptBuffType> InterruptType{"interruptType"};
inline constexpr EventKey<bool> IsHintStart{"isHintStart"};
inline constexpr EventKey<bool> IsInitCD{"isInitCD"};
inline constexpr EventKey<bool> IsNeedEffect{"isNeedEffect"};
inline constexpr EventKey<bool> IsRenderer{"isRenderer"};
inline constexpr EventKey<float> LeftCDTime{"leftCDTime"}; // seconds
inline constexpr EventKey<std::string> ObjectName{"objectName"};
inline constexpr EventKey<Engine::Json> Players{"players"};
inline constexpr EventKey<int> PlotIsEnd{"plotIsEnd"}; // 1 or 0
inline constexpr EventKey<int> SkillId{"skillId"};     // of its record
inline constexpr EventKey<std::vector<int>> Strategy{"strategy"};
inline constexpr EventKey<std::string> Tag{"tag"};
inline constexpr EventKey<float> Time{"time"}; // seconds
inline constexpr EventKey<Client::SkillTriggerCondition> TriggerCondition{"triggerCondition"};

} // namespace TavNotification::EventKeys
