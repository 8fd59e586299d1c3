#pragma once

#include "client/serverbattle/ServerBattleData.h"
#include "client/skills/buffs/BuffManager.h"
#include "client/skills/buffs/SingleBuff.h"

namespace TavGamePlay
{

/// A buff that lasts from one record to another, or shows a single one: the server has computed all that it
/// does.
class ServerSingleBuff : public SingleBuff
{
public:
    void Begin(Actor& carrier, Actor* attacker, int buffId, int layers, int level);
    void HandleBuffEffects(bool isAdd);
    void HandleDirectBuffEffect(const std::vector<EffectRow>& effectValue);
    void End() { SetStartState(false); }

    int BuffLevel = 1;

protected:
    const BuffEffect* FindEffect(Client::BuffEffectType type) const override;
};

/// The buffs that the server has put on a fighter.
class ServerBuffManager : public BuffManager
{
public:
    void AddBuff(const Client::ServerBattleData::ActorAddBuffData& data);
    void EffectBuff(const Client::ServerBattleData::ActorEffectBuffData& data);
    void DeleteBuff(const Client::ServerBattleData::ActorDeleteBuffData& data);
    void ClearAllServerBuffs();
    size_t CountServerBuffs() const { return AllServerBuffs.size(); }

protected:
    void OnActorIsDead(Engine::Object* sender, TavNotification::TavEventArgs* arguments) override;

private:
    std::map<int, std::shared_ptr<ServerSingleBuff>> AllServerBuffs; // by key
};

} // namespace TavGamePlay
