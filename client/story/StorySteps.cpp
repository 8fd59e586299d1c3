/*
 * Turns one story command into its effect on battle, sound and panel. Steps pairs a command type
 * with up to two functions, act for the world and show for the panel, and StoryStep::Run looks the
 * type up and calls show, then act. The functions keep no state of their own and take what they
 * need from the command and Services, so act also works when StorySkip has no panel to give.
 */
#include "client/story/StorySteps.h"
#include "client/actors/Actor.h"
#include "client/assets/PoolManager.h"
#include "client/base/Services.h"
#include "client/battle/BattleCourse.h"
#include "client/battle/BattleManager.h"
#include "client/battle/Fighters.h"
#include "client/services/Audio.h"
#include "client/story/StoryCharactersPool.h"
#include "client/story/StoryPanel.h"
#include "client/story/Vanishing.h"
#include "engine/animation/Animator.h"
#include "engine/animation/ScaleTween.h"
#include "engine/audio/AudioClip.h"
#include "engine/core/Describe.h"

namespace Client
{

using TavGamePlay::Actor;
using TavGamePlay::BattleCourse;
using TavGamePlay::Fighters;

namespace
{

void CallFriends(const StoryCommand& command)
{
    Services::battleManager->InsertAvatarToBattle(command.ItemIDs, command.NPCPositionOffsets);
}

void FlashScreen(const StoryCommand& command)
{
    Services::battleManager->SplashScreenInBattle(command.Duration);
}

void FlashTeam(const StoryCommand&)
{
    BattleCourse::Of(*Services::battle).FlashBattleToNextWaypoint();
}

void GoOnWithNextSection(const StoryCommand&)
{
    BattleCourse::Of(*Services::battle).ReadyToSetPlayerToNextBattle();
}

void StartFight(const StoryCommand&)
{
    BattleCourse::Of(*Services::battle).AllActorsStartCheckPointBattle();
}

void MoveFighter(const StoryCommand& command)
{
    // MovePortrait takes the commands that are not in the scene, so one Animation command moves
    // either the fighters or a portrait.
    if (!command.IsInScene)
    {
        return;
    }
    for (const auto& actor : Fighters::Of(*Services::battle).FindMonsters(command.ID))
    {
        if (auto* const animator = actor->ActorAnimator())
        {
            animator->SetTrigger(command.Animation);
        }
    }
}

// The actor comes by value, since a reference might not outlast the first wait. He starts to
// shrink after 2.4 seconds and vanishes after 2.4 + 0.15 = 2.55.
Engine::Routine Leave(Engine::Ref<Actor> actor)
{
    constexpr float beforeShrinking = 2.4f;
    constexpr float shrinking = 0.15f;
    co_await Engine::WaitSeconds(beforeShrinking);
    if (actor->Avatar)
    {
        Engine::Node& avatar = *actor->Avatar;
        // Only x and z go to 0; y keeps its scale, so the figure narrows to an upright line.
        Engine::ScaleTween::Begin(avatar, shrinking, {0, avatar.GetLocalScale().y, 0}).isScaled = true;
    }
    co_await Engine::WaitSeconds(shrinking);
    Vanish(*actor); // the fight does not wait for him
}

void SendAway(const StoryCommand& command)
{
    constexpr float effectTime = 5;
    for (const auto& actor : Fighters::Of(*Services::battle).FindMonsters(command.ID))
    {
        // Runs when the effect is there, which may be later. The actor may be gone by then, but
        // the effect must go back to the pool all the same; its 5 seconds are well past the 2.55
        // of Leave.
        const auto shown = [actor](Engine::Node* effect)
        {
            if (actor)
            {
                actor->StartRoutine(Leave(actor));
            }
            PoolManager::GetInstance().Store(effect, effectTime);
        };
        PoolManager::GetInstance().InstantiateTemplate(shown,
                                                       "TavPrefabs/Auxiliary/AvatarDisappearEffect.prefab",
                                                       actor->GetNode().GetPosition(), {1, 0, 0, 0});
    }
}

void PlayGuideVoice(const StoryCommand& command)
{
    // Without an audio service the step passes in silence, and the story goes on.
    if (Services::audio)
    {
        Services::audio->PlayGuideAudio(command.Audio);
    }
}

void PauseMusic(const StoryCommand&)
{
    if (Services::audio)
    {
        Services::audio->PauseBgMusic();
    }
}

void PlayMusic(const StoryCommand&)
{
    if (Services::audio)
    {
        Services::audio->PlayBgMusic();
    }
}

/// A new kind is a line here, with a number of its own.
constexpr StoryStep Steps[] = {
    {StoryCommandType::Dialog, "Dialog", &StoryCharactersPool::PlayStoryAudio, &StoryPanel::ShowLine},
    {StoryCommandType::PlaySound, "PlaySound", &StoryCharactersPool::PlayStoryAudio},
    {StoryCommandType::Animation, "Animation", &MoveFighter, &StoryPanel::MovePortrait},
    {StoryCommandType::Create, "Create", &CallFriends},
    {StoryCommandType::Movement, "Movement", nullptr},
    {StoryCommandType::SplashScreen, "SplashScreen", &FlashScreen},
    {StoryCommandType::FlashToNextBattle, "FlashToNextBattle", &FlashTeam},
    {StoryCommandType::StartNextBattleSection, "StartNextBattleSection", &GoOnWithNextSection},
    {StoryCommandType::StartCheckPointBattle, "StartCheckPointBattle", &StartFight},
    {StoryCommandType::HideStroyDialog, "HideStroyDialog", nullptr, &StoryPanel::HideDialog},
    {StoryCommandType::GuideDialog, "GuideDialog", &PlayGuideVoice, &StoryPanel::ShowGuideLine},
    {StoryCommandType::AsideDialog, "AsideDialog", &StoryCharactersPool::PlayStoryAudio,
     &StoryPanel::ShowAsideLine},
    {StoryCommandType::ShowNextButton, "ShowNextButton", nullptr, &StoryPanel::ShowNextButton},
    {StoryCommandType::HideCharacterInScene, "HideCharacterInScene", &SendAway},
    {StoryCommandType::PauseBGM, "PauseBGM", &PauseMusic},
    {StoryCommandType::PlayBGM, "PlayBGM", &PlayMusic}};

} // namespace

void StoryStep::Run(const StoryCommand& command)
{
    const Engine::Ref<StoryPanel> panel = command.Panel;
    // Before the lookup, so that a type without functions, such as Movement, still resets mask and
    // next button.
    if (panel)
    {
        panel->BeginStep();
    }
    const auto* const step = std::ranges::find(Steps, command.Type, &StoryStep::type);
    if (step == std::end(Steps))
    {
        return;
    }
    // Shown before act, which may end the story: done afterwards, show would open a box on a panel
    // that Reset has just cleared.
    if (panel && step->show != nullptr)
    {
        (panel.Get()->*step->show)(command);
    }
    if (step->act != nullptr)
    {
        step->act(command);
    }
}

} // namespace Client

DESCRIBE(Client::StoryCommandType)
{
    for (const Client::StoryStep& step : Client::Steps)
    {
        // Names come from the same table that Run searches, so a type added there is named here as
        // well.
        Names({{step.name, step.type}});
    }
}
