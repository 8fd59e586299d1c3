#pragma once

#include "engine/core/Asset.h"
#include "engine/core/Math.h"
#include "engine/core/Ref.h"

namespace Engine
{
class AudioClip;
class Texture;
} // namespace Engine

namespace Client
{

class StoryPanel;

enum class StoryCommandType
{
    Dialog,
    PlaySound,
    Animation,
    Create,
    Movement,
    SplashScreen,
    FlashToNextBattle,
    StartNextBattleSection,
    StartCheckPointBattle,
    HideStroyDialog,
    GuideDialog,
    AsideDialog,
    ShowNextButton,
    HideCharacterInScene,
    PauseBGM,
    PlayBGM
};

enum class Direction
{
    LEFT,
    RIGHT
};

/// One step of a story, as content writes it.
struct StoryCommand
{
    StoryCommandType Type{};
    Engine::Ref<StoryPanel> Panel; // that shows it
    bool IsCanChangePSR = false;   // a new portrait stands as the next three say
    Direction Dir{};               // the speaker's side
    Engine::Vector3 Position{0};
    Engine::Vector3 Scale{1}; // its x alone
    Engine::Vector3 Rotation{0};
    int ID = -1; // who speaks, by character; in the scene, by monster
    std::string Content;
    std::string Animation; // a trigger
    Engine::Held<Engine::AudioClip> Audio;
    std::vector<int> ItemIDs; // who joins the battle
    std::vector<Engine::Vector2> NPCPositionOffsets;
    bool IsInScene = false; // fighters move, not a portrait
    Engine::Vector3 CastPosition{0};
    bool IsUseTypewriter = true;
    Engine::Held<Engine::Texture> ButtonTexture;
    float Delay = 0;    // seconds before the next one
    bool IsAuto = true; // else it waits for a tap
    float Duration = 0;
    bool ShowDetail = true;
    bool IsExcuted = false; // in this play

    void Execute();
};

} // namespace Client
