/*
 * Plays one small scene after another on a field of fighters and records in a Course what the
 * fight, the screen and the motions show of it; Compare ends each test under its own name. The
 * usual round is Reset, Begin with a subject, a cast or a buff, then Watch, which looks and steps
 * frame by frame and lets the test act in between. Triggers and Conditions go on from one case to
 * the next without Reset, so there the order of the cases counts. CoursesOfBuffs sets each buff
 * against the same fight without it.
 */
#include "client/actors/body/CircleWalk.h"
#include "client/actors/mind/ActorSkillManager.h"
#include "client/actors/mind/ClientActor.h"
#include "client/actors/mind/FindAttackTargetsAI.h"
#include "client/assets/PoolManager.h"
#include "client/base/Services.h"
#include "client/battle/BattleManager.h"
#include "client/battle/BattlePhase.h"
#include "client/battle/BossCircle.h"
#include "client/battle/ClientBattleManager.h"
#include "client/battle/Fighters.h"
#include "client/config/BinLoader.h"
#include "client/heroes/Hero.h"
#include "client/heroes/Skill.h"
#include "client/records/SkillItem.h"
#include "client/records/StaticConfigManager.h"
#include "client/serverbattle/ServerBattleManager.h"
#include "client/services/Audio.h"
#include "client/skills/buffs/BuffEffect.h"
#include "client/skills/buffs/BuffManager.h"
#include "client/skills/effects/SkillEffectManager.h"
#include "client/skills/performing/SkillBehaviour.h"
#include "client/skills/performing/SkillConditionChecker.h"
#include "client/skills/warheads/AttackBehaviour.h"
#include "client/skills/warheads/WarHead.h"
#include "engine/core/Random.h"
#include "engine/core/Restore.h"
#include "engine/core/Text.h"
#include "engine/io/Files.h"
#include "tests/courses/FightWatch.h"
#include "tests/courses/MotionWatch.h"
#include "tests/courses/ScreenWatch.h"
#include "tests/support/BuffField.h"
#include "tests/support/Folders.h"

namespace
{

using Client::StaticConfigManager;
using Testing::Course;
using Row = std::vector<double>;

/// One after the other on an empty field: each skill of the courses' tables, each kind of row that buffs
/// have, each rule for finding targets.
class CoursesOnAField : public Testing::BuffField
{
protected:
    // The body runs once all members are made, so the list already holds the four fighters added
    // here beside hero and foe. What is given to them here has to last for the whole test, as
    // Reset sets no attributes.
    CoursesOnAField() : BuffField(Course::Content)
    {
        Client::Services::audio = &Engine::Node::Create("audio").Add<Client::Audio>();
        for (Actor* actor : all)
        {
            MakePlain(*actor);
            actor->Hero->SetBattleAttributes(static_cast<int>(Client::HeroAttributes::AbilityPower), 100);
        }
    }

    /// Nothing that comes before changes what follows.
    void Reset()
    {
        // Each round starts from the same seed, however many numbers the one before has drawn.
        Engine::Random::Seed(1);
        for (size_t i = 0; i < all.size(); ++i)
        {
            Actor& actor = *all[i];
            // Buffs and states go before place and health are set, so that neither is set while an
            // old buff still works. Default targets, attributes and the battle's type are not set
            // here: a test that changes them has to see to them itself.
            actor.GetBuffManager()->ClearAllBuffs();
            actor.TurnOffAllBattleState(Actor::InCheckPointBattleState::None);
            actor.GetNode().SetPosition(places[i]);
            // The first two of the list are hero and mate, who look one way; the enemies after
            // them are turned by 180 degrees to face them.
            actor.GetNode().SetEuler({0, i < 2 ? 0.0f : 180.0f, 0});
            actor.Hero->SetHeroHP();
            actor.SetLockedTargets({});
        }
        // Half health leaves room for healing to show. It has to come after the loop, which sets
        // the health of everybody, mate included.
        mate.Hero->SetHP(mate.Hero->GetMaxHP() / 2);
        fight.Begin("");
        // The watch sees the field as it is put back before a test names its own subject with
        // Begin.
        fight.Look("", false);
    }
    void Begin(const std::string& subject)
    {
        // All three watches get the same subject. Call it after Reset, which begins another one
        // for the fight watch.
        fight.Begin(subject);
        screen.Begin(subject);
        motion.Begin(subject);
    }
    void Watch(
        double seconds, const std::function<void(int)>& eachFrame = [](int) {})
    {
        // The length is rounded to tenths of a second and each tenth counts as Interval frames:
        // 1.64 s becomes 16 times Interval. So the last frame is a multiple of Interval, and the
        // screen is looked at there too.
        const int frames = static_cast<int>(std::lround(seconds * 10)) * Testing::ScreenWatch::Interval;
        for (int frame = 0; frame <= frames; ++frame)
        {
            const std::string time = Course::Round(frame * 0.02, 2);
            // Two frames are marked as moments for the watches: the last one, and frame 50, which
            // is 50 × 0.02 = 1 s after the start. A scene with fewer than 50 frames has just its
            // end.
            const bool isMoment = frame == frames || frame == 50;
            fight.Look(time, isMoment);
            motion.Look(time);
            if (frame % Testing::ScreenWatch::Interval == 0)
            {
                screen.Look(time, isMoment);
            }
            // What a test does in a frame comes after the looks and before the step. A deed at
            // frame 20 is therefore not in the lines for 0.4 s, but can show from frame 21 on.
            eachFrame(frame);
            Step();
        }
        motion.End(Course::Round(seconds, 2));
    }

