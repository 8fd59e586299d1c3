#pragma once

#include "client/actors/ComponentLocator.h"
#include "engine/core/Ref.h"

namespace TavGamePlay
{

class Actor;

/// What a fighter shows of his casts, his shields and his end, in effects and sounds. Nothing of it changes
/// the fight. What stands over him is FighterDisplay's, which hears his news.
class ActorShow
{
public:
    using Locators = Client::ComponentLocator::Locators;

    explicit ActorShow(Actor& actor) : actor(actor) {}

    /// A pooled effect that hangs on a part of the model for so long.
    void ShowEffectAt(const std::string& path, Locators part, float seconds,
                      const std::function<void(Engine::Node&)>& shown = {});

    // A cast.
    void Flash();
    void ChangeFlashLayer(int layer);
    void ShowProgress(); // of one that takes time
    /// Whom it will hit.
    void MarkTargets();

    /// Taps on it take a shield away.
    void ShowClickButton(Actor* attacker);
    void RemoveClickButton();

    void ShowDeath();
    void PlayDeathAudio();
    void DropCoins();

    /// Fights of others are not counted on this player's screen.
    bool CanShowNumbers(const Actor* attacker) const;

private:
    Actor& actor;
    Engine::Ref<Engine::Node> flash;
    Engine::Ref<Engine::Node> clickButton;
};

} // namespace TavGamePlay
