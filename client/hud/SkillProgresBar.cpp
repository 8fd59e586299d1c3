/*
 * Drives the bar that shows an actor's cast, with its icon, name, countdown and interrupt
 * segments. InitProgressBar starts the cast object, picks one of two sliders and starts the clock;
 * OnFrame then advances the cast and copies its value to the slider until it is over. An interrupt
 * ends the cast early but leaves the bar up for half a second. The endings meet in ConfigNoneMode,
 * where isShowing ensures that the operation hint is withdrawn once for each time it was posted.
 */
#include "client/hud/SkillProgresBar.h"
#include "client/actors/Actor.h"
#include "client/assets/AssetLoader.h"
#include "client/base/EventKeys.h"
#include "client/base/NotificationCenter.h"
#include "client/config/DescriptionFormatter.h"
#include "client/heroes/Skill.h"
#include "client/hud/CountDownLabel.h"
#include "client/records/SkillItem.h"
#include "engine/core/Describe.h"
#include "engine/core/Text.h"
#include "engine/graphics/Texture.h"
#include "engine/scene/Node.h"
#include "engine/scene/Time.h"
#include "engine/widgets/Grid.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/Picture.h"
#include "engine/widgets/ProgressBar.h"
#include "engine/widgets/Sprite.h"

namespace Client
{

using TavNotification::EventKeys::ActorId;
using TavNotification::EventKeys::SkillId;

void SkillProgresBar::OnEnabled()
{
    using TavNotification::Events;
    auto& bus = TavNotification::NotificationCenter::GetInstance();
    bus.AddWhileOn<&SkillProgresBar::OnInterrupting>(Events::SKILL_IS_INTERRUPTING, *this);
    bus.AddWhileOn<&SkillProgresBar::OnInterruptCount>(Events::SKILL_ADD_INTERRUPT_COUNT, *this);
    bus.AddWhileOn<&SkillProgresBar::OnPlayAgain>(Events::PLAY_AGAIN, *this);
}

void SkillProgresBar::InitProgressBar(TavGamePlay::Actor& actor)
{
    if (isShowing) // the cast before was broken off
    {
        // The delayed hiding from an interrupt may still be pending and would otherwise blank the
        // new cast's bar.
        StopRoutine(ending);
        ConfigNoneMode();
    }
    cast.Begin(actor);
    // Without an item there is nothing to show. isShowing is still false here, so no hint has to
    // be withdrawn later.
    if (cast.GetItem() == nullptr)
    {
        return;
    }
    isShowing = true;
    ShowSkill();
    ChooseSlider();
    cast.PostOperationHint(true);
    // A cast with no phase to run is closed at once, which also takes back the hint just posted.
    if (cast.GetMode() == CastPhases::ProgressMode::None)
    {
        ConfigNoneMode();
        return;
    }
    slider->SetValue(cast.GetValue());
    StartClock();
}

void SkillProgresBar::ShowSkill()
{
    const SkillItem& item = *cast.GetItem();
    if (SkillIcon)
    {
        SkillIcon->SetTexture(AssetLoader::LoadAsset<Engine::Texture>(item.Icon));
    }
    NameLabel->SetText(item.Name);
    Widget->SetAlpha(1);
    if (OP_Hint && item.BossSkillBarOperationHint != SkillOperationHint::None)
    {
        // The text key ends in the number of the enum value, so a value of 2 looks up
        // "skill_operationHint_2". Renumbering the enum would change the texts.
        OP_Hint->SetText(DescriptionFormatter::GetInstance().DescFormat(
            Engine::Concat("skill_operationHint_", static_cast<int>(item.BossSkillBarOperationHint))));
    }
}

void SkillProgresBar::ChooseSlider()
{
    const SkillItem& item = *cast.GetItem();
    // Segments need at least two interrupts and a layout that has the second slider; otherwise the
    // normal slider serves.
    const bool isMultistage = item.InterruptCount >= 2 && MultistageInterruptSlider;
    if (MultistageInterruptSlider)
    {
        MultistageInterruptSlider->GetNode().SetActive(isMultistage);
    }
    NormalSlider->GetNode().SetActive(!isMultistage);
    slider = isMultistage ? MultistageInterruptSlider : NormalSlider;
    if (isMultistage)
    {
        LayOutSegments(item.InterruptCount);
        return;
    }
    // An operation hint outranks CanBeInterrupt: a skill with both gets the sick picture, not the
    // yellow one.
    SetForeground(item.BossSkillBarOperationHint != SkillOperationHint::None ? "boss_sick_skill_progress_bar"
                  : item.CanBeInterrupt                                      ? "skill_bar_boss_yellow"
                                                                             : "skill_bar_boss_grey");
}

// Expects a count above zero, as it divides by it; ChooseSlider calls it with 2 or more. The
// division drops the remainder, so a total of 400 over 3 segments would give 133 each and leave 1
// unused.
void SkillProgresBar::LayOutSegments(int count)
{
    const int width = SegmentsWidth / count;
    // Segments are kept between casts and cloned only when there are too few.
    while (static_cast<int>(segments.size()) < count)
    {
        Engine::Node& made =
            MultistageInterruptTemplate->GetNode().Clone(&MultistageInterruptGrid->GetNode());
        made.SetLocalScale(Engine::Vector3(1));
        segments.emplace_back(made.Get<Engine::Widget>());
    }
    for (int i = 0; i < static_cast<int>(segments.size()); ++i)
    {
        Engine::Widget& segment = *segments[static_cast<size_t>(i)];
        // Hides those left over from a longer cast and brings back those that OnInterruptCount
        // switched off.
        segment.GetNode().SetActive(i < count);
        segment.SetWidth(width);
    }
    MultistageInterruptGrid->cellWidth = static_cast<float>(width);
    MultistageInterruptGrid->Reposition();
}

void SkillProgresBar::StartClock() const
{
    if (CountDownGo)
    {
        CountDownGo->StartCountDown(cast.GetDuration(), CountDownLabel::CountDownType::ShowMilliSecondsType,
                                    false);
    }
}

void SkillProgresBar::SetForeground(const char* picture) const
{
    if (auto* sprite = dynamic_cast<Engine::Sprite*>(slider->foreground.Get()))
    {
        sprite->SetSpriteName(picture);
    }
}

void SkillProgresBar::OnFrame()
{
    // Remembered so that a change of phase during Advance can be noticed and the countdown
    // restarted with the new duration.
    const auto before = cast.GetMode();
    if (before == CastPhases::ProgressMode::None)
    {
        return;
    }
    const bool goesOn = cast.Advance(Engine::Time::Delta());
    slider->SetValue(cast.GetValue());
    if (!goesOn)
    {
        ConfigNoneMode();
    }
    else if (cast.GetMode() != before)
    {
        StartClock();
    }
}

void SkillProgresBar::ConfigNoneMode()
{
    cast.End();
    Widget->SetAlpha(0);
    // May be called when no bar is up, as on PLAY_AGAIN; the exchange then keeps a second
    // withdrawal of the hint from going out.
    if (std::exchange(isShowing, false))
    {
        cast.PostOperationHint(false);
    }
}

void SkillProgresBar::OnInterrupting(Engine::Object*, TavNotification::TavEventArgs* arguments)
{
    if (cast.GetMode() == CastPhases::ProgressMode::None || arguments->Data.Get(ActorId) != cast.GetActorId())
    {
        return;
    }
    if (CountDownGo)
    {
        CountDownGo->StopCountDown();
    }
    cast.End();
    // Only a skill with at most one interrupt changes its picture; a segmented bar keeps its own.
    if (cast.GetItem()->InterruptCount <= 1)
    {
        SetForeground("skill_bar_beInterrupt");
    }
    // Kept in a field so that a new cast or PLAY_AGAIN can stop it. isShowing stays true during
    // the wait, which is how InitProgressBar knows there is something to clear.
    ending = CallLater(0.5f, [this] { ConfigNoneMode(); });
}

void SkillProgresBar::OnInterruptCount(Engine::Object*, TavNotification::TavEventArgs* arguments)
{
    const Skill* skill = cast.GetSkill();
    if (skill == nullptr || arguments->Data.Get(ActorId) != cast.GetActorId() ||
        arguments->Data.Get(SkillId) != skill->InstanceID)
    {
        return;
    }
    // The count left is also the index of the segment to hide: with three segments, a count of 2
    // hides segments[2], the last, and 0 hides the first. Negative counts are taken as 0, and a
    // count beyond the segments hides nothing.
    const auto left = static_cast<size_t>(std::max(skill->InterruptCount, 0));
    if (left < segments.size())
    {
        segments[left]->GetNode().SetActive(false);
    }
}

void SkillProgresBar::OnPlayAgain(Engine::Object*, TavNotification::TavEventArgs*)
{
    StopRoutine(ending);
    if (CountDownGo)
    {
        CountDownGo->StopCountDown();
    }
    ConfigNoneMode();
}

} // namespace Client

// SkillIcon, CountDownGo, OP_Hint and MultistageInterruptSlider may be left unset, as the code
// tests them. Widget, NameLabel and NormalSlider are used untested and must be set.
DESCRIBE(Client::SkillProgresBar, Engine::Component)
{
    Field("Widget", &Self::Widget);
    Field("NameLabel", &Self::NameLabel);
    Field("SkillIcon", &Self::SkillIcon);
    Field("SkillIconContainer", &Self::SkillIconContainer);
    Field("CountDownGo", &Self::CountDownGo);
    Field("OP_Hint", &Self::OP_Hint);
    Field("NormalSlider", &Self::NormalSlider);
    Field("MultistageInterruptGrid", &Self::MultistageInterruptGrid);
    Field("MultistageInterruptSlider", &Self::MultistageInterruptSlider);
    Field("MultistageInterruptTemplate", &Self::MultistageInterruptTemplate);
}
