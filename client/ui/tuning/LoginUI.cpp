/*
 * Logs in under a newly made user id as soon as the panel starts. OnStarted runs the button's own
 * handler, which closes the panel, fills in the connection's player and then starts the entry
 * through the debug path.
 */
#include "client/ui/tuning/LoginUI.h"
#include "client/base/Services.h"
#include "client/net/GameEntry.h"
#include "client/net/NetWorkConnection.h"
#include "engine/core/Clock.h"
#include "engine/core/Describe.h"
#include "engine/core/Random.h"
#include "engine/core/Text.h"
#include "engine/widgets/ProgressBar.h"
#include "engine/widgets/TextInput.h"

namespace Client
{

void LoginUI::OnStarted()
{
    if (UIDInputFeild)
    {
        UIDInputFeild->hint = "请输入账号";
    }
    OnLoginBtn();
}

void LoginUI::OnLoginBtn()
{
    constexpr int developersZone = 2;
    Close(true);
    if (UIDInputFeild)
    {
        UIDInputFeild->SaveValue();
    }
    NetWorkConnection& connection = *Services::netWorkConnection;
    const auto now = static_cast<int64_t>(Engine::Clock::Wall());
    // The random part keeps apart two log-ins that read the same clock value, save for an equal
    // draw.
    connection.player.UserId = Engine::ToText(now + Engine::Random::Range(0, 10'000'000));
    connection.player.Zone = developersZone;
    // Id and zone have to be in the player before this call, which reads the id from there.
    connection.GetEntry().InitPlarformInfo("/api/enter_game_debug", connection.player.UserId, 0);
}

void LoginUI::SetValue(float value)
{
    ProgressBar->SetValue(value);
}

} // namespace Client

DESCRIBE(Client::LoginUI, TavGameUI::TemplatePanel)
{
    Field("UIDInputFeild", &Self::UIDInputFeild);
    Field("ProgressBar", &Self::ProgressBar);
    Method("OnLoginBtn", &Self::OnLoginBtn);
    Method("SetValue", &Self::SetValue);
}
