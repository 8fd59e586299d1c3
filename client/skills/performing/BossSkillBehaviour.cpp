#include "client/skills/performing/BossSkillBehaviour.h"
#include "client/assets/PoolManager.h"
#include "client/base/Services.h"
#include "client/records/SkillItem.h"
#include "client/skills/performing/DiceController.h"
#include "client/skills/performing/SkillBehaviour.h"
#include "engine/core/Describe.h"
#include "engine/core/Random.h"
#include "engine/core/Rounding.h"
#include "engine/scene/Node.h"

namespace TavGamePlay
{

using Client::PoolManager;
using Engine::Random;
using Engine::Vector3;

namespace
{

constexpr float ROLLING_START_DELAY = 2.5f;
constexpr float DICE_POS_Y = 100;
constexpr float DiceDistance = 300;
constexpr float FAN_ANGLE = 30;
constexpr int Slots = 12;
constexpr int OnlyPositive = 1; // a type of dice; all others count against it as often as for it
constexpr int MaxDice = 100;
constexpr int DiceInPreview = 3; // whatever the record says

/// Beside each other, from the middle outwards.
float GetDicePlace(int index, int count)
{
    const bool isOdd = count % 2 != 0;
    const float place = isOdd ? std::ceil(static_cast<float>(index) * 0.5f) * DiceDistance
                              : std::ceil(static_cast<float>(index + 1) * 0.5f) * DiceDistance * 0.5f;
    return index % 2 == 0 ? place : -place;
}

} // namespace

void BossSkillBehaviour::OnCreated()
{
    skillBehaviour = Get<SkillBehaviour>();
}

void GamblerSkillBehaviour::OnEnabled()
{
    currentDiceFlag = lastDiceFlag = 1; // each battle begins with the same wheel
}

void GamblerSkillBehaviour::StartPerforming()
{
    const Client::SkillItem* const item =
        skillBehaviour != nullptr ? skillBehaviour->GetSkillItem() : nullptr;
    const auto read = [item](size_t row)
    {
        const bool isThere =
            item != nullptr && row < item->SpecialArgs.size() && !item->SpecialArgs[row].empty();
        return isThere ? Engine::ToInt(item->SpecialArgs[row][0]) : 0;
    };
    const bool isInPreview = skillBehaviour != nullptr && skillBehaviour->IsInPreView;
    const int count = isInPreview ? DiceInPreview : std::min(read(1), MaxDice);
    diceType = read(2);
    needFake = read(3) != 0;
    dice.clear();
    diceValue = 0;
    for (int i = 0; i < count; ++i)
    {
        dice.push_back(RollDie());
        diceValue += dice.back();
    }
    const int slot = (lastDiceFlag + diceValue - 1) % Slots;
    currentDiceFlag = 1 + (slot + Slots) % Slots;
    CallLater(ROLLING_START_DELAY, [this] { StartRolling(); });
}

int GamblerSkillBehaviour::RollDie() const
{
    const int lowest = diceType == OnlyPositive || Random::Range(-1, 1) == 0 ? 1 : -6;
    return Random::Range(lowest, lowest + 6);
}

void GamblerSkillBehaviour::StartRolling() const
{
    const int count = static_cast<int>(dice.size());
    const int fake = needFake ? Engine::ToInt(Random::Look(0, static_cast<float>(count))) : -1;
    for (int i = 0; i < count; ++i)
    {
        const int pips = dice[static_cast<size_t>(i)];
        const Vector3 place{GetDicePlace(i, count), DICE_POS_Y, 0};
        const auto arrived = [pips, place, isFake = i == fake](Engine::Node* container)
        {
            auto* die = container != nullptr ? container->Get<Client::DiceController>() : nullptr;
            if (die != nullptr)
            {
                container->SetLocalScale(Vector3(1));
                container->SetLocalPosition(place);
                die->StartRollingDice(pips, isFake);
            }
        };
        PoolManager::GetInstance().InstantiateTemplate(
            arrived,
            pips > 0 ? "TavPrefabs/Skills/Boss/Gambler/DiceContainer_Plus.prefab"
                     : "TavPrefabs/Skills/Boss/Gambler/DiceContainer_Minus.prefab",
            Vector3(0), {1, 0, 0, 0}, Client::Services::scenePanels.Get());
    }
}

Vector3 GamblerSkillBehaviour::GetBulletPos(Vector3 attackerPos)
{
    float angle = diceValue % 2 != 0 ? FAN_ANGLE : 0;
    if (diceType != OnlyPositive)
    {
        angle = static_cast<float>(lastDiceFlag - 1 + diceValue) * FAN_ANGLE;
        lastDiceFlag = currentDiceFlag;
    }
    return attackerPos + Engine::AngleAxis(angle, {0, 1, 0}) * Vector3(0, 0, 1);
}

} // namespace TavGamePlay

DESCRIBE(TavGamePlay::BossSkillBehaviour, Engine::Component) {}
DESCRIBE(TavGamePlay::GamblerSkillBehaviour, TavGamePlay::BossSkillBehaviour) {}
