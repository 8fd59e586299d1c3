#include "client/story/Vanishing.h"
#include "client/actors/Actor.h"
#include "client/actors/ActorNews.h"
#include "client/heroes/Hero.h"
#include "client/records/HeroRecords.h"

namespace Client
{

void Vanish(TavGamePlay::Actor& actor)
{
    if (actor.IsDead())
    {
        return;
    }
    // For the battle he is dead, but without a sound, a light, or a body that counts.
    const Engine::Ref<TavGamePlay::Actor> self(actor);
    const std::shared_ptr<Hero> hero = actor.Hero;
    const auto character = hero->CharacterItem;
    if (character)
    {
        const auto silent = std::make_shared<HeroCharacterItem>(*character);
        silent->DeadParticleFX.clear();
        silent->DeathAudio = 0;
        hero->CharacterItem = silent;
    }
    const std::string tag = actor.GetNode().GetTag();
    if (actor.Side == BattleSide::Player)
    {
        actor.GetNode().SetTag(""); // the fallen are counted by it
    }
    actor.SetActorToDead();
    hero->CharacterItem = character;
    if (self)
    {
        actor.Tell(TavGamePlay::News::NumbersEnded{});
        actor.GetNode().SetTag(tag);
        actor.GetNode().SetActive(false);
    }
}

} // namespace Client
