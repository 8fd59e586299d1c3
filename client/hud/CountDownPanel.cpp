/*
 * Plays the count before a battle as a routine that starts once the panel is shown. Three numbers
 * of 0.7 seconds and a closing picture of 0.5 make 2.6 seconds in all, after which the battle's
 * panel is refreshed and this one closes.
 */
#include "client/hud/CountDownPanel.h"
#include "client/base/Services.h"
#include "client/hud/BattleMainUI.h"
#include "engine/core/Describe.h"
#include "engine/core/Numbers.h"
#include "engine/widgets/Sprite.h"

namespace Client
{

void CountDownPanel::OnShowCompleted(const Values& parameters)
{
    TemplatePanel::OnShowCompleted(parameters);
    StartRoutine(Count());
}

Engine::Routine CountDownPanel::Count()
{
    NumberSprite->SetAlpha(1);
    ReadyGoTexture->SetAlpha(0);
    for (int number = 3; number > 0; --number)
    {
        NumberSprite->SetSpriteName(Engine::ToText(number));
        co_await Engine::WaitSeconds(0.7f);
    }
    NumberSprite->SetAlpha(0);
    ReadyGoTexture->SetAlpha(1);
    co_await Engine::WaitSeconds(0.5f);
    // The battle's panel is looked up only after the waits, so none is held across them, and it
    // may be absent by now.
    if (BattleMainUI* battle = Client::BattleMainUI::current.Get())
    {
        battle->RefreshContainerState();
    }
    Close(false);
}

} // namespace Client

DESCRIBE(Client::CountDownPanel, TavGameUI::TemplatePanel)
{
    Field("NumberSprite", &Self::NumberSprite);
    Field("ReadyGoTexture", &Self::ReadyGoTexture);
}