    // Everybody who is placed by this stands on the line x = 0, so distances between them are just
    // differences in z.
    static void Stand(Actor& actor, float z) { actor.GetNode().SetPosition({0, 0, z}); }

    static constexpr int firstArea = 990'400; // of the effects that change while they last

    const Testing::Follower follower;
    // The order of these members matters: the three watches take a reference to the course, and
    // the list below takes the addresses of the fighters, so both have to be made before. The
    // course must also stay this same object; a test that wants it empty assigns to it.
    Course course;
    Testing::FightWatch fight{course};
    Testing::ScreenWatch screen{course};
    Testing::MotionWatch motion{course};
    Actor& mate = Add(Bandit, Side::Player, {-2, 0, 1});
    Actor& second = Add(Bandit, Side::Enemy, {2, 0, 4});
    Actor& third = Add(Bandit, Side::Enemy, {-2, 0, 6});
    Actor& last = Add(Bandit, Side::Enemy, {0, 0, 9});
    const std::vector<Actor*> all{&hero, &mate, &foe, &second, &third, &last};
    // Goes with the list above index by index: number 3 is second, who stands at 2 0 4. Whoever is
    // added to one has to be added to the other at the same index, as Reset walks through both at
    // once.
    const std::vector<Engine::Vector3> places{{0, 0, 0}, {-2, 0, 1}, {0, 0, 3},
                                              {2, 0, 4}, {-2, 0, 6}, {0, 0, 9}};
};

TEST_F(CoursesOnAField, Skills)
{
    // The field is recorded once before any skill, under a subject of its own.
    Begin("Everybody");
    Watch(0.1);
    // The skills come from the table itself, so a new row is played without a change here. The
    // file has to be there and to hold a list, as both results are used directly.
    const auto rows = Engine::Json::Parse(
        *Engine::Files::Read(Testing::SourceFolder() / Course::Content / "tables/skill_base.json"));
    for (const Engine::Json& row : rows->Items())
    {
        const int id = row["id"].AsInt();
        const auto item = StaticConfigManager::GetInstance().GetSkillItemByItemID(id);
        if (item->SkillAction.empty())
        {
            continue; // an aura
        }
        Reset();
        Begin(Engine::Concat(id, " ", item->Name));
        // A skill meant for the player's side goes to mate. Any other value of TargetSide, both
        // sides included, sends it to foe.
        Client::Skill& skill =
            Cast(hero, id, {item->TargetSide == static_cast<int>(Side::Player) ? &mate : &foe});
        skill.Level = 3; // what it gains by it
        // Cast has run since Reset, so the health is set once more: the watched part starts at
        // half, whatever the cast has done already.
        mate.Hero->SetHP(mate.Hero->GetMaxHP() / 2);
        // Five seconds more than the action itself, for what it leaves behind: an action of 1.2 s
        // is watched for 6.2 s.
        Watch(skill.ActionDuration + 5);
        hero.StopSkillAttack();
        // A behaviour that is still with the hero goes back to the pool before the next skill is
        // cast. It is reset first, so that the pool doesn't keep it half played.
        if (hero.CurrentSkillBehaviour)
        {
            hero.CurrentSkillBehaviour->Reset();
            Client::PoolManager::GetInstance().Store(&hero.CurrentSkillBehaviour->GetNode());
        }
    }
    course.Compare("Skills");
}

/// Who sings, guides or just strikes is interrupted after 0.4 s, and by force after 0.8 s.
TEST_F(CoursesOnAField, Interruptions)
{
    Reset();
    Begin("Everybody");
    Watch(0.1);
    for (const int id : {1003, 3003, 5003, 20404, 20702})
    {
        Reset();
        Begin(Engine::Concat(id, " ", StaticConfigManager::GetInstance().GetSkillItemByItemID(id)->Name));
        Cast(hero, id, {&foe});
        hero.TurnOnBattleState(Actor::InCheckPointBattleState::SkillAttacking);
        // Two rows do the work, both given by foe: 109 at frame 20, which is 0.4 s, and 136 at
        // frame 40, which is 0.8 s. The frame also serves as the buff's number, so the two are
        // different buffs. Whoever was stopped by the first still gets the second.
        const auto interrupt = [&](int frame)
        {
            if (frame == 20 || frame == 40)
            {
                Give(hero, Make(frame, {{frame == 20 ? 109.0 : 136.0}}), foe);
            }
        };
        Watch(1.5, interrupt);
        hero.StopSkillAttack();
    }
    course.Compare("Interruptions");
}

/// One shot along each kind of curve, to him who stands furthest.
TEST_F(CoursesOnAField, Curves)
{
    using TavGamePlay::AttackBehaviour;
    using TavGamePlay::BallisticCurveType;
    constexpr int bolt = 3001;
    Reset();
    // A first cast that isn't watched. It leaves shots behind that can be changed, since the curve
    // is a field of the shot's events and not an argument of Cast.
    Cast(hero, bolt, {&last});
    Fight(4); // from now on it comes from its pool
    // Goes through the curves by number, BezierPower3 included. A kind with a higher number would
    // not be played unless the end is moved.
    for (int type = 0; type <= static_cast<int>(BallisticCurveType::BezierPower3); ++type)
    {
        // Each shot that exists gets the new curve before the cast, so it doesn't matter which of
        // them the pool hands out. Each pass overwrites the curve of the pass before.
        for (auto* const shot : Engine::Node::FindComponents<AttackBehaviour>())
        {
            for (auto& event : shot->AttackEventList)
            {
                event.BallisticType = static_cast<BallisticCurveType>(type);
            }
        }
        Reset();
        Begin(Engine::Concat("Curve ", type));
        Cast(hero, bolt, {&last});
        Watch(1.6);
    }
    Reset();
    Begin("A ray, while buffs turn its caster");
    // The buff is given before the cast, so the caster is under it from the ray's first frame. It
    // comes from mate, while the ray goes to foe.
    Give(hero, MakeLasting(1, {{542, 60}}), mate);
    Cast(hero, 20503, {&foe});
    Watch(2);
    course.Compare("Curves");
}

/// Shots whose templates say something else than the game's, and those that a server steers: it names by
/// frame whom they go for next, and nobody when there is no more to come.
TEST_F(CoursesOnAField, Shots)
{
    using Client::RotationTypes;
    using TavGamePlay::AttackBehaviour;
    using Orders = std::map<int, std::vector<int>>;
    // Makes a change for a scene: both rotations get the same type, but speeds of 60 and 90, so
    // that one can be told from the other in the motions. The type is captured by value, as the
    // function outlives this call.
    const auto turnsBoth = [](RotationTypes type)
    {
        return [type](AttackBehaviour& shot)
        {
            shot.SelfRotateType = shot.RevolutionRotateType = type;
            shot.SelfRotateSpeed = 60;
            shot.RevolutionRotateSpeed = 90;
        };
    };
    const auto asMade = [](AttackBehaviour&) {};
    constexpr int axe = 20202;
    constexpr int flask = 20302;
    constexpr int beam = 20402;
    constexpr int blades = 20403;
    constexpr int ray = 20503;
    constexpr int leap = 20604;
    constexpr int chain = 20605;
    constexpr int wave = 20702;
    const struct
    {
        const char* name;
        int skill;
        // Run on each shot left from the unwatched cast, before the watched one.
        std::function<void(AttackBehaviour&)> change;
        // Chooses the battle's type for the watched cast: PVP if true, PVE if not. It is
        // independent of the orders: the steered beam gets none, and the last wave gets some
        // without being steered.
        bool isSteered = false;
        // From the frame to the ids of the next targets. An order for frame 60 is given at 60 ×
        // 0.02 = 1.2 s, and an empty list says that no more will come.
        Orders orders{};
    } scenes[]{
        {"Blades that turn clockwise", blades, turnsBoth(RotationTypes::Clockwise)},
        {"Blades that turn the other way", blades, turnsBoth(RotationTypes::Anticlockwise)},
        {"Blades that turn either way", blades, turnsBoth(RotationTypes::RandomRotate)},
        {"A wave that waits and looks at its target", wave,
         [](AttackBehaviour& shot)
         {
             shot.TowardTarget = shot.FollowTargetBeforeLanuch = true;
             shot.CastTime = 0.8f;
         }},
        {"An axe that lies there for a while", axe,
         [](AttackBehaviour& shot) { shot.DestroyWarHeadTimePoint = 0.6f; }},
        {"A steered axe", axe, asMade, true, {{60, {5}}, {90, {1}}, {150, {}}}},
        {"A steered flask", flask, asMade, true, {{30, {5}}, {31, {4}}, {90, {3}}, {140, {}}}},
        {"A steered beam", beam, asMade, true},
        {"Steered blades", blades, asMade, true},
        {"A steered ray", ray, asMade, true, {{60, {5}}, {90, {}}, {110, {77}}}},
        {"A steered leap", leap, asMade, true, {{60, {4}}, {80, {77}}, {90, {5}}, {130, {}}}},
        {"A steered chain", chain, asMade, true, {{60, {1, 2, 4}}, {90, {1, 2, 77, 5}}, {130, {}}}},
        {"A wave whose target becomes another", wave, asMade, false, {{260, {4}}, {290, {}}}},
    };
    // Stands in for the server's side of the battle. Steered scenes are played as PVP, and the
    // bullets that gather in its field are removed after each scene.
    auto& server = Engine::Node::Create("server").Add<Client::ServerBattleManager>();
    server.SetEnabled(false); // it has no battle that would go on
    const Engine::Restore there(Client::Services::serverBattleManager, Engine::Ref(&server));
    for (const auto& scene : scenes)
    {
        Reset();
        // The unwatched cast is PVE for steered scenes too, as the scene before may have left the
        // battle at PVP and Reset doesn't set the type.
        battle->type = TavGamePlay::BattleTypes::PVE;
        Cast(hero, scene.skill, {&foe});
        Fight(8); // from now on it comes from its pool
        for (auto* const shot : Engine::Node::FindComponents<AttackBehaviour>())
        {
            scene.change(*shot);
        }
        // The unwatched cast has moved, hurt and drawn random numbers, so everything is put back
        // once more. The type follows only now, right before the cast that it is meant for.
        Reset();
        battle->type = scene.isSteered ? TavGamePlay::BattleTypes::PVP : TavGamePlay::BattleTypes::PVE;
        Begin(scene.name);
        Cast(hero, scene.skill, {&foe});
        // The wave needs twice the time: its orders come at frames 260 and 290, which is 5.2 s and
        // 5.8 s. The last order of the others is at frame 150, or 3 s, well within their 4 s.
        Watch(scene.skill == wave ? 8 : 4,
              [&](int frame)
              {
                  // After 1 s foe steps from 0 0 3 to 1 0 4, which tells shots that follow him
                  // from those that keep to where he was.
                  if (frame == 50)
                  {
                      foe.GetNode().SetPosition({1, 0, 4});
                  }
                  const auto order = scene.orders.find(frame);
                  // The search for warheads is made only in frames that have an order; in others
                  // the loop gets an empty list.
                  for (auto* const one : order != scene.orders.end()
                                             ? Engine::Node::FindComponents<TavGamePlay::WarHead>()
                                             : std::vector<TavGamePlay::WarHead*>())
                  {
                      // Those that are not on, such as shots waiting in a pool, get no order.
                      if (one->IsOn())
                      {
                          one->ChangeBulletTarget(order->second);
                      }
                  }
              });
        // Bullets of this scene must not be met by the next one. The fight then goes on unwatched
        // for a while, so that what still flies can come to its end.
        server.GetField().GetBullets().clear();
        hero.StopSkillAttack();
        Fight(8);
    }
    battle->type = TavGamePlay::BattleTypes::PVE;
    course.Compare("Shots");
}

/// What each kind of row changes in a fight that is always the same else: an archer and a mage carry the
/// buff, and fight two who only stand there and give them blows, healing and a curse.
class CoursesOfBuffs : public CoursesOnAField
{
protected:
    using State = Actor::InCheckPointBattleState;
    using Buff = std::shared_ptr<const Client::BuffItem>;

