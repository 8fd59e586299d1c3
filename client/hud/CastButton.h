#pragma once

#include "client/heroes/Skill.h"
#include "engine/core/Ref.h"
#include "engine/scene/Component.h"
#include "engine/widgets/PointerTarget.h"

namespace Engine
{
class Picture;
class Sprite;
} // namespace Engine

namespace TavGamePlay
{
class Actor;
class Battle;
} // namespace TavGamePlay

namespace TavNotification
{
class TavEventArgs;
}

namespace Client
{

class CountDownLabel;

/// What the buttons of heroes' skills and of the team's skills share: they follow one skill of one fighter
/// through the bus, and a tap casts it, chooses its target or sets off what waits of it.
class CastButton : public Engine::Component, public Engine::PointerTarget
{
public:
    Engine::Link<Engine::Picture> SkillIcon;
    Engine::Link<Engine::Sprite> SkillCDCircle;
    Engine::Link<Engine::Sprite> SkillCDCover;
    Engine::Link<Engine::Sprite> DisableCover;
    Engine::Link<Engine::Sprite> SlienceCover;
    Engine::Link<Engine::Node> TriggerParticleFx;
    Engine::Link<CountDownLabel> CountDownWidget;
    Engine::Link<Engine::Sprite> JobIcon;

    int SkillId = 0;
    bool CanClick = true;
    Engine::Ref<TavGamePlay::Actor> Owner;

    /// After a replay: its fighter is another object.
    virtual void RefreshActor();

protected:
    using Arguments = TavNotification::TavEventArgs;

    void OnEnabled() override;

    void Bind(Skill& newSkill);
    Skill* GetSkill() const { return skill.Get(); }
    int GetActorId() const { return actorId; }
    static TavGamePlay::Battle& GetBattle();
    bool IsMine(const Arguments& arguments) const; // this skill of this fighter
    bool IsMyActor(const Arguments& arguments) const;
    void Post(std::string_view event) const;
    float GetCoolDownShare() const;
    void StartCountDown(float seconds) const;
    void ShowReadyEffect(const char* path);

    /// Starts or ends the choice of a target where the skill has one. True: it must be cast now.
    bool ChooseTarget();
    void TakeOffHint();
    void ClearHint();

    virtual void OnSkillReady() = 0;
    virtual void OnSkillInCD(float seconds, bool isFirst) = 0;
    virtual void OnTriggerEnd() = 0;
    virtual bool CanShowHint() const = 0;

private:
    void HearReady(Engine::Object* sender, Arguments* arguments);
    void HearCoolDown(Engine::Object* sender, Arguments* arguments);
    void HearHideButton(Engine::Object* sender, Arguments* arguments);
    void HearDetonated(Engine::Object* sender, Arguments* arguments);
    void HearOperateHint(Engine::Object* sender, Arguments* arguments);

    Engine::Ref<Skill> skill;
    int actorId = 0;
    Engine::Ref<Engine::Node> hint;
    int hints = 0; // casts that it answers
    bool isHintWanted = false;
};

} // namespace Client
