/*
 * Carries out the server's orders to put a buff on a fighter, to show a single effect, or to take
 * a buff away. Lasting buffs are kept under a key of attacker and buff id until they are deleted,
 * cleared, or their carrier dies. A single effect gets a buff object of its own that is not kept
 * here.
 */
#include "client/serverbattle/ServerBuffManager.h"
#include "client/actors/Actor.h"
#include "client/actors/ActorNews.h"
#include "client/base/EventKeys.h"
#include "client/base/Services.h"
#include "client/battle/Fighters.h"
#include "client/heroes/Hero.h"
#include "client/records/SkillRecords.h"
#include "client/records/StaticConfigManager.h"
#include "client/services/Audio.h"
#include "engine/core/Describe.h"

namespace TavGamePlay
{

using Client::Services;
namespace Data = Client::ServerBattleData;

void ServerBuffManager::AddBuff(const Data::ActorAddBuffData& data)
{
    const int key = GenerateBuffKey(data.AttackerId, data.BuffId);
    // The same buff from the same attacker is not stacked: the layers and level of the first stay
    // until it is deleted.
    if (AllServerBuffs.contains(key))
    {
        return;
    }
    const auto buff = std::make_shared<ServerSingleBuff>();
    buff->BuffKey = key;
    buff->Begin(*actor, Fighters::Of(actor->GetBattle()).Find(data.AttackerId), data.BuffId, data.BuffLayers,
                data.BuffLevel);
    // Kept before its effects run, so that a clearing which they set off would find it too.
    AllServerBuffs.emplace(key, buff);
    Client::Audio::PlayEffect(buff->Item->Audio1);
    buff->GetShow().PlayBuffParticleFx(buff->Item->ParticleURL1, true);
    buff->HandleBuffEffects(true);
}

void ServerBuffManager::EffectBuff(const Data::ActorEffectBuffData& data)
{
    constexpr int lastImmunity = 3;
    // States 1 to 3 are told as immunity. With any state but 0 the effect ends here: 2 is told and
    // stops, 4 stops without a word.
    if (data.ImmuneState >= 1 && data.ImmuneState <= lastImmunity)
    {
        actor->Tell(News::Immune{data.BuffId});
    }
    if (data.ImmuneState != 0 || data.BuffId == 0)
    {
        return;
    }
    const auto buff = std::make_shared<ServerSingleBuff>();
    buff->Begin(*actor, Fighters::Of(actor->GetBattle()).Find(data.AttackerId), data.BuffId, 1, 1);
    Client::Audio::PlayEffect(buff->Item->Audio2);
    buff->GetShow().PlayBuffParticleFx(buff->Item->ParticleURL2, false);
    buff->HandleDirectBuffEffect(data.EffectValue);
}

void ServerBuffManager::DeleteBuff(const Data::ActorDeleteBuffData& data)
{
    const auto found = AllServerBuffs.find(GenerateBuffKey(data.AttackerId, data.BuffId));
    if (found == AllServerBuffs.end())
    {
        return;
    }
    // This copy keeps the buff alive once the map has let go of it; the steps below still need it.
    const auto buff = found->second;
    AllServerBuffs.erase(found);
    buff->GetShow().ClearParticleFx(true);
    Client::Audio::PlayEffect(buff->Item->Audio3);
    buff->GetShow().PlayBuffParticleFx(buff->Item->ParticleURL3, false);
    buff->HandleBuffEffects(false);
    buff->End();
    buff->GetShow().RemoveBuffIcon();
}

void ServerBuffManager::ClearAllServerBuffs()
{
    // The map is empty before the first buff is undone, so nothing that the undoing sets off can
    // disturb this loop or end a buff twice.
    for (const auto& [key, buff] : std::exchange(AllServerBuffs, {}))
    {
        buff->GetShow().ClearParticleFx(true);
        buff->HandleBuffEffects(false);
        buff->End();
        buff->GetShow().RemoveBuffIcon();
    }
}

void ServerBuffManager::OnActorIsDead(Engine::Object*, TavNotification::TavEventArgs* arguments)
{
    if (arguments->Data.Get(TavNotification::EventKeys::ActorId) == actor->ActorId)
    {
        ClearAllServerBuffs();
    }
}

} // namespace TavGamePlay

DESCRIBE(TavGamePlay::ServerBuffManager, TavGamePlay::BuffManager) {}
