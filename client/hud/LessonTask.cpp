/*
 * Fills the task box of the battle panel. Configure hides the box and writes the reward texts, and
 * Show brings it up with the current task.
 */
#include "client/hud/LessonTask.h"
#include "client/config/DescriptionFormatter.h"
#include "client/heroes/BattleTerms.h"
#include "client/hud/BattleMainUI.h"
#include "client/records/MapLevelItem.h"
#include "engine/scene/Node.h"
#include "engine/widgets/Label.h"

namespace Client
{

void LessonTask::Configure()
{
    const auto& texts = DescriptionFormatter::GetInstance();
    const Engine::Node& reward = *panel.TaskContainer->FindChild("Bg/Reward");
    panel.TaskContainer->SetActive(false);
    reward.Get<Engine::Label>()->SetText(texts.DescFormat("ui_teamBattleEnd_coin"));
    // Only a lesson has its reward number read from the level; elsewhere the box just stays hidden
    // until Show.
    if (panel.GetTerms().IsLesson())
    {
        reward.FindChild("RewardNum")
            ->Get<Engine::Label>()
            ->SetText(texts.DescFormat("ui_xNumber", panel.GetTerms().GetLevel().TeachRewardNum));
    }
}

void LessonTask::Show(const std::string& task, bool isDone)
{
    panel.TaskContainer->SetActive(true);
    Engine::Node& text = *panel.TaskContainer->FindChild("Bg/Label");
    text.Get<Engine::Label>()->SetText(task);
    // A finished task no longer names its reward, and its text moves to the origin of its parent.
    panel.TaskContainer->FindChild("Bg/Reward")->SetActive(!isDone);
    if (isDone)
    {
        text.SetLocalPosition(Engine::Vector3(0));
    }
}

} // namespace Client
