#pragma once

#include "client/hud/CastPhases.h"
#include "engine/scene/Component.h"

namespace Engine
{
class AlphaTween;
class Label;
class Picture;
class ProgressBar;
class Sprite;
class Widget;
} // namespace Engine

namespace TavNotification
{
class TavEventArgs;
}

namespace Client
{

/// What any fighter but the boss casts, over its head. It goes back to the pool by itself.
class EnemySkillProgressBar : public Engine::Component
{
public:
    Engine::Link<Engine::Widget> Widget;
    Engine::Link<Engine::ProgressBar> ProgressBar;     // of what can be interrupted
    Engine::Link<Engine::ProgressBar> GrayProgressBar; // of what cannot
    Engine::Link<Engine::Picture> SkillIcon;
    Engine::Link<Engine::Sprite> SkillIconSprite; // for skills without a picture
    Engine::Link<Engine::AlphaTween> TweenAlphaEffect;
    Engine::Link<Engine::Label> SkillName;
    Engine::Link<Engine::Sprite> SkillBarSprite;
    Engine::Link<Engine::Sprite> InterruptText;

    static void ShowOver(TavGamePlay::Actor& actor);
    void InitProgressBar(TavGamePlay::Actor& actor);
    void Store();

private:
    void OnEnabled() override;
    void OnFrame() override;
    void OnInterrupting(Engine::Object* sender, TavNotification::TavEventArgs* arguments);
    void OnActorIsDead(Engine::Object* sender, TavNotification::TavEventArgs* arguments);
    void OnPlayAgain(Engine::Object*, TavNotification::TavEventArgs*) { Store(); }
    void OnShowBattleUI(Engine::Object* sender, TavNotification::TavEventArgs* arguments);
    void OnHideBattleUI(Engine::Object* sender, TavNotification::TavEventArgs* arguments);

    void ShowSkill();
    void ConfigNoneMode(float delay);

    CastPhases cast;
    Engine::Link<Engine::ProgressBar> slider;
    bool isEnding = false; // on its way to the pool already
};

} // namespace Client
