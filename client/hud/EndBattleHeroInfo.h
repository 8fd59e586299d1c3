#pragma once

#include "engine/core/Ref.h"
#include "engine/scene/Component.h"

namespace Engine
{
class Label;
class Picture;
class ProgressBar;
class Sprite;
} // namespace Engine

namespace Client
{

class Hero;

/// A hero on the result screen, with what the battle taught it.
class EndBattleHeroInfo : public Engine::Component
{
public:
    Engine::Link<Engine::Sprite> QualityBg;
    Engine::Link<Engine::Picture> HeroIcon;
    Engine::Link<Engine::ProgressBar> XpBar;
    Engine::Link<Engine::Label> LevelLabel;
    Engine::Link<Engine::Label> ExpLabel;

    void InitInfo(Hero& hero, int exp);
};

/// A prize on the result screen.
class EndBattleItemInfo : public Engine::Component
{
public:
    Engine::Link<Engine::Sprite> QualityBg;
    Engine::Link<Engine::Picture> ItemIcon;
    Engine::Link<Engine::Label> CountLabel;

    void InitInfo(int itemId, int count);
};

} // namespace Client
