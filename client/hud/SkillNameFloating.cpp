/*
 * Shows a skill's name and icon above a node for a given time. StartShow fills the label, lets the
 * follower track the target and hands the node to the pool with a delay, so nothing else has to
 * end the show. In between, the battle UI events switch the widget's alpha between 0 and 1 without
 * touching that delay.
 */
#include "client/hud/SkillNameFloating.h"
#include "client/assets/AssetLoader.h"
#include "client/assets/PoolManager.h"
#include "client/base/NotificationCenter.h"
#include "client/config/GlobalConstants.h"
#include "client/render/camera/UIFollowTarget.h"
#include "engine/core/Describe.h"
#include "engine/core/Text.h"
#include "engine/graphics/Texture.h"
#include "engine/scene/Node.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/Picture.h"

namespace Client
{

void SkillNameFloating::OnEnabled()
{
    using TavNotification::Events;
    auto& bus = TavNotification::NotificationCenter::GetInstance();
    bus.AddWhileOn<&SkillNameFloating::OnShowBattleUI>(Events::SHOW_BATTLE_UI, *this);
    bus.AddWhileOn<&SkillNameFloating::OnHideBattleUI>(Events::HIDE_BATTLE_UI, *this);
}

void SkillNameFloating::StartShow(const std::string& name, int job, const std::string& icon,
                                  Engine::Node& target, float seconds)
{
    const auto& colors = TavAux::GlobalConstants::JobColorHexCode;
    const auto index = static_cast<size_t>(job);
    // The colour goes in as a markup tag around the name. A negative job becomes a huge index in
    // the cast, so it fails the bounds test like one that is too large, and the name stays plain.
    NameLabel->SetText(index < colors.size() ? Engine::Concat("[", colors[index], "]", name, "[-]") : name);
    SkillTexture->SetTexture(AssetLoader::LoadAsset<Engine::Texture>(icon));
    // A hide event may have left a reused widget at alpha 0.
    Widget->SetAlpha(1);
    if (auto* follower = Get<UIFollowTarget>())
    {
        follower->Follow(target, 55);
    }
    PoolManager::GetInstance().Store(&GetNode(), seconds);
}

void SkillNameFloating::OnShowBattleUI(Engine::Object*, TavNotification::TavEventArgs*)
{
    Widget->SetAlpha(1);
}

void SkillNameFloating::OnHideBattleUI(Engine::Object*, TavNotification::TavEventArgs*)
{
    Widget->SetAlpha(0);
}

} // namespace Client

DESCRIBE(Client::SkillNameFloating, Engine::Component)
{
    Field("Widget", &Self::Widget);
    Field("NameLabel", &Self::NameLabel);
    Field("SkillTexture", &Self::SkillTexture);
}
