#include "client/skills/performing/DiceController.h"
#include "client/assets/PoolManager.h"
#include "client/base/NotificationCenter.h"
#include "engine/core/Describe.h"
#include "engine/core/Random.h"
#include "engine/core/Rounding.h"
#include "engine/core/Text.h"
#include "engine/scene/Node.h"
#include "engine/widgets/Sprite.h"

namespace Client
{

void DiceController::OnEnabled()
{
    auto& bus = TavNotification::NotificationCenter::GetInstance();
    bus.AddWhileOn<&DiceController::OnFightOver>(TavNotification::Events::BATTLE_IS_END, *this);
    bus.AddWhileOn<&DiceController::OnFightOver>(TavNotification::Events::PLAY_AGAIN, *this);
}

void DiceController::StartRollingDice(int pips, bool needFake)
{
    StopAllRoutines();
    DiceParticleFx->SetActive(true);
    if (FakeDiceParticleFx)
    {
        FakeDiceParticleFx->SetActive(false);
    }
    DicePips->SetAlpha(0);
    StartRoutine(Roll(pips, needFake));
}

std::string DiceController::GetPicture(int pips)
{
    return Engine::Concat(pips > 0 ? "plus_" : "minus_", std::abs(pips));
}

void DiceController::ShowResult(int pips) const
{
    DicePips->SetSpriteName(GetPicture(pips));
    DicePips->SetAlpha(1);
}

Engine::Routine DiceController::Roll(int pips, bool needFake)
{
    co_await Engine::WaitSeconds(3);
    DiceParticleFx->SetActive(false);
    // Only seen, so it must not take a draw from the fight.
    ShowResult(needFake ? std::min(1 + Engine::ToInt(Engine::Random::Look(0, 6)), 6) : pips);
    PoolManager::GetInstance().Store(&GetNode(), 3);
    if (!needFake)
    {
        co_return;
    }
    co_await Engine::WaitSeconds(0.8f);
    DicePips->SetAlpha(0);
    if (FakeDiceParticleFx)
    {
        FakeDiceParticleFx->SetActive(true);
    }
    co_await Engine::WaitSeconds(0.8f);
    if (FakeDiceParticleFx)
    {
        FakeDiceParticleFx->SetActive(false);
    }
    ShowResult(pips);
}

/// A roll that is stopped early goes back at once, or nobody would ever take it again.
void DiceController::OnFightOver(Engine::Object*, TavNotification::TavEventArgs*)
{
    StopAllRoutines();
    PoolManager::GetInstance().Store(&GetNode());
}

} // namespace Client

DESCRIBE(Client::DiceController, Engine::Component)
{
    Field("DicePips", &Self::DicePips);
    Field("DiceParticleFx", &Self::DiceParticleFx);
    Field("FakeDiceParticleFx", &Self::FakeDiceParticleFx);
}
