/*
 * Holds together what floats over one fighter: the links to him, his bar and his numbers, with one
 * private Show for each kind of news. Follow is the only way in from outside; after that the news
 * drives everything through Hear.
 */
#pragma once

#include "client/actors/ActorNews.h"
#include "engine/core/Ref.h"
#include "engine/scene/Component.h"

namespace TavGamePlay
{
class HeroStatusInfoBar;
}

namespace Client
{

class NumberFloating;

/// All that the interface shows over a fighter: it comes with the fighter's first news and draws them. A
/// fight goes on alike without it.
class FighterDisplay : public Engine::Component
{
public:
    // Meant to be called once, right after the component is added, because each call subscribes
    // Hear to the fighter's news.
    void Follow(TavGamePlay::Actor& fighter);

private:
    // Drops the news when the fighter is gone, so no Show has to test `actor`.
    void Hear(const TavGamePlay::ActorNews& news);

    void Show(const TavGamePlay::News::Dressed& news);
    void Show(const TavGamePlay::News::NumbersWanted& news);
    void Show(const TavGamePlay::News::NumbersEnded& news);
    void Show(const TavGamePlay::News::NumbersHidden& news);
    void Show(const TavGamePlay::News::BarWanted& news);
    void Show(const TavGamePlay::News::BarEnded& news);
    void Show(const TavGamePlay::News::BarHidden& news);
    void Show(const TavGamePlay::News::Unseen& news);
    void Show(const TavGamePlay::News::Damaged& news);
    void Show(const TavGamePlay::News::Absorbed& news);
    void Show(const TavGamePlay::News::Blocked& news);
    void Show(const TavGamePlay::News::Immune& news);
    void Show(const TavGamePlay::News::Interrupted& news);
    void Show(const TavGamePlay::News::HealthChanged& news);
    void Show(const TavGamePlay::News::BuffNamed& news);
    void Show(const TavGamePlay::News::BuffIcon& news);
    void Show(const TavGamePlay::News::Casting& news);
    void Show(const TavGamePlay::News::SkillNamed& news);
    void Show(const TavGamePlay::News::SkillSuffered& news);
    void Show(const TavGamePlay::News::SkillChanged& news);
    void Show(const TavGamePlay::News::SkillAwaited& news);
    void Show(const TavGamePlay::News::Dropped& news);
    void Show(const TavGamePlay::News::EnergyBallsWanted& news);
    void Show(const TavGamePlay::News::EnergyBallsLost& news);
    void Show(const TavGamePlay::News::Introduced& news);
    void Show(const TavGamePlay::News::Violent& news);
    void Show(const TavGamePlay::News::Speaking& news);
    void Show(const TavGamePlay::News::Choosable& news);

    // Null is allowed and changes nothing. Given the bar that is already held, it sets it up
    // again.
    void BeginBar(TavGamePlay::HeroStatusInfoBar* made);
    void PlaceBar();
    /// Fights of others are not counted on this player's screen.
    bool IsCounted(const TavGamePlay::Actor* attacker) const;

    // Empty until Follow.
    Engine::Ref<TavGamePlay::Actor> actor;
    // Also noted in the actor's `statusInfoBar`; both must be set and cleared together.
    Engine::Ref<TavGamePlay::HeroStatusInfoBar> bar;
    // Empty until the label arrives from its pool, so each use needs a test.
    Engine::Ref<NumberFloating> numbers;
};

} // namespace Client
