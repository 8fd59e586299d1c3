#pragma once

#include "client/battle/ActorList.h"
#include "client/heroes/AttributeArray.h"
#include "client/records/HeroEnums.h"
#include "engine/scene/Component.h"

namespace Client
{
class Skill;
enum class SkillReleaseTypes;
enum class SkillTriggerCondition;
} // namespace Client

namespace TavNotification
{
class TavEventArgs;
}

namespace TavGamePlay
{

class SkillBehaviour;

/// A fighter's skills during a battle: its hero's, sorted by how they are released, each with the loaded
/// objects that perform it.
class ActorSkillManager : public Engine::Component
{
public:
    using Skills = std::vector<std::pair<int, std::shared_ptr<Client::Skill>>>; // by id
    using Behaviours =
        std::vector<Engine::Ref<SkillBehaviour>>; // one for each action; null where it is missing
    using Done = std::function<void()>;

    /// Calls back once, when the last skill is there or has turned out to be missing.
    void InitActorSkills(Done callBack);
    void StoreSkillBehavioursToPool();
    /// The model has changed.
    void ChangeActorAavatar();
    /// A buff changes a skill, and back. Nothing happens when the fighter does not have it.
    void ChangeActorSkill(int oldId, int newId, bool isRetainCd, bool isBack, const Done& callBack = {});

    const std::shared_ptr<Client::Skill>& GetJobSkill() const { return jobSkill; }
    const Skills& GetSkills() const { return skills; } // those that it casts, the highest priority first
    const Skills& GetBuffSkills() const { return buffSkills; } // those that go off by themselves
    const Skills& GetAllSkills() const { return allSkills; }
    static Client::Skill* Find(const Skills& skills, int id);
    /// Null until they are loaded.
    const Behaviours* GetSkillBehaviours(int skillId) const;
    /// The next step of the normal attack's cycle; -1 when it has none.
    int GetJobSkillBehaviourIndex();
    int SkillCastCount = 0; // how often the current one was cast in a row

    /// First cool-downs of a battle.
    void StartUpSkills();
    /// What its auras give the two teams counts while they are on; once, however often that is asked for.
    void EnableAuraSkills();
    void DisableAuraSkills();
    void AddAuraAttribute(Client::BattleSide team, int attribute, float value);
    Client::AttributeArray& GetAuraAttributes(Client::BattleSide team)
    {
        return team == Client::BattleSide::Player ? auras.player : auras.enemy;
    }
    /// A triggered skill takes over the next action.
    bool CheckTriggerSkill();
    void ChecSkillByTriggerCondition(Client::SkillTriggerCondition condition);
    /// Those that wait for this condition; None is the regular check, once a frame.
    void ActivateBuffSkills(Client::SkillTriggerCondition condition);
    void ReleaseBuffSkill(Client::Skill& skill, const ActorList* targets = nullptr);
    void RefreshBossSkillTimer(const Client::Skill* skill = nullptr);

protected:
    void OnCreated() override;
    void OnEnabled() override;

private:
    struct Auras
    {
        Client::AttributeArray player{};
        Client::AttributeArray enemy{};
    };

    void OnSkillTriggered(Engine::Object* sender, TavNotification::TavEventArgs* arguments);
    Skills* GetTable(Client::SkillReleaseTypes type);
    void LoadBehaviours(const Client::Skill& skill, const Done& ready);
    static void Store(const Behaviours& performers);
    std::shared_ptr<Client::Skill> CreateSkill(int id);
    static void GiveAuras(const Auras& given, float sign);

    Actor* actor = nullptr;
    Auras auras;
    std::optional<Auras> givenAuras; // while they are on
    std::shared_ptr<Client::Skill> jobSkill;
    size_t actionIndex = 0; // in its cycle
    Skills skills;
    Skills buffSkills;
    Skills allSkills;
    Skills substitutes; // for skills that buffs change
    std::vector<std::pair<int, Behaviours>> behaviours;
    int loadRequest = 0; // counts them
    float buffSkillTime = 0;
};

} // namespace TavGamePlay
