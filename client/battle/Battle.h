#pragma once

#include "client/heroes/BattleTerms.h"
#include "client/render/FightInView.h"
#include "engine/core/Math.h"
#include "engine/scene/Component.h"

namespace TavGamePlay
{

class BattleClock;
class BattleCourse;
class BattleField;
struct BattleNews;
class BattlePhase;
class BattleReport;
class BattleRunner;
class BattleStars;
class BossCircle;
class CirclingTeam;
class FighterBirths;
class Fighters;
class FightSettings;
class MapTasks;
class Revivals;
class TargetChoice;

/// The battle that runs or is about to, whoever decides it: what it is about, who fights, and its parts, one
/// for each subject. How it begins and ends is up to its BattleManager.
///
/// Whoever takes part in it holds a reference to it, and asks the part that he needs:
/// `BossCircle::Of(battle)`. So he need not know this header, or any other part.
class Battle : public Engine::Component, public Client::BattleTerms, public TavRender::FightInView
{
    // Behind references: only who asks for them knows them.
    const std::unique_ptr<BattlePhase> ownPhase;
    const std::unique_ptr<Fighters> ownFighters;
    const std::unique_ptr<BossCircle> ownCircle;

public:
    Battle();
    ~Battle() override;

    /// Of what is shown as a fight begins, in seconds.
    static constexpr float StartEffectTime = 1.5f;

    BattlePhase& phase;                      // how it stands
    Engine::Event<const BattleNews&> onNews; // for whoever shows it

    // Who fights.
    Fighters& fighters;
    /// The middle of the fight, or where the first hero walks.
    Engine::Vector3 GetMiddle() const;
    std::optional<Engine::Vector3> FindMiddle() const override;
    Engine::Vector3 GetTeamCentre() const override;

    // Round a boss. The heroes follow the circle's centre as the CirclingTeam says.
    BossCircle& circle;
    void PlaceTeamCentre();
    bool CanTurnTeam() const; // by a finger
    /// In degrees a physics step; above 0 it is clockwise.
    void TurnTeam(float speed);
    void StopTeam();
    float GetTurnSpeed(int direction) const; // 1 clockwise, -1 back, 0 without a finger

    // Its parts, thrown away with it.
    BattleClock& GetClock() const { return *clock; }
    BattleStars& GetStars() const { return *stars; }
    TargetChoice& GetChoice() const { return *choice; }      // whom a skill hits
    Revivals& GetRevivals() const { return *revivals; }      // who gets up again
    FightSettings& GetSettings() const { return *settings; } // speed and automatic fighting

    // Those of a battle that the device simulates.
    BattleField& GetField() const;    // paths and places
    FighterBirths& GetBirths() const; // who comes
    BattleCourse& GetCourse() const;  // what comes next
    CirclingTeam& GetCirclingTeam() const;
    MapTasks& GetTasks() const;
    BattleReport& GetReport() const;

    /// The battle's simulation, or its playback.
    virtual BattleRunner* GetRunner() const = 0;

protected:
    /// Leaves nothing of an earlier battle. A replay still shows its stars.
    void Restart(bool isReplay);

private:
    std::unique_ptr<BattleClock> clock;
    std::unique_ptr<BattleStars> stars;
    std::unique_ptr<TargetChoice> choice;
    std::unique_ptr<Revivals> revivals;
    std::unique_ptr<FightSettings> settings;
};

} // namespace TavGamePlay
