#pragma once

#include "engine/scene/Component.h"
#include "engine/scene/Template.h"

namespace TavAux
{

struct NamedTemplate
{
    std::string Name;
    Engine::Held<Engine::Template> Template;
};

/// Offers the templates that a scene lists by name, to everybody and for as long as the program runs.
class GameTemplates : public Engine::Component
{
public:
    /// A name that no scene has listed so far throws std::out_of_range.
    static Engine::Held<Engine::Template> Get(const std::string& name);

    std::vector<NamedTemplate> Heroes;
    std::vector<NamedTemplate> Enemies;
    std::vector<NamedTemplate> Bosses;
    std::vector<NamedTemplate> ParticleFXs;

private:
    void OnCreated() override;
};

} // namespace TavAux
