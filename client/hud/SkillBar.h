#pragma once

#include "client/battle/ActorList.h"
#include "client/hud/SkillButton.h"

namespace Engine
{
class Grid;
class Template;
} // namespace Engine

namespace Client
{

class BattleMainUI;
class SkillProgresBar;

/// The buttons of the heroes' skills, and the hint that tells beginners how one is aimed.
class SkillBar
{
public:
    explicit SkillBar(BattleMainUI& panel) : panel(panel) {}

    /// For the heroes who are there as the battle begins.
    void Configure();
    /// The same again, for a replay.
    void Fill();
    void Insert(const TavGamePlay::ActorList& actors);
    void InsertOf(TavGamePlay::Actor& actor);
    void Change(int oldSkillId, Skill& newSkill);
    void RefreshActors();

    /// With the other skills that wait for the player, and the bars of his casts.
    void Show();
    void Hide();

    void SetStatus(SkillButton::SkillStatus status);
    void Enable();
    void Disable(int exceptSkillId);
    void HideButtons();
    SkillButton* Find(int skillId) const;
    /// The skill's icon flies from its button to the bar that shows the cast.
    void ShowCast(int skillId, SkillProgresBar& target);

    void ShowHint();
    void HideHint();

private:
    void CollectSkills();
    void Place(const Engine::Template& source, Skill& skill);
    void ConfigureHint();
    void PlaceHint();

    BattleMainUI& panel;
    Engine::Link<Engine::Grid> grid;
    std::vector<Engine::Ref<Skill>> skills; // of the heroes who were there from the start
    std::vector<Engine::Link<SkillButton>> buttons;
    std::vector<Engine::Link<SkillButton>> spare;
    bool isForBeginner = false;
    bool isShown = false;
};

} // namespace Client
