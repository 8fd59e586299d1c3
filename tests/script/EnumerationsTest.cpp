/*
 * Collects, class by class, the enumerators that share a value with an earlier one, and expects
 * none; equal values in different classes do not matter.
 */
#include "engine/core/Class.h"
#include "engine/core/Text.h"

#include <gmock/gmock.h>

namespace
{

using Engine::Class;

TEST(Enumerations, HaveAValueForEachName)
{
    size_t count = 0;
    std::vector<std::string> shared;
    for (const Class* type : Class::All())
    {
        std::map<int, std::string> names;
        for (const auto& [name, value] : type->GetEnumerators())
        {
            ++count;
            const auto [first, isNew] = names.emplace(value, name);
            if (!isNew)
            {
                shared.push_back(Engine::Concat(type->GetName(), ": ", first->second, " ", name));
            }
        }
    }
    EXPECT_THAT(shared, testing::UnorderedElementsAre()) << "Two names that are meant so stand here, too.";
    // Guards against passing because hardly any enumerators were described.
    EXPECT_GT(count, 500u);
}

} // namespace
