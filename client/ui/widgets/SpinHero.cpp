/*
 * Shows a hero's model in a panel by playing his show action, loaded from the path in his
 * character record, and turns him under a finger. PlayShowAction either reveals the node at once,
 * or loads the action a single time and goes on to Perform, which starts it. InitData hides the
 * node beforehand, and the loaded action is destroyed together with the component.
 */
#include "client/ui/widgets/SpinHero.h"
#include "client/base/DiskManager.h"
#include "client/battle/SkillPreloading.h"
#include "client/playerdata/Player.h"
#include "client/records/HeroRecords.h"
#include "client/records/StaticConfigManager.h"
#include "client/skills/performing/SkillBehaviour.h"
#include "client/ui/panels/UIManager.h"
#include "engine/animation/Animator.h"
#include "engine/core/Describe.h"
#include "engine/scene/Node.h"
#include "engine/widgets/InterfaceCamera.h"

namespace Client
{

void SpinHero::InitData()
{
    GetNode().SetActive(false);
}

bool SpinHero::IsSkipped() const
{
    const int player = Player::GetOwnUid();
    // A missing key or a value of another type counts as not skipped.
    const Engine::Json choice = DiskManager::ReadTempDataFromDisk(std::to_string(player))[ShowTypeKey];
    return choice.IsBool() && choice.AsBool();
}

void SpinHero::PlayShowAction()
{
    if (IsSkipped())
    {
        GetNode().SetActive(true);
        return;
    }
    const std::string path =
        StaticConfigManager::GetInstance().GetHeroCharacterItemByItemID(CurrHeroId)->ShowActionPath;
    if (path.empty())
    {
        return;
    }
    // The flag is set when loading begins, not when it ends, so a second call does not load the
    // action twice.
    if (std::exchange(isLoadedAsset, true))
    {
        Perform();
        return;
    }
    const auto loaded = [self = Engine::Ref(this), path](TavGamePlay::SkillBehaviour* action)
    {
        // Loading may outlast the component; an action that then has no owner is destroyed below.
        if (self)
        {
            UIManager::RegisterUIDynamicAssets(self->PanelName, path);
            self->showAction = action;
            self->Perform();
        }
        else if (action != nullptr)
        {
            action->GetNode().Destroy();
        }
    };
    TavGamePlay::MakeSkillBehaviour(path, loaded);
}

void SpinHero::Perform()
{
    // Checked after loading too, since the panel may have moved on to another hero meanwhile.
    if (CurrHeroId != CurrShowHeroId)
    {
        return;
    }
    GetNode().SetActive(true);
    // Null when loading yielded nothing or is still under way; the node's animator then stands in.
    if (showAction)
    {
        showAction->InitActorDataForRelax(GetNode());
        showAction->StartPerformingForRelax();
    }
    else if (auto* const animator = GetNode().Get<Engine::Animator>())
    {
        animator->SetTrigger("Show");
    }
}

void SpinHero::StopSkillAttack()
{
    if (showAction)
    {
        showAction->StopSkillAttack();
    }
}

void SpinHero::OnDrag(Engine::Vector2 delta)
{
    constexpr float degreesPerPixel = -0.5f;
    Engine::InterfaceCamera::CancelClick();
    // A delta.x of 100 at Speed 1 turns him by -50 degrees about the vertical axis.
    const Engine::Quaternion turn = Engine::FromEuler({0, degreesPerPixel * delta.x * Speed, 0});
    for (Engine::Node* const node : {&GetNode(), Stage.Get()})
    {
        if (node != nullptr)
        {
            node->SetLocalRotation(turn * node->GetLocalRotation());
        }
    }
}

void SpinHero::OnDestroyed()
{
    if (showAction)
    {
        showAction->GetNode().Destroy();
    }
}

} // namespace Client

DESCRIBE(Client::SpinHero, Engine::Component)
{
    Field("CurrHeroId", &Self::CurrHeroId);
    Field("CurrShowHeroId", &Self::CurrShowHeroId);
    Field("Speed", &Self::Speed);
    Field("Stage", &Self::Stage);
    Field("ShowTypeKey", &Self::ShowTypeKey);
    Field("PanelName", &Self::PanelName);
    Method("InitData", &Self::InitData);
    Method("PlayShowAction", &Self::PlayShowAction);
    Method("StopSkillAttack", &Self::StopSkillAttack);
    Method("OnDrag", &Self::OnDrag);
}
