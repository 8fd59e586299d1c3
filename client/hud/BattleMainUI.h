#pragma once

#include "client/battle/ActorList.h"
#include "client/battle/BattleTypes.h"
#include "engine/scene/Component.h"

namespace Client
{

/// The interface of a battle. The battle's flow tells it what happens; what it shows it reads from the
/// battle's own objects.
class BattleMainUI : public Engine::Component
{
public:
    using Callback = std::function<void()>;

    // Stages of a battle.
    /// Each calls back when its effect has ended.
    void PlayBattleStartEffect(Callback callBack);
    void PlayNemesisIncomingEffect(Callback callBack);
    void RefreshBattleMainUI(TavGamePlay::BattleTypes type, TavGamePlay::BattleStates state,
                             bool isBossBattle);
    void DeactiveBattleUI();
    void RefreshBattleStar();

    // Buttons.
    void RefreshSkillActor(); // after a replay
    void InsertSkillButtons(const TavGamePlay::ActorList& actors);
    void InsertMemberButtons(const TavGamePlay::ActorList& actors);
    void ShowMembersContainer(float time);
    void RefreshMemberButtons();

    // While the player chooses whom a skill hits.
    void ShowReleaseSkillHint();
    void HideReleaseSkillHint();
    void DisableSkillButtons(int exceptSkillId);
    void EnableSkillButtons();
};

} // namespace Client
