/*
 * Gathers the named templates of each created component into one map shared by the whole program,
 * from which Get serves them. A component's OnCreated must have run before its names can be found,
 * and nothing here removes them again.
 */
#include "client/config/GameTemplates.h"

#include "engine/core/Describe.h"

namespace TavAux
{

namespace
{

// Built on first use, so it does not depend on the order in which static objects are initialised.
std::unordered_map<std::string, Engine::Held<Engine::Template>>& Names()
{
    static std::unordered_map<std::string, Engine::Held<Engine::Template>> names;
    return names;
}

} // namespace

Engine::Held<Engine::Template> GameTemplates::Get(const std::string& name)
{
    const auto found = Names().find(name);
    return found != Names().end() ? found->second
                                  : throw std::out_of_range("there is no template named " + name);
}

void GameTemplates::OnCreated()
{
    for (const auto* list : {&Heroes, &Enemies, &Bosses, &ParticleFXs})
    {
        for (const NamedTemplate& entry : *list)
        {
            if (entry.Template && !entry.Name.empty())
            {
                // The last entry of a name wins, across the lists in the order above and across
                // components.
                Names().insert_or_assign(entry.Name, entry.Template);
            }
        }
    }
}

} // namespace TavAux

DESCRIBE(TavAux::NamedTemplate)
{
    Field("Name", &Self::Name);
    Field("Template", &Self::Template);
}

DESCRIBE(TavAux::GameTemplates, Engine::Component)
{
    Field("Heroes", &Self::Heroes);
    Field("Enemies", &Self::Enemies);
    Field("Bosses", &Self::Bosses);
    Field("ParticleFXs", &Self::ParticleFXs);
    Static("Get", &Self::Get);
}
