/*
 * Works out how far a hero's health, shield and absorbing shield reach, and puts that on whichever
 * of the three bars are given.
 */
#include "client/hud/HealthBars.h"
#include "client/heroes/Hero.h"
#include "engine/widgets/ProgressBar.h"
#include "engine/widgets/Sprite.h"

namespace Client
{

HealthShares HealthShares::Of(float health, float shield, float absorb, float maximum)
{
    // Avoids a division by zero; all three shares are then 0.
    if (maximum <= 0)
    {
        return {};
    }
    const float total = shield + health + absorb;
    // With 50, 20 and 10 of 100 the shares are 0.5, 0.7 and 0.8. With 60, 30 and 30 the sum of 120
    // becomes the whole: health 0.5, shield 0.75, while absorb is still measured by the maximum
    // and gives 1.2.
    const float whole = total / maximum > 1 ? total : maximum;
    return {health / whole, (shield + health) / whole, total / maximum};
}

HealthShares HealthShares::Of(Hero& hero)
{
    return Of(hero.GetHP(), hero.ShieldData.ShieldValue, hero.ShieldSuckCureData.ShieldValue,
              hero.GetMaxHP());
}

void HealthBars::Show(Hero& hero) const
{
    const HealthShares shares = HealthShares::Of(hero);
    if (health != nullptr)
    {
        health->SetValue(shares.health);
    }
    if (shield != nullptr)
    {
        const bool isShown = hero.ShieldData.ShieldValue > 0;
        shield->SetValue(shares.shield);
        shield->SetAlpha(isShown ? 1.0f : 0.0f);
        // The picture is chosen only while the shield is seen.
        if (auto* picture = dynamic_cast<Engine::Sprite*>(shield->foreground.Get()); isShown && picture)
        {
            picture->SetSpriteName(hero.ShieldData.ShieldType == 1 ? "shield" : "spell_shield");
        }
    }
    if (absorb != nullptr)
    {
        absorb->SetValue(shares.absorb);
        absorb->SetAlpha(hero.ShieldSuckCureData.ShieldValue != 0 ? 1.0f : 0.0f);
    }
}

} // namespace Client
