/*
 * Moves a skill's icon along a bar as the time to the next cast runs down, then hides it.
 * OnStarted measures the bar once, ResetData marks the start, and OnFrame works out the seconds
 * left and asks GetPlace for the position. UseTime must be set before the count starts, since the
 * time left is derived from it.
 */
#include "client/hud/BossSkillsTimer.h"
#include "client/assets/AssetLoader.h"
#include "engine/core/Describe.h"
#include "engine/core/Numbers.h"
#include "engine/core/Rounding.h"
#include "engine/graphics/Texture.h"
#include "engine/scene/Node.h"
#include "engine/scene/Time.h"
#include "engine/widgets/ColorTween.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/Picture.h"
#include "engine/widgets/Sprite.h"

namespace Client
{

void BossSkillsTimer::OnStarted()
{
    const Engine::Node& picture = *GetNode().FindChild("Texture");
    label = GetNode().FindChild("Label")->Get<Engine::Label>();
    blinking = picture.Get<Engine::ColorTween>();
    picture.Get<Engine::Picture>()->SetTexture(AssetLoader::LoadAsset<Engine::Texture>(Icon));
    const int width = Get<Engine::Sprite>()->GetWidth();
    const int bar = GetNode().GetParent()->Get<Engine::Widget>()->GetWidth();
    // These are measured so that the icon stays within the bar: with a bar of 400 and an icon of
    // 40, halfWay is 180 and offset 20, so places run from 20 to 380.
    halfWay = static_cast<float>(bar - width) * 0.5f;
    offset = static_cast<float>(width / 2);
    ResetData();
}

void BossSkillsTimer::ResetData()
{
    startTime = Engine::Time::Now();
}

// The two halves have different scales and meet at CutTime. With the default times, halfWay 180
// and offset 20, 5 seconds left gives 20 + 90 = 110. With UseTime 20, 15 seconds left gives 5 / 10
// * 20 / 30, a third, so 260. In the second half left mustn't exceed UseTime, which keeps UseTime
// - CutTime above zero.
float BossSkillsTimer::GetPlace(float left) const
{
    if (left <= CutTime)
    {
        return offset + (CutTime > 0 ? left / CutTime * halfWay : 0);
    }
    const float share = MaxTime > 0 ? (left - CutTime) / (UseTime - CutTime) * (UseTime / MaxTime) : 0;
    return offset + halfWay + halfWay * std::min(share, 1.0f); // a longer wait stands at the end
}

void BossSkillsTimer::OnFrame()
{
    const float left = UseTime - static_cast<float>(Engine::Time::Now() - startTime);
    // This is set before the early return, so that blinking is already off when the node is
    // hidden.
    blinking->SetEnabled(left > 0 && left < 3);
    if (left <= 0)
    {
        GetNode().SetActive(false);
        return;
    }
    GetNode().SetLocalPosition({GetPlace(left), -5, 0});
    label->SetText(Engine::ToText(Engine::RoundToInt(left)));
}

} // namespace Client

DESCRIBE(Client::BossSkillsTimer, Engine::Component)
{
    Field("MaxTime", &Self::MaxTime);
    Field("CutTime", &Self::CutTime);
    Field("UseTime", &Self::UseTime);
    Field("Icon", &Self::Icon);
    Method("ResetData", &Self::ResetData);
}
