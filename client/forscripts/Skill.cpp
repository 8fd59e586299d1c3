/*
 * Makes Client::Skill usable from scripts under the quoted names. Fields are bound straight to
 * members, properties and the small lambdas go through code here, and methods forward to the
 * class. ReleaseCount and InterruptCount have a getter and no setter, so scripts read them as
 * values and change them through methods.
 */
#include "client/heroes/Skill.h"
#include "client/actors/Actor.h"
#include "client/heroes/Hero.h"
#include "client/records/Record.h"
#include "client/records/SkillItem.h"
#include "engine/core/Describe.h"

DESCRIBE(Client::Skill, Client::InstanceDataObject)
{
    Static("new", &Self::Make<Self>);
    // Written through a setter, not as a Field, so that each item a script assigns passes Given
    // before it is stored.
    Property(
        "Item", +[](Self& self) { return self.Item; },
        +[](Self& self, std::shared_ptr<const Client::SkillItem> item) { self.Item = Client::Given(item); });
    Field("ItemIDToString", &Self::ItemIDToString);
    Field("Owner", &Self::Owner);
    Field("Level", &Self::Level);
    Field("Damage", &Self::Damage);
    Field("SkillCD", &Self::SkillCD);
    Field("SkillInitCD", &Self::SkillInitCD);
    Field("SingDuration", &Self::SingDuration);
    Field("GuideDuration", &Self::GuideDuration);
    Field("ActionDuration", &Self::ActionDuration);
    Field("EffectCount", &Self::EffectCount);
    Field("EffectInterval", &Self::EffectInterval);
    Field("TargetCount", &Self::TargetCount);
    Field("StartEffect", &Self::StartEffect);
    Field("CommonEffect", &Self::CommonEffect);
    Field("WarheadDisEffect", &Self::WarheadDisEffect);
    Field("ActorId", &Self::ActorId);
    Field("IsReady", &Self::IsReady);
    Field("CurrentCD", &Self::CurrentCD);
    Field("LeftCD", &Self::LeftCD);
    Field("CastCount", &Self::CastCount);
    Property(
        "ReleaseCount", +[](Self& self) { return self.ReleaseCount; });
    Property(
        "InterruptCount", +[](Self& self) { return self.InterruptCount; });
    Method("SetToCDState", &Self::SetToCDState);
    Method("SetSkillToReady", &Self::SetSkillToReady);
    Method("DisableSkillTimer", &Self::DisableSkillTimer);
    Method("SetReleaseCount", &Self::SetReleaseCount);
    Method("ChangeSkillItem", &Self::ChangeSkillItem);
    Method("CalculateGuideTime", &Self::CalculateGuideTime);
    Method("CalculateSingTime", &Self::CalculateSingTime);
    Method("CalculateActionDuartion", &Self::CalculateActionDuartion);
    Method("IsUnlock", &Self::IsUnlock);
    Method("IsUnlockByNextStarLeve", &Self::IsUnlockByNextStarLeve);
    Property("BattlePoint", &Self::GetBattlePoint);
    Field("OriginationBulletKey", &Self::OriginationBulletKey);
    Method("InitSkillData", &Self::InitSkillData);
    Method("ResetCDTimer", &Self::ResetCDTimer);
    // Two overloads share one script name. The explicit signature picks which member is meant,
    // since the bare address of an overloaded method is ambiguous.
    Method<void(int, float)>("ChangeSkillLeftCD", &Self::ChangeSkillLeftCD);
    Method<void(float)>("ChangeSkillLeftCD", &Self::ChangeSkillLeftCD);
    Method("SetServerBattleCDTimer", &Self::SetServerBattleCDTimer);
    Method("AddInterruptCount", &Self::AddInterruptCount);
    Method("CanbeInterruptByInterruptCount", &Self::CanbeInterruptByInterruptCount);
    Method("SendStartSkillEffect", &Self::SendStartSkillEffect);
    // The percent is a fraction: 0.2 turns a time of 10 into (1 - 0.2) * 10 = 8. A skill without
    // an owner gets the time back unchanged.
    Method(
        "GetCurrentCD", +[](Self& self, float time)
                        { return self.Owner ? (1 - self.Owner->GetChangeSkillCdPercent()) * time : time; });
    Method(
        "GetCurrentLeftCD", +[](Self& self) { return self.LeftCD; });
    // Starts the count again from the record's value, so Item has to be set before a script calls
    // this.
    Method(
        "ResetInterruptCount", +[](Self& self) { self.InterruptCount = self.Item->InterruptCount; });
}
