/*
 * Plays one short show of a skill's icon on a pooled node and then gives the node back.
 * ConfigDisplayInfo resets what an earlier use left behind, loads the icon and places the node
 * according to the type. A spread runs on delayed tweens, while the two floating types are moved
 * by OnFrame for as long as isMoving is set. The shows finish in End, which stops the movement and
 * stores the node.
 */
#include "client/hud/SkillIconFloating.h"
#include "client/assets/AssetUnloadMode.h"
#include "client/assets/PoolManager.h"
#include "client/hud/HudEffects.h"
#include "client/hud/SkillProgresBar.h"
#include "client/records/SkillItem.h"
#include "client/records/StaticConfigManager.h"
#include "engine/animation/ScaleTween.h"
#include "engine/core/Describe.h"
#include "engine/graphics/Texture2D.h"
#include "engine/scene/Node.h"
#include "engine/scene/Time.h"
#include "engine/widgets/AlphaTween.h"
#include "engine/widgets/Picture.h"
#include "engine/widgets/Sprite.h"

namespace Client
{

void SkillIconFloating::ConfigDisplayInfo(int skillId, Engine::Vector3 start, SkillIconFloatingType newType,
                                          SkillProgresBar* target)
{
    type = newType;
    progressBar = target;
    displayTime = 0;
    isMoving = true;
    // The new picture comes through a callback, so the old one is cleared first. If no item is
    // found for the id, the icon stays blank.
    SkillIcon->SetTexture(nullptr);
    if (const auto item =
            StaticConfigManager::GetInstance().Find(&StaticConfigManager::GetSkillItemByItemID, skillId))
    {
        // Holds a Ref to the icon and tests it on arrival, since the icon may be gone by then.
        const auto arrived =
            [icon = Engine::Ref(SkillIcon.Get())](const std::shared_ptr<Engine::Texture2D>& texture)
        {
            if (icon)
            {
                icon->SetTexture(Engine::Held<Engine::Texture>(texture));
            }
        };
        PoolManager::GetInstance().LoadTexture2d(arrived, item->Icon, AssetUnloadMode::Normal);
    }
    Engine::Node& node = GetNode();
    // An earlier show may have left the node scaled to 2 or 0.65 and faded out.
    node.SetLocalScale(Engine::Vector3(1));
    Widget->SetAlpha(1);
    switch (type)
    {
    case SkillIconFloatingType::SpreadOnActor:
        node.SetPosition(HudEffects::ToInterface(start) + Engine::Vector3(0, 0.25f, 0));
        Spread();
        break;
    case SkillIconFloatingType::FloatingToProgressBar:
        node.SetPosition(start);
        HudEffects::ShowOn(node, "TavPrefabs/UI/ParticleFX/tail_particleFX.prefab", 1);
        Engine::ScaleTween::Begin(node, 0.5f, Engine::Vector3(0.65f));
        break;
    case SkillIconFloatingType::FloatingOnActor:
        node.SetPosition(HudEffects::ToInterface(start));
        // OnFrame turns the node on this path, so a reused one has to start unturned.
        node.SetRotation({1, 0, 0, 0});
        end = node.GetPosition() + Engine::Vector3(0, 0.4f, 0);
        break;
    case SkillIconFloatingType::None:
        End();
        break;
    }
}

void SkillIconFloating::Spread()
{
    isMoving = false;
    SkillBorder->SetAlpha(1);
    HudEffects::ShowOn(GetNode(), "TavPrefabs/UI/ParticleFX/skill_icon_spread.prefab", 1);
    // Starts after 0.3 s and lasts 0.7 s, so it is over just as End(1) stores the node. Change the
    // three times together.
    const auto burst = [this]
    {
        Engine::ScaleTween::Begin(GetNode(), 0.7f, Engine::Vector3(2));
        Engine::AlphaTween::Begin(GetNode(), 0.7f, 0);
    };
    CallLater(0.3f, burst);
    End(1);
}

void SkillIconFloating::OnFrame()
{
    if (!isMoving)
    {
        return;
    }
    Engine::Node& node = GetNode();
    const float seconds = Engine::Time::Delta();
    displayTime += seconds;
    if (type == SkillIconFloatingType::FloatingToProgressBar)
    {
        if (!progressBar)
        {
            End();
            return;
        }
        const Engine::Vector3 goal = progressBar->SkillIconContainer->GetPosition();
        // Covers a share of the remaining way, so the icon slows down as it nears the bar: 0.02 s
        // gives 0.14. The cap at 1 keeps a long frame from overshooting.
        node.SetPosition(glm::mix(node.GetPosition(), goal, std::min(7 * seconds, 1.0f)));
        if (glm::distance(node.GetPosition(), goal) < 0.01f)
        {
            progressBar->Widget->SetAlpha(1);
            End();
        }
        return;
    }
    // One share drives both rise and turn: 0.02 s gives 0.1 of the remaining way and 18 degrees.
    const float share = std::min(5 * seconds, 1.0f);
    node.SetPosition(glm::mix(node.GetPosition(), end, share));
    node.Rotate({0, 180 * share, 0});
    if (displayTime >= 0.6f)
    {
        End();
    }
}

void SkillIconFloating::End(float delay)
{
    isMoving = false;
    PoolManager::GetInstance().Store(&GetNode(), delay);
}

} // namespace Client

DESCRIBE(Client::SkillIconFloating, Engine::Component)
{
    Field("SkillIcon", &Self::SkillIcon);
    Field("SkillBorder", &Self::SkillBorder);
    Field("Widget", &Self::Widget);
}