    static constexpr int Curse = 1; // kinds of buffs
    static constexpr int Poison = 9;

    // The skill is made at level 1 with the other members and raised here. Play hands it to each
    // buff under test as the skill that it comes from.
    CoursesOfBuffs() { skill->Level = 3; } // what rows gain by it

    // Archer and mage are not in the list that Reset goes through, so whatever the last fight did
    // to them has to be undone here. Play calls this for both before anything is given to them.
    void Prepare(Actor& actor, Engine::Vector3 place)
    {
        actor.GetBuffManager()->ClearAllBuffs();
        MakePlain(actor);
        actor.GetNode().SetPosition(place);
        actor.Hero->CKLValue = 0;
        actor.SetActorDefaultTarget(&mate);
        actor.ActorType = TavGamePlay::ActorType::Summon; // whom buffs may lead
        actor.SetActorState(Actor::States::InCheckPointBattle);
        actor.GetActorSkillManager()->StartUpSkills();
    }
    void Attack(Actor& actor, Client::Skill& with, State how)
    {
        // Skill and target are set before the state that makes use of them is turned on.
        actor.CurrentSkill = &with;
        actor.SetLockedTargets({Engine::Ref<TavGamePlay::Actor>(hero)});
        actor.TurnOnBattleState(how);
    }
    /// To dispel, to prolong and to devour.
    void PoisonArcher()
    {
        // Lasts 2.7 s, less than the 3.5 s that Play watches, so that its end can be seen, and
        // also whether the buff under test moves that end. Its type is the one that the blow and
        // the healing in Play have too.
        const auto buff = Make(2, {{600, 3, 10}, {105, 0, 10, 0, 0}});
        buff->EffectType = {Poison};
        buff->Bod = 1;
        buff->CanBeDispel = true;
        buff->BuffDuration = 2.7f;
        buff->EffectCount = 3;
        buff->EffectTimer = 1;
        Give(archer, buff, hero);
    }
    void GiveOneRow(Actor& target, Actor& by, int kind, Row row)
    {
        // The kind is used twice, as the buff's number and as its type. So the blow and the
        // healing in Play, both of kind Poison, are two buffs with the same number, and the curse
        // is one of its own.
        const auto buff = MakeLasting(kind, {std::move(row)}, kind == Curse ? 1 : 0);
        buff->EffectType = {kind};
        Give(target, buff, by);
    }
    // Plays the whole fight once, with the buff on archer and mage, or without any if it is null.
    // All else is the same in both cases, so a difference between two plays comes from the buff.
    void Play(const std::string& subject, const Buff& buff)
    {
        Reset();
        Prepare(archer, {0, 0, 5});
        Prepare(mage, {2, 0, 3});
        PoisonArcher();
        Attack(archer, *archer.GetActorSkillManager()->GetJobSkill(), State::NormalAttacking);
        Attack(mage, *mage.GetActorSkillManager()->GetSkills().front().second, State::SkillAttacking);
        // The attackers get ten steps to begin their attacks before the subject is named and the
        // buff is given. The buff thus meets fighters who are already busy.
        Step(10);
        fight.Look("", false);
        Begin(subject);
        constexpr int strikes = 3; // of the same attack
        // Goes to the manager directly instead of through Give, as it has to name the hero as
        // giver, the skill and the number of strikes.
        const auto give = [&](Actor& actor, const Buff& one)
        { actor.GetBuffManager()->HandleBuffEffect({}, one, hero, skill.get(), 1, {}, strikes); };
        Buff repeated; // works once more
        if (buff)
        {
            // Works on a copy, since the buff may be a row of the tables, which others share. A
            // count of 1 becomes 2, but 0 stays 0. The archer gets the buff as it is and the mage
            // the copy, so one play shows both.
            const auto copy = std::make_shared<Client::BuffItem>(*buff);
            copy->EffectCount += copy->EffectCount > 0 ? 1 : 0;
            repeated = copy;
            give(archer, buff);
            give(mage, repeated);
        }
        // The map sorts by frame, so the order in which they are written doesn't matter. The
        // archer is hit at 0.2 s, healed at 0.6 s and cursed at 1 s; the mage gets the buff again
        // at 0.8 s; and at 1.4 s the archer strikes mate. They refer to locals of Play, which is
        // fine as they run only within Watch.
        const std::map<int, std::function<void()>> deeds{
            // by frame
            {40,
             [&]
             {
                 if (repeated) // he has it already
                 {
                     give(mage, repeated);
                 }
             }},
            {10,
             [&] {
                 GiveOneRow(archer, mate, Poison, {101, 0, 100, 0, 0});
             }},
            {30,
             [&] {
                 GiveOneRow(archer, foe, Poison, {107, 0, 50, 0, 0});
             }},
            {50,
             [&] {
                 GiveOneRow(archer, mate, Curse, {600, 3, -5});
             }},
            {70,
             [&] {
                 GiveOneRow(mate, archer, 0, {101, 0, 50, 0, 0, 0, 0, 0, 1});
             }},
        };
        Watch(3.5,
              [&](int frame)
              {
                  if (const auto deed = deeds.find(frame); deed != deeds.end())
                  {
                      deed->second();
                  }
              });
        // Both are stopped and put on standby, so that they don't go on attacking when the next
        // play begins with Reset.
        for (Actor* const actor : {&archer, &mage})
        {
            actor->StopSkillAttack();
            actor->SetActorState(Actor::States::StandBy);
            actor->TurnOffAllBattleState(State::None);
        }
    }

