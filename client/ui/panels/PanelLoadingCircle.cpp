/*
 * Keeps a list of named waits and stays active as long as there is one. Begin and End change the
 * list and switch the node and its cover, while the frames bring up the circle after a delay, add
 * to each wait's time and drop those that reach the limit. Being disabled clears the list, and
 * being enabled starts the delay anew.
 */
#include "client/ui/panels/PanelLoadingCircle.h"
#include "client/base/Services.h"
#include "client/config/DescriptionFormatter.h"
#include "client/net/GameLink.h"
#include "client/net/NetWorkConnection.h"
#include "engine/core/Describe.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/scene/Node.h"
#include "engine/scene/Time.h"
#include "engine/widgets/Label.h"

namespace TavGameUI
{

namespace
{

constexpr float DelayTime = 1; // most waits are over before anybody notices

} // namespace

void PanelLoadingCircle::Begin(const std::string& who, bool isRequest, bool keepsFingersOff)
{
    const auto known = std::ranges::find(waits, who, &Wait::who);
    if (known != waits.end())
    {
        // A repeated Begin can only add to the flags. The time already waited stays, so asking
        // again does not put off the limit.
        known->isRequest |= isRequest;
        known->keepsFingersOff |= keepsFingersOff;
    }
    else
    {
        waits.push_back({who, isRequest, keepsFingersOff});
        GetNode().SetActive(true);
    }
    Cover();
}

void PanelLoadingCircle::End(const std::string& who)
{
    // An unknown name removes nothing, so it does not switch the node off.
    if (std::erase_if(waits, [&who](const Wait& wait) { return wait.who == who; }) > 0 && waits.empty())
    {
        GetNode().SetActive(false);
    }
    Cover();
}

void PanelLoadingCircle::Cover() const
{
    if (Engine::Node* const cover = GetNode().FindChild("Cover"))
    {
        // The cover goes as soon as the last wait that needs it ends, even if others go on.
        cover->SetActive(std::ranges::any_of(waits, &Wait::keepsFingersOff));
    }
}

bool PanelLoadingCircle::IsWaiting(const std::string& who) const
{
    return std::ranges::find(waits, who, &Wait::who) != waits.end();
}

void PanelLoadingCircle::OnEnabled()
{
    timer = 0;
    isShowingCircle = false;
    LoadingCircle->SetActive(false);
    CountDownContainer->SetActive(false);
}

void PanelLoadingCircle::OnFrame()
{
    const bool isRequest = std::ranges::any_of(waits, &Wait::isRequest);
    // The delay belongs to the circle, not to a single wait: one that begins while the circle is
    // there shows at once.
    if (!isShowingCircle && timer >= DelayTime)
    {
        isShowingCircle = true;
        isCountingDown = isRequest;
        LoadingCircle->SetActive(true);
    }
    if (isShowingCircle)
    {
        CountDownContainer->SetActive(isCountingDown && isRequest);
        RefreshCountDownLabel();
    }
    // A paused game waits too.
    const float delta = Engine::Time::UnscaledDelta();
    timer += delta;
    const bool isReceiving =
        Client::Services::netWorkConnection && Client::Services::netWorkConnection->GetLink().IsReceiving();
    for (Wait& wait : waits)
    {
        // A request's time stands still while data comes in, so a long answer is not given up
        // halfway. Waits for panels count on regardless.
        wait.duration += wait.isRequest && isReceiving ? 0 : delta;
    }
    GiveUpLateOnes();
}

void PanelLoadingCircle::GiveUpLateOnes()
{
    const auto isLate = [](const Wait& wait) { return wait.duration >= TIME_OUT_DURATION; };
    // The late ones are copied first, because End erases from the list that would otherwise be
    // walked here.
    std::vector<Wait> late;
    std::ranges::copy_if(waits, std::back_inserter(late), isLate);
    for (const Wait& wait : late)
    {
        Engine::Log::Error(Engine::Concat("given up after half a minute: ", wait.who));
        End(wait.who);
    }
    // Sent once, however many requests were late in this frame, and after they have left the list.
    if (std::ranges::any_of(late, &Wait::isRequest) && Client::Services::netWorkConnection)
    {
        Client::Services::netWorkConnection->GetNode().Send("RequestTimeOut");
    }
}

void PanelLoadingCircle::RefreshCountDownLabel()
{
    float waited = 0;
    for (const Wait& wait : waits)
    {
        waited = std::max(waited, wait.isRequest ? wait.duration : 0);
    }
    // The request that has waited longest decides: after 12.4 seconds 17.6 remain, shown as 17. It
    // never goes below 0.
    const int left = std::max(static_cast<int>(TIME_OUT_DURATION - waited), 0);
    const std::string text = Client::DescriptionFormatter::GetInstance().DescFormat("Waiting_Duration", left);
    // Without a text for the key, the English wording stands in.
    CountDownLabel->SetText(!text.empty() ? text : Engine::Concat("Waiting for ( ", left, "s )"));
}

} // namespace TavGameUI

DESCRIBE(TavGameUI::PanelLoadingCircle, Engine::Component)
{
    Field("LoadingCircle", &Self::LoadingCircle);
    Field("CountDownContainer", &Self::CountDownContainer);
    Field("CountDownLabel", &Self::CountDownLabel);
}
