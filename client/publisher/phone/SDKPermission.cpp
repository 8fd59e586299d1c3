#include "client/publisher/phone/SDKPermission.h"
#include "client/publisher/phone/OrvaniSDKPlugin.h"
#include "client/publisher/phone/SDKAlertMessage.h"
#include "client/publisher/wire/GameOrvaniString.h"
#include "client/publisher/wire/Preferences.h"
#include "engine/core/Describe.h"
#include "engine/core/Guard.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/device/AndroidBridge.h"

namespace GameOrvani
{

using Engine::Concat;
using Engine::Log;
using Engine::ToValue;
using Engine::Value;

namespace
{

constexpr std::array ResultNames{"GRANTED", "ALLOW", "DENY", "NEVERASK"};

std::string KeyOf(const std::string& permission)
{
    return GameOrvaniString::MR_PERMISSION_PRE + permission;
}

std::optional<PermissionResult> ReadResult(std::optional<int> number)
{
    return number && *number >= 0 && *number < static_cast<int>(ResultNames.size())
               ? std::optional(static_cast<PermissionResult>(*number))
               : std::nullopt;
}

} // namespace

void SDKPermission::OnCreated()
{
    OrvaniSDKPlugin::CallProxy("initPermissionObject", {ToValue(GetNode().GetName())});
}

void SDKPermission::SetUp(SDKAlertMessage& a_alert)
{
    alert = a_alert;
}

void SDKPermission::AskPermission(const std::string& permission, const std::string& a_msg1,
                                  const std::string& a_msg2, const std::string& a_yes,
                                  const std::string& a_no, bool isImportant, Answered a_delegate)
{
    Log::Info(Concat("start AskPermission: ", a_msg1, " ", a_msg2, " ", isImportant));
    requests.push_back({permission, a_msg1, a_msg2, a_yes, a_no, isImportant, std::move(a_delegate)});
    if (requests.size() == 1)
    {
        StartFirst();
    }
}

void SDKPermission::AskPermission(const std::string& permission, const std::string& a_msg1,
                                  const std::string& a_msg2, bool isImportant, Answered a_delegate)
{
    AskPermission(permission, a_msg1, a_msg2, GameOrvaniString::GetLang(GameOrvaniString::LANG_Ok),
                  GameOrvaniString::GetLang(GameOrvaniString::LANG_Cancel), isImportant,
                  std::move(a_delegate));
}

void SDKPermission::StartFirst()
{
    const Request& request = requests.front();
    const PermissionResult known = HasPermission(request.permission);
    if (known == PermissionResult::GRANTED || known == PermissionResult::NEVERASK)
    {
        Finish(known);
    }
    else if (request.msg1.empty())
    {
        OnMessage1();
    }
    else
    {
        alert->ShowMessage(request.msg1, request.yes, [this](bool) { OnMessage1(); });
    }
}

PermissionResult SDKPermission::HasPermission(const std::string& permission)
{
    const auto answer = OrvaniSDKPlugin::CallProxy("hasPermission", {ToValue(permission)});
    std::optional<int> number;
    Engine::Guard("hasPermission", [&] { number = answer ? std::optional(answer->AsInt()) : std::nullopt; });
    const PermissionResult result = ReadResult(number).value_or(PermissionResult::DENY);
    Log::Info(Concat("Has Permission: ", permission, " ", ResultNames.at(static_cast<size_t>(result))));
    if (result == PermissionResult::GRANTED)
    {
        Preferences::Write(KeyOf(permission), 0);
    }
    constexpr int never = static_cast<int>(PermissionResult::NEVERASK);
    if (result == PermissionResult::DENY && Preferences::ReadInt(KeyOf(permission)) == never)
    {
        Log::Info("cache NEVERASK");
        return PermissionResult::NEVERASK;
    }
    return result;
}

void SDKPermission::OnMessage1()
{
    AskPhone();
}

void SDKPermission::AskPhone()
{
    requests.front().isAsked = true;
    if (!OrvaniSDKPlugin::CallProxy("askPermission", {ToValue(requests.front().permission)}))
    {
        Finish(PermissionResult::DENY);
    }
}

void SDKPermission::AskPermissionFromNative(const std::string& a_result)
{
    Log::Info("Permission Result: " + a_result);
    const auto result = ReadResult(Engine::ParseInt(a_result));
    if (!result || requests.empty() || !requests.front().isAsked)
    {
        return;
    }
    Request& request = requests.front();
    request.isAsked = false;
    Preferences::Write(KeyOf(request.permission), static_cast<int>(*result));
    if (*result == PermissionResult::DENY && !request.isSecondTime && !request.msg2.empty())
    {
        request.isSecondTime = true;
        alert->ShowMessageYESNO(request.msg2, request.yes, request.no,
                                [this](bool isYes) { OnMessage2(isYes); });
        return;
    }
    if (*result == PermissionResult::NEVERASK && request.isImportant)
    {
        ShowAppSetting();
    }
    Finish(*result);
}

void SDKPermission::OnMessage2(bool isYes)
{
    if (isYes)
    {
        AskPhone();
    }
    else
    {
        Finish(PermissionResult::DENY);
    }
}

void SDKPermission::Finish(PermissionResult result)
{
    // It stays first until it is dealt with: what its answer asks for waits in the line.
    const Answered answered = std::exchange(requests.front().answered, {});
    const Engine::Ref self(this);
    if (answered)
    {
        Engine::Guard("the answer to a permission", [&] { answered(result); });
    }
    if (!self)
    {
        return;
    }
    requests.pop_front();
    if (!requests.empty())
    {
        StartFirst();
    }
}

void SDKPermission::ShowAppSetting()
{
    Engine::Guard(
        "the phone's settings",
        []
        {
            auto& android = Engine::AndroidBridge::Get();
            const Value page =
                android.CallStatic("android.net.Uri", "fromParts",
                                   {Value::OfText("package"), android.Call("getPackageName", {}), Value()});
            const Value intent =
                android.Make("android.content.Intent",
                             {Value::OfText("android.settings.APPLICATION_DETAILS_SETTINGS"), page});
            android.CallOn(intent, "addCategory", {Value::OfText("android.intent.category.DEFAULT")});
            constexpr int newTask = 268'435'456;
            android.CallOn(intent, "setFlags", {ToValue(newTask)});
            android.Call("startActivity", {intent});
        });
}

} // namespace GameOrvani

DESCRIBE(GameOrvani::SDKPermission, Engine::Component)
{
    Method("AskPermissionFromNative", &Self::AskPermissionFromNative);
}