    Actor& archer = Add(1000508, Side::Enemy, {0, 0, 5});
    // Play has the mage use the first of the skills, so whoever stands here must have at least
    // one.
    Actor& mage = Add(1000404, Side::Enemy, {2, 0, 3});
    const std::shared_ptr<Client::Skill> skill = hero.Hero->InstantiateSkill(1002, 1);
};

TEST_F(CoursesOfBuffs, Buffs)
{
    using Client::BuffEffectType;
    using TavGamePlay::BuffEffect;
    // A copy, because the order is changed below while the list of all effects stays as it is.
    std::vector<BuffEffect> effects(BuffEffect::GetAll().begin(), BuffEffect::GetAll().end());
    for (const auto type : {BuffEffectType::Change_All_Damage_Attr, BuffEffectType::Actor_Drop})
    {
        const auto found = std::ranges::find(effects, type, &BuffEffect::type);
        // Moves one entry to the end and closes the gap: a X b Y becomes a b Y X, and the second
        // pass makes it a b X Y. So Actor_Drop is the very last. Both types have to be in the
        // list, as the entry after the found one is asked for.
        std::rotate(found, found + 1, effects.end()); // what is for good comes last
    }
    const std::string usual = "The fight without them";
    Play(usual, nullptr);
    // The first play only warms up, and its lines are dropped here. The second gives the fight
    // that all others are set against. Assigning keeps the course where it is, so the watches'
    // references stay good.
    course = {}; // now everything is loaded
    Play(usual, nullptr);
    for (const BuffEffect& effect : effects)
    {
        const int kind = static_cast<int>(effect.type);
        constexpr int first = 991'000; // and the kind
        const auto& ids = Client::BinLoader::GetInstance().GetIdsOf("buff_base");
        // The row for kind 501 would be 991501. Kinds without such a row are left out.
        if (std::ranges::find(ids, first + kind) != ids.end())
        {
            const std::string subject = Engine::Concat(kind, " ", effect.name);
            Play(subject, StaticConfigManager::GetInstance().GetBuffItemByItemID(first + kind));
            // Sets this play against the one without a buff, so that the course isn't filled with
            // the same fight for each kind.
            course.KeepDifferences(subject, usual);
        }
    }
    course.Compare("Buffs");
}

/// The same kinds of rows where their columns say something else than in the tables.
TEST_F(CoursesOfBuffs, BuffsOtherwise)
{
    const struct
    {
        const char* words;
        std::vector<Row> rows;
        // Becomes the buff's EffectCount. One is usual; the rows about the gauge and about lost
        // health take more, so that they work repeatedly.
        int ticks = 1;
        // Zero stands for no condition; then EffectConditions is left as MakeLasting made it.
        int condition = 0;
    } others[]{
        {"a hit that grows with each before it, and heals who strikes",
         {{101, 0, 100, 0, 0, 0, 0, 0.5, 0, 0.2, 0.3}}},
        {"hits of a share of somebody's health",
         {{105, 0, 0, 0, 0, 0, 0.02},
          {105, 0, 0, 1, 0, 0, 0.02},
          {105, 0, 0, 2, 0, 0, 0.02},
          {105, 0, 0, 3, 0, 0, 0.02}}},
        {"all skills are ready half a second earlier, and those of one kind by half",
         {{129, 1, -0.5}, {130, 2, 0.5, 2}}},
        {"a shield against spells, which hurts as it ends", {{501, 0, 150, 0, 0, 0, 2, 1, 1}}},
        {"a number goes back to who hits", {{513, 2, 25, 5}}},
        {"armour for each friend", {{521, 3, 5, 1, 1}}},
        {"armour for each of nobody", {{521, 3, 5, 1, 3}}},
        {"a model that there isn't", {{524, 9}}},
        {"passive skills are not to be had", {{534, 2}}},
        {"other skills are not to be had", {{534, 3}}},
        {"no size", {{536, 0}}},
        {"each share of health that is gained fills the gauge", {{541, 2, 1, 0.001, 1, 0, 5}}, 8},
        {"health that is lost becomes armour", {{541, 1, 0, -10, 0, 3, 1}}, 8},
        {"a skill effect for each step of the gauge", {{117, 9}, {543, 2, 2, 0.05, 10010}}, 5},
        {"armour, and held, while he has the curse", {{600, 3, 50}, {301}}, 0, 980001},
    };
    const std::string usual = "The fight without them";
    Play(usual, nullptr);
    course = {}; // now everything is loaded
    Play(usual, nullptr);
    // Counted up before use, so the first buff is number 21. That keeps them apart from 0, 1, 2
    // and 9, which the fight itself gives in Play.
    int id = 20;
    for (const auto& other : others)
    {
        const auto buff = MakeLasting(++id, other.rows, other.condition != 0 ? 3 : 2);
        buff->EffectCount = other.ticks;
        if (other.condition != 0)
        {
            buff->EffectConditions = {other.condition};
        }
        Play(other.words, buff);
        course.KeepDifferences(other.words, usual);
    }
    course.Compare("BuffsOtherwise");
}

/// Each kind of condition, rows from 990001 on: when it holds for an enemy.
TEST_F(CoursesOnAField, Conditions)
{
    Reset();
    // Gives the same number each time, 9, so that the second and third call add to the first buff.
    // The buff that holds him has another number, 8, and doesn't count among the layers.
    const auto addLayer = [&] { Give(foe, MakeLasting(9, {{600, 3, 1}}), hero); };
    // Each situation adds to those before it, as nothing is put back between them: at 8 m foe
    // still has half his health, is held and carries the three layers. A new one in the middle
    // changes what is told for all that follow.
    const std::pair<const char*, std::function<void()>> situations[]{
        {"at first", [] {}},
        {"half his health", [&] { foe.Hero->SetHP(foe.Hero->GetMaxHP() * 0.5f); }},
        {"held", [&] { Give(foe, MakeLasting(8, {{301}}), hero); }},
        {"a buff", addLayer},
        {"its second layer", addLayer},
        {"its third", addLayer},
        {"8 m away",
         [&] {
             foe.GetNode().SetPosition({0, 0, 8});
         }},
        {"a gauge of 50", [&] { foe.Hero->CKLValue = 50; }},
        {"on his way round", [&] { foe.GetCircling().isOnTheWay = true; }},
    };
    // No step is made in this loop, so what is told depends on the changes alone and not on time.
    for (const auto& [name, change] : situations)
    {
        change();
        for (const int id : Client::BinLoader::GetInstance().GetIdsOf("skill_condition"))
        {
            // Asked with the hero as the one who acts and foe as the one looked at. Only
            // conditions that hold get a line; one that doesn't shows by its absence.
            if (id > 990'000 && TavGamePlay::SkillConditionChecker::IsBuffEffectReady(id, hero, foe))
            {
                const auto item = StaticConfigManager::GetInstance().GetSkillConditionByItemID(id);
                course.Tell("An enemy", name,
                            Engine::Concat("kind ", static_cast<int>(item->ConditionType), " with ",
                                           Course::Round(item->ConditionValue)),
                            "holds");
            }
        }
    }
    course.Compare("Conditions");
}

/// What sets off buffs that wait for something, and what ends others early. They are named by number: 103
/// waits for the third trigger of the tables, 203 ends by the third reason.
TEST_F(CoursesOnAField, Triggers)
{
    using Client::HeroAttributes;
    Reset();
    Begin("Everybody");
    Watch(0.1);
    // Hands the hero one buff for each trigger and one for each reason to end, so that a single
    // event shows all that it sets off. With more than a hundred triggers, the numbers from 101 on
    // would run into those from 201 on.
    const auto carry = [&]
    {
        for (int i = 1; i <= static_cast<int>(Client::SkillTriggerCondition::Trigger_By_After_HpChange); ++i)
        {
            const auto waiting = MakeLasting(100 + i, {{117, 0}}, 100);
            waiting->TriggerCondition = static_cast<Client::SkillTriggerCondition>(i);
            // The buff's own number as its floating text: when 103 goes off, the text says which
            // one it was.
            waiting->FloatingEffect = {Engine::ToText(100 + i)};
            Give(hero, waiting, mate);
        }
        for (int i = 1; i <= static_cast<int>(Client::InterruptBuffType::Interrupt_By_SuckCure_Shield_Zero);
             ++i)
        {
            const auto endless = MakeLasting(200 + i, {{600, 3, 1}}, 100);
            endless->InterruptConditions = {static_cast<Client::InterruptBuffType>(i)};
            // With a single layer, the same number given again can't simply pile up. The event
            // "Another of its kind" does that with 201.
            endless->MaxLayers = 1;
            Give(hero, endless, mate);
        }
    };
    // SetBattleAttributes is handed the difference to the present value: to get from 0.5 to 2 it
    // is given 1.5. Thus the attribute ends at the value asked for, whatever it was.
    const auto set = [](Actor& actor, HeroAttributes attribute, float value)
    {
        actor.Hero->SetBattleAttributes(static_cast<int>(attribute),
                                        value - actor.Hero->GetBattleValue(attribute));
    };
    const auto hit = [&](Row row, Actor& by) { Give(hero, Make(1, {std::move(row)}), by); };
    // The order counts, as Reset isn't called between events. Whoever dies stays dead for the
    // rest, so the deaths come last, and the hero's own, after which nothing more can be shown on
    // him, at the very end.
    const struct
    {
        const char* name;
        std::function<void()> act;
    } events[]{
        {"A blow",
         [&] {
             hit({101, 0, 100, 0, 0}, foe);
         }},
        {"A spell",
         [&] {
             hit({103, 0, 100, 0, 0}, foe);
         }},
        {"A hard blow",
         [&] {
             hit({101, 0, 4000, 0, 0}, foe);
         }},
        {"Healing",
         [&] {
             hit({107, 0, 100, 0, 0}, mate);
         }},
        {"A critical blow",
         [&]
         {
             set(foe, HeroAttributes::CriticalChancePercent, 2);
             // The chance is raised for this one blow and is back at 0 before Watch takes its
             // first step, so that nothing else in the second that follows is critical. The dodge
             // and the block below are done in the same way.
             hit({101, 0, 100, 0, 0}, foe);
             set(foe, HeroAttributes::CriticalChancePercent, 0);
         }},
        {"A miss",
         [&]
         {
             set(hero, HeroAttributes::DodgeChancePercent, 5);
             hit({101, 0, 100, 0, 0}, foe);
             set(hero, HeroAttributes::DodgeChancePercent, 0);
         }},
        {"A blow that is blocked",
         [&]
         {
             set(hero, HeroAttributes::BlockChancePercent, 5);
             hit({101, 0, 100, 0, 0}, foe);
             set(hero, HeroAttributes::BlockChancePercent, 0);
         }},
        {"An attack of his own", [&] { Cast(hero, 1001, {&foe}); }},
        {"A shield that breaks",
         [&]
         {
             // The blow of 100 is more than the 50 of the shield, which therefore has to break.
             Give(hero, MakeLasting(5, {{501, 0, 50, 0, 0, 0, 1, 1}}, 9), mate);
             hit({101, 0, 100, 0, 0}, foe);
         }},
        {"A shield for one hit",
         [&]
         {
             Give(hero, MakeLasting(6, {{502, 1}}, 9), mate);
             hit({101, 0, 100, 0, 0}, foe);
         }},
        {"Another of its kind",
         [&] {
             // The same number and row as the first of the endless buffs, but from foe instead of
             // mate.
             Give(hero, MakeLasting(201, {{600, 3, 1}}, 100), foe);
         }},
        {"An interruption", [&] { hero.GetSkillInterruptedForce(); }},
        {"An enemy's death", [&] { last.SetActorToDead(); }},
        {"A friend's death", [&] { mate.SetActorToDead(); }},
        {"His own death", [&] { hero.SetActorToDead(); }},
    };
    for (const auto& event : events)
    {
        // Without Reset this is all that is put back between events: buffs and health, and only
        // for a hero who lives.
        if (!hero.IsDead())
        {
            hero.GetBuffManager()->ClearAllBuffs();
            hero.Hero->SetHeroHP();
        }
        Engine::Random::Seed(1);
        fight.Begin("");
        // The buffs are handed out before Begin, so they are there already when the event's
        // subject starts, and what is told under it comes from the event.
        carry();
        fight.Look("", false);
        Begin(event.name);
        event.act();
        Watch(1);
    }
    course.Compare("Triggers");
}

/// Of every shape and place, for every side and rule, and with ticks: rows from 990100 on.
TEST_F(CoursesOnAField, Effects)
{
    // Fills the list of first targets for the rules that go by it, with one fighter from each
    // side. It is done once, as Reset doesn't touch the list.
    battle->fighters.AddFirstTarget(third);
    battle->fighters.AddFirstTarget(mate);
    Begin("Everybody");
    Watch(0.1);
    for (const int id : Client::BinLoader::GetInstance().GetIdsOf("skill_effect"))
    {
        if (id < 990'100 || id > firstArea)
        {
            continue;
        }
        const auto item = StaticConfigManager::GetInstance().GetSkillEffectItemByItemID(id);
        Reset();
        // Another than foe, whom the effect is handed as its target. A rule that goes by the
        // default target can so be told from one that goes by the given one.
        hero.SetActorDefaultTarget(&second);
        std::string shape;
        // The numbers follow the type, each after a space, so a subject tells the whole shape and
        // two rows of the same type but different size stay apart.
        for (const float number : item->RangeValue)
        {
            shape += " " + Course::Round(number);
        }
        Begin(Engine::Concat("Shape ", item->RangeType, shape, " at ", item->RangePoint, ", rule ",
                             item->TargetType, ", side ", item->TargetSide, ", timer ", item->EffectTimer,
                             " ×", item->EffectCount));
        // The place 1 0 5 is where nobody stands, so an effect laid there differs from one laid
        // round a fighter.
        hero.GetSkillEffectManager()->HandleEffectItems({id}, foe, nullptr, nullptr, {1, 0, 5});
        Watch(item->EffectDuration + 0.2);
    }
    course.Compare("Effects");
}

/// Areas that grow or shrink, and places that can be taken, while both sides come and go: rows from 990400
/// on.
TEST_F(CoursesOnAField, Areas)
{
    constexpr float place = 5;
    // Everybody starts at z = 20, 15 m from the place at z = 5. Mate comes to 1 m from it at 0.1
    // s, foe to 1.9 m at 0.8 s; mate leaves at 1.6 s and foe at 2.5 s. So the area is held by one
    // side, by both, by the other and by nobody. Deeds later than the end of a short effect are
    // not reached.
    const std::map<int, std::function<void()>> deeds{
        // by frame
        {5, [&] { Stand(mate, place - 1); }},
        {40, [&] { Stand(foe, place + 1.9f); }},
        {80, [&] { Stand(mate, 4 * place); }},
        {125, [&] { Stand(foe, 4 * place); }},
    };
    hero.SetActorDefaultTarget(&foe);
    Begin("Everybody");
    Watch(0.1);
    for (const int id : Client::BinLoader::GetInstance().GetIdsOf("skill_effect"))
    {
        if (id < firstArea)
        {
            continue;
        }
        const auto item = StaticConfigManager::GetInstance().GetSkillEffectItemByItemID(id);
        Reset();
        for (Actor* const actor : all)
        {
            // Takes the places that Reset has just given away again, so that only the deeds bring
            // somebody near.
            Stand(*actor, 4 * place);
        }
        const char* const kind = item->IsProgressEffectType ? "A place to take, mode "
                                 : item->IsCheckEffectByActorMove
                                     ? "An area for as long as one is inside, rule "
                                     : "An area that changes, rule ";
        // Asks the same questions in the same order as the text above, so that the number told
        // belongs to the words before it. A row that is both is told as a place to take.
        const int mode = item->IsProgressEffectType       ? static_cast<int>(item->ProgressMode)
                         : item->IsCheckEffectByActorMove ? item->TargetType
                                                          : item->StopChangeRangeType;
        Begin(Engine::Concat(kind, mode, ", row ", id));
        hero.GetSkillEffectManager()->HandleEffectItems({id}, foe, nullptr, nullptr, {0, 0, place});
        Watch(item->EffectDuration + 0.4,
              [&](int frame)
              {
                  if (const auto deed = deeds.find(frame); deed != deeds.end())
                  {
                      deed->second();
                      // Stand sets the position without a walk, so the areas have to be told by
                      // hand. All three do it, also those who haven't moved.
                      for (const Actor* const actor : {&hero, &mate, &foe})
                      {
                          actor->GetCircling().TellAreas(); // as whoever walks does
                      }
                  }
              });
    }
    course.Compare("Areas");
}

/// Everybody stands elsewhere, and each has something that a rule goes by.
TEST_F(CoursesOnAField, Targets)
{
    using TavGamePlay::FindAttackTargetTypes;
    Reset();
    // The numbers in the arrays go by index in the list of fighters. All differ in hatred, so that
    // the most and the least hated are clear: mate has the most with 9, second the most among the
    // enemies with 7, and third the least with 1.
    for (size_t i = 0; i < all.size(); ++i)
    {
        Client::Hero& one = *all[i]->Hero;
        one.SetBattleAttributes(static_cast<int>(Client::HeroAttributes::Hatred),
                                std::array{3, 9, 4, 7, 1, 5}[i]);
        one.SetBattleAttributes(static_cast<int>(Client::HeroAttributes::MaxHp),
                                std::array{0, 500, 900, 0, 2000, 100}[i]);
        // Comes after MaxHp, as the share is taken of the raised maximum. Second has the smallest
        // share with 0.2, and last is the only one unhurt.
        one.SetHP(one.GetMaxHP() * std::array{0.9f, 0.5f, 0.7f, 0.2f, 0.6f, 1.0f}[i]);
    }
    // The locked target, the default target and the first targets are all different fighters, so
    // the answer shows which of them a rule goes by.
    hero.SetLockedTargets({Engine::Ref<TavGamePlay::Actor>(third)});
    hero.SetActorDefaultTarget(&second);
    battle->fighters.AddFirstTarget(last);
    battle->fighters.AddFirstTarget(mate);
    // Asks one rule for each side and tells whom it finds, in the order in which they are found. A
    // range below zero is told as anywhere.
    const auto tell = [&](const std::string& subject, Actor& seeker, int rule, float range)
    {
        for (const auto& [side, name] :
             {std::pair(Side::Enemy, "enemies"), {Side::Player, "own side"}, {Side::AllSide, "both"}})
        {
            TavGamePlay::ActorList found;
            seeker.GetFindAttackTargetsAI()->FindAttackTargetsByRuleId(
                found, static_cast<FindAttackTargetTypes>(rule), side, range, 2);
            std::string names;
            for (const auto& one : found)
            {
                const Engine::Vector3 place = one->GetNode().GetPosition();
                // A rule can also answer with an actor who isn't one of the six and only marks a
                // place. He is told by his x and z.
                const bool isFighter = std::ranges::find(all, one.Get()) != all.end();
                names += (names.empty() ? "" : ", ") +
                         (isFighter ? Testing::NameOf(one.Get())
                                    : Engine::Concat("the place ", Course::Round(place.x), " ",
                                                     Course::Round(place.z)));
            }
            course.Tell(subject, range < 0 ? "anywhere" : "within 5 m", name,
                        names.empty() ? "nobody" : names);
        }
    };
    const auto& rules = Engine::FindClass<FindAttackTargetTypes>()->GetEnumerators();
    // The rules are taken from the enumeration itself, so a new one is asked without a change
    // here.
    for (const auto& rule : std::span(rules).subspan(1)) // the first is none
    {
        for (const float range : {-1.0f, 5.0f})
        {
            tell(Engine::Concat("Rule ", rule.second), hero, rule.second, range);
        }
    }
    // Set only now, so that the rules above are asked without a boss, a centre or a team soul. The
    // two rules below are then asked twice, by the hero and by foe, who is the boss himself.
    battle->phase.mode = TavGamePlay::BattleModes::BattleMode_B;
    battle->circle.boss = foe;
    battle->circle.Centre = Engine::Node::Create("centre");
    battle->circle.Centre->SetPosition({1, 0, -2});
    clientBattle->TeamSoulActor = mate;
    for (const auto rule :
         {FindAttackTargetTypes::All_Team_Formation_Center, FindAttackTargetTypes::Team_Soul})
    {
        const int number = static_cast<int>(rule);
        tell(Engine::Concat("Rule ", number, " round a boss"), hero, number, -1);
        tell(Engine::Concat("Rule ", number, " of the boss"), foe, number, -1);
    }
    course.Compare("Targets");
}

} // namespace
