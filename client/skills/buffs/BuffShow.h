#pragma once

namespace TavGamePlay
{

/// What one buff shows on its carrier.
class BuffShow
{
public:
    void PlayParticleByLayerCount(int count);
    void ChangeHeroCharacter();
};

} // namespace TavGamePlay
