#include "engine/core/Convert.h"
#include "engine/device/AndroidStandIn.h"
#include "engine/device/Application.h"
#include "engine/graphics/Display.h"
#include "engine/input/Input.h"
#include "engine/scene/World.h"

namespace GameOrvani
{

using Engine::AndroidStandIn;
using Engine::Value;

namespace
{

/// What the game's own activity does beyond Android's: it takes screenshots and photos, and tells of the back
/// key, which is the keyboard's escape key here. DeviceStatusMonitor hears the answers.
std::optional<Value> Play(const std::string& method, const Value::List& arguments)
{
    if (method == "StartScreenShot")
    {
        const auto picture = Engine::Application::persistentFolder / "Pictures" / "Screenshot.png";
        AndroidStandIn::Answer("DoCaptureScreenshotJob", {Value::OfText(picture.string())});
    }
    else if (method == "StartTakePhoto")
    {
        // It has no other view than its own screen.
        const auto photo = std::filesystem::path(arguments.at(0).AsText()) / "photo.png";
        const bool isTaken = Engine::Display::IsOpen() && Engine::Display::SavePicture(photo);
        AndroidStandIn::Answer("TakePhotoCallBack", {Value::OfText(isTaken ? photo.string() : "")});
    }
    else if (method == "JoinQQGroup")
    {
        return Value::OfBool(!arguments.at(0).AsText().empty());
    }
    return std::nullopt;
}
const bool isPlayed = AndroidStandIn::Play("android.app.Activity", &Play);

void ReadBackKey(float)
{
    const bool isPhone = dynamic_cast<AndroidStandIn*>(&Engine::AndroidBridge::Get()) == nullptr;
    if (!isPhone && Engine::Input::WentKeyDown(Engine::KeyCode::Escape))
    {
        AndroidStandIn::Answer("OnAndroidDeviceBackCall");
    }
}
const Engine::World::System backKey(Engine::World::Turn::BackKey, "back key", &ReadBackKey);

} // namespace

} // namespace GameOrvani
