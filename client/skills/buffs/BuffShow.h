#pragma once

#include "engine/core/Ref.h"

namespace Engine
{
class Node;
}

namespace TavGamePlay
{

class Actor;
class SingleBuff;

/// What one buff shows and plays on its carrier. The fight never waits for it.
class BuffShow
{
public:
    /// Pairs of a template and the number of the part that it hangs on.
    using Particles = std::vector<std::vector<std::string>>;

    explicit BuffShow(SingleBuff& buff) : buff(buff) {}

    /// Those that do not last are gone after two seconds.
    void PlayBuffParticleFx(const Particles& list, bool isLasting);
    /// In lasting effects that have something to show for it.
    void PlayParticleByLayerCount(int count);
    /// The carrier wears another model now.
    void ChangeHeroCharacter();
    void ClearParticleFx(bool isForceClear);

    void ShowBuffIcon();
    void RemoveBuffIcon();
    void ShowBuffEffectFloating();

    /// A line from another fighter for a moment.
    void PlayLinkEffect(Actor& from);
    void UpdateLinkEffectBetweenTargets();
    void ClearLinkEffect();

private:
    struct Lasting
    {
        Engine::Ref<Engine::Node> effect;
        int part;
    };
    struct Link
    {
        Engine::Ref<Engine::Node> start;
        Engine::Ref<Engine::Node> end;
        Engine::Ref<Engine::Node> effect;
        float time = 0;
        bool isLoading = false;
    };

    void Keep(Engine::Node& effect, int part);
    void PutUpLink(Engine::Node* effect);
    void DrawLink();

    SingleBuff& buff;
    std::vector<Lasting> particleFxs;
    Link link;
};

} // namespace TavGamePlay
