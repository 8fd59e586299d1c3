/*
 * Joins the effect tables of the families into one list and finds an effect by the number of its
 * type. GetAll copies the parts once, and Find keeps pointers into that list, which stay good
 * because it does not change afterwards.
 */
#include "client/skills/buffs/BuffEffect.h"

namespace TavGamePlay
{

using Client::BuffTypes;

Client::BuffTypes GetBuffFamily(Client::BuffEffectType type)
{
    constexpr BuffTypes families[]{BuffTypes::None,          BuffTypes::DirectType, BuffTypes::None,
                                   BuffTypes::AbnormalType,  BuffTypes::GainType,   BuffTypes::TimingType,
                                   BuffTypes::AttributeType, BuffTypes::SpecialType};
    // Type 304 gives 3, the abnormal family; 800 gives 8, which is past the table and so None.
    const int hundreds = static_cast<int>(type) / 100;
    return hundreds >= 0 && hundreds < static_cast<int>(std::size(families)) ? families[hundreds]
                                                                             : BuffTypes::None;
}

BuffTypes BuffEffect::GetFamily() const
{
    return GetBuffFamily(type);
}

bool BuffEffect::IsLasting() const
{
    return GetFamily() != BuffTypes::DirectType && GetFamily() != BuffTypes::SpecialType;
}

std::span<const BuffEffect> BuffEffect::GetAll()
{
    static const std::vector<BuffEffect> all = []
    {
        std::vector<BuffEffect> joined;
        for (const auto& part :
             {GetDamageEffects(), GetDirectEffects(), GetAbnormalEffects(), GetShieldEffects(),
              GetTimingEffects(), GetAttributeEffects(), GetSpecialEffects()})
        {
            joined.insert(joined.end(), part.begin(), part.end());
        }
        return joined;
    }();
    return all;
}

const BuffEffect* BuffEffect::Find(Client::BuffEffectType type)
{
    constexpr size_t numbers = 800;
    static const auto byNumber = []
    {
        std::array<const BuffEffect*, numbers> found{};
        for (const BuffEffect& effect : GetAll())
        {
            // A type of 800 or more throws here, so `numbers` must grow with the types. Of two
            // effects with one type the later wins.
            found.at(static_cast<size_t>(effect.type)) = &effect;
        }
        return found;
    }();
    // A negative number becomes a huge one and fails the same test, so it gives null too.
    const auto number = static_cast<size_t>(type);
    return number < numbers ? byNumber[number] : nullptr;
}

} // namespace TavGamePlay
