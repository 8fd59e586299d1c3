/*
 * Fills the result screen's entries for heroes and prizes from the static records. Each InitInfo
 * writes its widgets once and keeps nothing, so a later change of the hero doesn't show until it
 * is called again.
 */
#include "client/hud/EndBattleHeroInfo.h"
#include "client/assets/AssetLoader.h"
#include "client/heroes/Hero.h"
#include "client/records/HeroRecords.h"
#include "client/records/ItemRecords.h"
#include "client/records/StaticConfigManager.h"
#include "client/ui/labels/QualityLooks.h"
#include "engine/core/Describe.h"
#include "engine/core/Numbers.h"
#include "engine/core/Text.h"
#include "engine/graphics/Texture.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/Picture.h"
#include "engine/widgets/ProgressBar.h"
#include "engine/widgets/Sprite.h"

namespace Client
{

void EndBattleHeroInfo::InitInfo(Hero& hero, int exp)
{
    HeroIcon->SetTexture(AssetLoader::LoadAsset<Engine::Texture>(hero.CharacterItem->Icon));
    constexpr int frames = 5; // heroes have more grades
    // Grades outside 1 to 5 take the nearest frame: a hero of grade 7 gets that of 5.
    QualityBg->SetSpriteName(QualityLooks::GetBorderBoxColor(std::clamp(hero.Quality, 1, frames)));
    LevelLabel->SetText(Engine::ToText(hero.Level));
    const auto level =
        StaticConfigManager::GetInstance().Find(&StaticConfigManager::GetHeroLevelItemByItemID, hero.Level);
    // The first value of the level's record is what fills the bar. With no record or no values it
    // is 0, and the bar stays empty instead of dividing by zero. With 30 of 120 points it stands
    // at 0.25.
    const int needed = level && !level->XpValue.empty() ? level->XpValue[0] : 0;
    XpBar->SetValue(needed > 0 ? static_cast<float>(hero.XP) / static_cast<float>(needed) : 0);
    ExpLabel->SetText(Engine::Concat("EXP+", exp));
}

void EndBattleItemInfo::InitInfo(int itemId, int count)
{
    // An unknown item leaves the icon and the frame as they were, but its count is still written.
    if (const auto item =
            StaticConfigManager::GetInstance().Find(&StaticConfigManager::GetItemItemByItemID, itemId))
    {
        ItemIcon->SetTexture(AssetLoader::LoadAsset<Engine::Texture>(item->Icon));
        QualityBg->SetSpriteName(QualityLooks::GetBorderBoxColor(item->Quality));
    }
    CountLabel->SetText(Engine::ToText(count));
}

} // namespace Client

DESCRIBE(Client::EndBattleHeroInfo, Engine::Component)
{
    Field("QualityBg", &Self::QualityBg);
    Field("HeroIcon", &Self::HeroIcon);
    Field("XpBar", &Self::XpBar);
    Field("LevelLabel", &Self::LevelLabel);
    Field("ExpLabel", &Self::ExpLabel);
    Method("InitInfo", &Self::InitInfo);
}

DESCRIBE(Client::EndBattleItemInfo, Engine::Component)
{
    Field("QualityBg", &Self::QualityBg);
    Field("ItemIcon", &Self::ItemIcon);
    Field("CountLabel", &Self::CountLabel);
    Method("InitInfo", &Self::InitInfo);
}
