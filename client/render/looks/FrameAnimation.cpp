/*
 * Chains two tweens and a picture loop: OnStarted() grows the node from 0.5 to 2, Settle() brings
 * it to 1, and Play() lets OnFrame() change pictures. The sprite keeps its first picture until
 * both tweens, 0.3 seconds each, are over.
 */
#include "engine/animation/ScaleTween.h"
#include "engine/core/Describe.h"
#include "engine/core/Text.h"
#include "engine/scene/Time.h"
#include "engine/widgets/Sprite.h"

namespace Client
{

/// Pops in, then shows its atlas' pictures "name1", "name2" … over and over.
class FrameAnimation : public Engine::Component
{
public:
    float FireRate = 0.033f; // seconds for each
    int ImageCount = 0;
    std::string CommonName;

private:
    static constexpr float PopTime = 0.3f;

    void OnStarted() override
    {
        GetNode().SetLocalScale(Engine::Vector3(0.5f));
        Engine::ScaleTween::Begin(GetNode(), PopTime, Engine::Vector3(2))
            .SetOnFinished<&FrameAnimation::Settle>(*this);
    }
    void Settle()
    {
        Engine::ScaleTween::Begin(GetNode(), PopTime, Engine::Vector3(1))
            .SetOnFinished<&FrameAnimation::Play>(*this);
    }
    void Play() { isPlaying = true; }

    void OnFrame() override
    {
        Engine::Sprite* const sprite = isPlaying ? Get<Engine::Sprite>() : nullptr;
        // An ImageCount of 0 must stop here, because it divides below.
        if (sprite == nullptr || ImageCount <= 0 || Engine::Time::Now() <= nextPicture)
        {
            return;
        }
        // Counted from now, so a slow frame delays the pictures instead of making them rush to
        // catch up.
        nextPicture = Engine::Time::Now() + FireRate;
        // Names count from 1, the index from 0: with three pictures it runs 1, 2, 3, 1.
        sprite->SetSpriteName(Engine::Concat(CommonName, picture + 1));
        picture = (picture + 1) % ImageCount;
    }

    int picture = 0;
    double nextPicture = 0;
    bool isPlaying = false;
};

} // namespace Client

DESCRIBE(Client::FrameAnimation, Engine::Component)
{
    Field("FireRate", &Self::FireRate);
    Field("ImageCount", &Self::ImageCount);
    Field("CommonName", &Self::CommonName);
}
