#include "client/update/ClientRepair.h"
#include "client/base/DiskManager.h"
#include "client/base/DoOnMainThread.h"
#include "client/base/NotificationCenter.h"
#include "client/base/Services.h"
#include "client/config/DescriptionFormatter.h"
#include "client/net/ConnectionWatch.h"
#include "client/net/NetWorkConnection.h"
#include "client/net/StartUpRoad.h"
#include "client/script/CoreBindLua.h"
#include "client/ui/panels/ConfirmCancelPanel.h"
#include "client/ui/panels/UIManager.h"
#include "client/update/LocalStart.h"
#include "engine/scene/Node.h"
#include "engine/widgets/Label.h"

namespace Client
{

void ClientRepair::ShowButton()
{
    if (!Services::fixClientButton)
    {
        return;
    }
    Services::fixClientButton->SetActive(IsOffered);
    if (IsOffered && Services::fixClientLabel)
    {
        Services::fixClientLabel->SetText(DescriptionFormatter::GetInstance().DescFormat("fix_client_btn"));
    }
}

void ClientRepair::Ask()
{
    UIManager::Ask({.text = DescriptionFormatter::GetInstance().DescFormat("fix_client"),
                    .confirm = &Run,
                    .isOnTop = true}); // above the questions of what has failed
}

void ClientRepair::Run()
{
    if (!ConnectionWatch::IsOnLoginScene())
    {
        // The account goes first. The way to the log-in scene needs the files: the start there finds them to
        // be another version's.
        DiskManager::WriteTempDataToDisk("clientVersion", "");
        CoreBindLua::GetInstance().NeedDisposeLuaState = true;
        Services::netWorkConnection->LogoutGame();
        return;
    }
    DoOnMainThread::ClearThread();
    CoreBindLua::GetInstance().DisposetLuaState();
    CoreBindLua::GetInstance().NeedDisposeLuaState = true;
    TavNotification::NotificationCenter::GetInstance().Announce(TavNotification::Events::FIX_CLIENT);
    UIManager::WithdrawQuestions(); // whoever tries again would do so beside the new start
    UIManager::ClearCameraUI(false);
    LocalStart::Clear();
    IsOffered = false;
    IsRunning = true;
    StartUpRoad& road = Services::netWorkConnection->GetRoad();
    road.checkUpdatePanel = nullptr;
    road.InitGame();
}

} // namespace Client
