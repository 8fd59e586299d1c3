/*
 * Applies the rows of a server's buff to its carrier, with numbers taken from the rows and not
 * worked out from the fighters' attributes. A row's first column gives its type, and the table
 * Overrides names the function for it, before the common table is asked. Rows from the buff's own
 * record run when it begins and are undone when it ends; rows sent with a single effect run once,
 * as they come.
 */
#include "client/actors/ActorNews.h"
#include "client/actors/body/CircleWalk.h"
#include "client/actors/mind/ActorSkillManager.h"
#include "client/base/GroundPlane.h"
#include "client/base/NotificationCenter.h"
#include "client/base/Services.h"
#include "client/battle/BossCircle.h"
#include "client/hud/ItemFlyToUIController.h"
#include "client/playerdata/Player.h"
#include "client/records/RecordFields.h"
#include "client/records/SkillRecords.h"
#include "client/records/StaticConfigManager.h"
#include "client/serverbattle/ServerActor.h"
#include "client/serverbattle/ServerBattleManager.h"
#include "client/serverbattle/ServerBuffManager.h"
#include "client/serverbattle/ServerHero.h"
#include "engine/core/Rounding.h"
#include "engine/scene/Node.h"

/// What the rows of a server's buff do: as on the device, but for those that would compute something there.
namespace TavGamePlay
{

using Client::BuffEffectType;
using Client::Services;
using Engine::ToInt;
using Engine::Vector3;

namespace
{

ServerActor* Of(const SingleBuff& buff)
{
    // Null when the carrier is of another class; the rows that go through here count on a
    // ServerActor.
    return dynamic_cast<ServerActor*>(buff.Carrier.Get());
}

float At(const EffectRow& row, size_t column)
{
    // A row that is too short throws here instead of being read past its end.
    return static_cast<float>(row.at(column));
}

void Damage(SingleBuff& buff, const EffectRow& row, int, AppliedRow&)
{
    // Healing comes this way as well: the result type in column 1 goes along with the two numbers
    // and tells the cases apart.
    Of(buff)->GetDamage(At(row, 2), At(row, 3), buff.Attacker.Get(),
                        static_cast<DamageResultTypes>(ToInt(row.at(1))));
}

void Interrupt(SingleBuff& buff, const EffectRow&, int, AppliedRow&)
{
    if (buff.Carrier->CurrentSkill)
    {
        // The count is changed first, while CurrentSkill is known to be set; the interruption may
        // take it away.
        buff.Carrier->CurrentSkill->AddInterruptCount(-1);
        buff.Carrier->GetSkillInterrupted();
    }
}

void SetGauge(SingleBuff& buff, const EffectRow& row, int, AppliedRow&)
{
    // The gauge is set to the server's number, not raised by it.
    buff.Carrier->Hero->CKLValue = At(row, 1);
}

void ChangeCoolDown(SingleBuff& buff, const EffectRow& row, int, AppliedRow&)
{
    const auto& skills = buff.Carrier->GetActorSkillManager()->GetAllSkills();
    if (Client::Skill* skill = ActorSkillManager::Find(skills, ToInt(row.at(1))))
    {
        // Column 2 is in thousandths: 2500 hands on 2.5. A skill that he doesn't have is passed
        // over.
        skill->ChangeSkillLeftCD(At(row, 2) / 1000);
    }
}

void ChangeStage(SingleBuff& buff, const EffectRow& row, int, AppliedRow&)
{
    buff.Carrier->SetAvatarStage(ToInt(row.at(1)));
}

/// The server says by itself that it is dead.
void Drop(SingleBuff& buff, const EffectRow&, int, AppliedRow&)
{
    buff.Carrier->SetActorDrop();
}

void Fly(SingleBuff& buff, const EffectRow& row, int, AppliedRow&)
{
    const auto& centre = BossCircle::Of(buff.Carrier->GetBattle()).Centre;
    // Columns 1 and 2 are x and z; the height is that of the circle's centre, or 0 without one.
    const Vector3 from{At(row, 1), centre ? centre->GetPosition().y : 0, At(row, 2)};
    // Each column from the third on is one icon, so 7, 7, 9 lets three fly, two of them alike.
    for (size_t i = 3; i < row.size(); ++i)
    {
        Client::ItemFlyToUIController::FlyToUIByTypeID(ToInt(row[i]), from);
    }
}

void Shield(SingleBuff& buff, const EffectRow& row, int, AppliedRow&)
{
    auto& shield = buff.Carrier->Hero->ShieldData;
    // Only the two types are taken from the row; ShieldValue stays as it is.
    shield.ShieldType = ToInt(row.at(6));
    shield.DamageType = ToInt(row.at(7));
    buff.Carrier->Tell(News::HealthChanged{});
}

void EndShield(SingleBuff& buff, const EffectRow&, int, AppliedRow&)
{
    buff.Carrier->Hero->ShieldData.ShieldValue = 0;
    buff.Carrier->Tell(News::HealthChanged{});
}

void ChangeTeam(const SingleBuff& buff, size_t attribute, float change)
{
    auto& values = BossCircle::Of(buff.Carrier->GetBattle()).TeamBuffs;
    // The team's values are those of the player at this device: a buff on somebody else's fighter,
    // or on the other side, leaves them alone.
    const bool isOwn = buff.Carrier->Side == Client::BattleSide::Player && Services::player &&
                       Of(buff)->OwnerUID() == Services::player->UID;
    // An attribute beyond the end of the values is ignored, so a newer table does no harm here.
    if (isOwn && attribute < values.size())
    {
        values[attribute] += change;
        if (attribute >= 1)
        {
            TavNotification::NotificationCenter::GetInstance().Announce(
                TavNotification::Events::REFRESH_TEAM_MOVE_SPEED);
        }
    }
}

void AddTeamAttribute(SingleBuff& buff, const EffectRow& row, int, AppliedRow& applied)
{
    const int level = static_cast<const ServerSingleBuff&>(buff).BuffLevel;
    // Column 2 is the value at level 1, column 3 what each further level adds: 10 and 2 at level 3
    // make 14. The sum is kept in the applied row for TakeTeamAttribute.
    applied.value = row.at(2) + (level - 1) * row.at(3);
    ChangeTeam(buff, static_cast<size_t>(std::max(ToInt(row.at(1)), 0)), static_cast<float>(applied.value));
}

void TakeTeamAttribute(SingleBuff& buff, const EffectRow& row, int, AppliedRow& applied)
{
    // Takes back the very number that was added instead of computing it again, so the team's value
    // returns to where it was.
    ChangeTeam(buff, static_cast<size_t>(std::max(ToInt(row.at(1)), 0)), -static_cast<float>(applied.value));
}

void Circle(SingleBuff& buff, const EffectRow& row, int, AppliedRow&)
{
    ServerActor& actor = *Of(buff);
    if (const auto& boss = BossCircle::Of(buff.Carrier->GetBattle()).boss)
    {
        // The place relative to the boss is taken before the walk begins; without a boss this step
        // is left out.
        actor.GetCircling().TakePlace(boss->GetNode().GetPosition());
    }
    // EndCircle takes this one back, so the two must stay paired.
    ++actor.GetBuffManager()->GetCounters().Moving_Around_Target_Counter;
    // Column 1 gives the direction by its sign and column 2 the size: -1 and 3.5 make -3.5.
    actor.MoveAroundBuffDirection = static_cast<float>(ToInt(row.at(1))) * At(row, 2);
    actor.StartAroundTargetBySpeed(actor.MoveAroundBuffDirection);
}

void EndCircle(SingleBuff& buff, const EffectRow&, int, AppliedRow&)
{
    --buff.Carrier->GetBuffManager()->GetCounters().Moving_Around_Target_Counter;
    buff.Carrier->GetCircling().Halt();
}

void Teleport(SingleBuff& buff, const EffectRow& row, int, AppliedRow&)
{
    Of(buff)->SetActorToTeleSport(row, buff.Attacker.Get());
}

void Transfer(SingleBuff& buff, const EffectRow& row, int, AppliedRow&)
{
    Engine::Node& node = buff.Carrier->GetNode();
    // Only x is mirrored, for a player who sees the field from the other side: with a flag of -1,
    // 5 becomes -5. The height is kept.
    node.SetPosition({At(row, 1) * Services::serverBattleManager->GetSides().MirrorFlag, node.GetPosition().y,
                      At(row, 2)});
    if (const auto& boss = BossCircle::Of(buff.Carrier->GetBattle()).boss)
    {
        // Turned after the move, because the direction to the boss depends on the new position.
        node.SetRotation(
            Client::GroundPlane::LookRotationForXZ(boss->GetNode().GetPosition(), node.GetPosition()));
    }
}

void TransferTeam(SingleBuff& buff, const EffectRow& row, int, AppliedRow&)
{
    // The carrier only tells which team is meant: its owner's UID goes to the field, together with
    // the target.
    Services::serverBattleManager->GetField().TransferTeam(Of(buff)->OwnerUID(), At(row, 1), At(row, 2));
}

using Type = BuffEffectType;
// The number is the least size of a row, its type included: damage needs 4, for the type, the
// result type and two numbers. A second function, where there is one, undoes the first when the
// buff ends.
constexpr BuffEffect Overrides[] = {
    {Type::Single_Physical_Damage, "damage", 4, Damage},
    {Type::AOE_Physical_Damage, "damage", 4, Damage},
    {Type::Single_Spell_Damage, "damage", 4, Damage},
    {Type::AOE_Spell_Damage, "damage", 4, Damage},
    {Type::Single_Holy_Damage, "damage", 4, Damage},
    {Type::AOE_Holy_Damage, "damage", 4, Damage},
    {Type::Single_Increase_HP, "heal", 4, Damage},
    {Type::AOE_Increase_HP, "heal", 4, Damage},
    {Type::SkillInterrupt, "interrupt", 1, Interrupt},
    {Type::Effect_Hero_CKL, "gauge", 2, SetGauge},
    {Type::Reset_Skill_CD, "cool-down", 3, ChangeCoolDown},
    {Type::Change_Skill_CD, "cool-down", 3, ChangeCoolDown},
    {Type::Change_Skill_CD_By_Type, "cool-down", 3, ChangeCoolDown},
    {Type::Change_Hero_Stage, "stage", 2, ChangeStage},
    {Type::Actor_Drop, "drop", 1, Drop},
    {Type::ItemFlyToUI, "icons", 3, Fly},
    {Type::Shield, "shield", 8, Shield, EndShield},
    {Type::Change_Team_Attributes, "team", 4, AddTeamAttribute, TakeTeamAttribute},
    {Type::NPC_Move_Buff, "circling", 3, Circle, EndCircle},
    {Type::Telesport, "teleport", 3, Teleport},
    {Type::TransferSingle, "transfer", 3, Transfer},
    {Type::TransferTeam, "team transfer", 3, TransferTeam},
};

BuffEffect::Served GetServed(BuffEffectType type)
{
    // Asks the common table and not Overrides: that one says when a type is served, Overrides only
    // how. A type that the common table lacks is not served at all.
    const BuffEffect* const effect = BuffEffect::Find(type);
    return effect != nullptr ? effect->served : BuffEffect::Served::No;
}

} // namespace

/// One that our tables lack shows nothing, but the server's numbers count.
void ServerSingleBuff::Begin(Actor& carrier, Actor* attacker, int buffId, int layers, int level)
{
    // One empty record is shared by all unknown buffs. Item is therefore never null after Begin,
    // and ServerBuffManager can read its sounds and particles without asking.
    static const auto unknown = std::make_shared<const Client::BuffItem>();
    const auto item = Client::StaticConfigManager::GetInstance().Find(
        &Client::StaticConfigManager::GetBuffItemByItemID, buffId);
    Item = item ? item : unknown;
    Carrier = carrier;
    Manager = carrier.GetBuffManager();
    Attacker = attacker;
    layerCount = layers;
    // At least 1, so that the level's share in AddTeamAttribute cannot become negative.
    BuffLevel = std::max(level, 1);
    // Comes last, when the carrier, the record and the level are all in place.
    SetStartState(true);
}

const BuffEffect* ServerSingleBuff::FindEffect(BuffEffectType type) const
{
    // The server's way of doing a type wins over the one on the device; a type not listed in
    // Overrides is done as in SingleBuff.
    const auto* const found = std::ranges::find(Overrides, type, &BuffEffect::type);
    return found != std::end(Overrides) ? found : SingleBuff::FindEffect(type);
}

void ServerSingleBuff::HandleBuffEffects(bool isAdd)
{
    if (!Carrier)
    {
        return;
    }
    if (isAdd)
    {
        GetShow().ShowBuffIcon();
    }
    // The carrier is asked for before each row, in case an earlier one has done away with it.
    for (size_t i = 0; i < Item->Effects.size() && Carrier; ++i)
    {
        const EffectRow& row = Item->Effects[i];
        const BuffEffectType type = GetRowType(row);
        // The same test holds for adding and for taking away, so a row that was skipped at the
        // start is not undone at the end. Being served is asked first; only then is FindEffect's
        // answer used.
        if (GetServed(type) != BuffEffect::Served::WithBuff || row.size() < FindEffect(type)->columns)
        {
            continue;
        }
        const auto index = static_cast<int>(i);
        if (!isAdd)
        {
            // The index is the row's place in the record, the same as when it was applied, and so
            // leads back to what that row has left behind.
            UndoRow(row, index);
            continue;
        }
        ApplyRow(row, index);
        // A row may have just forbidden him to move; a walk around the boss that is already going
        // on has to be stopped here.
        if (Carrier && Carrier->GetCircling().isOnTheWay && Carrier->GetBuffManager()->CanNotMove())
        {
            Carrier->GetCircling().Halt();
        }
    }
}

void ServerSingleBuff::HandleDirectBuffEffect(const std::vector<EffectRow>& effectValue)
{
    GetShow().ShowBuffEffectFloating();
    for (size_t i = 0; i < effectValue.size() && Carrier; ++i)
    {
        const EffectRow& row = effectValue[i];
        const BuffEffectType type = GetRowType(row);
        if (type == Type::Change_Atrributes)
        {
            Client::ServerHero* const hero = Of(*this)->GetServerHero();
            // Of the attributes only maximum health is taken over, with the current health beside
            // it: 1200 and 900 in columns 2 and 3 leave him at 900 of 1200.
            if (row.size() >= 4 && ToInt(row[1]) == static_cast<int>(Client::HeroAttributes::MaxHp) &&
                hero != nullptr)
            {
                // The maximum goes first, so that the new health is set against the new limit.
                hero->SetMaxHP(At(row, 2));
                hero->SetHP(At(row, 3));
                Carrier->Tell(News::HealthChanged{});
            }
        }
        else if (GetServed(type) == BuffEffect::Served::WhenTold)
        {
            ApplyRow(row, static_cast<int>(i));
        }
    }
}

} // namespace TavGamePlay
