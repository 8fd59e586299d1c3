#include "engine/device/AndroidStandIn.h"
#include "engine/core/Background.h"
#include "engine/core/Json.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/device/Application.h"
#include "engine/graphics/Display.h"
#include "engine/input/Input.h"
#include "engine/scene/Node.h"
#include "engine/scene/World.h"

namespace Engine
{

namespace
{

AndroidStandIn standIn;
AndroidBridge* current = &standIn;

void ReadBackKey(float)
{
    if (current == &standIn && Input::WentKeyDown(KeyCode::Escape))
    {
        AndroidStandIn::Answer("OnAndroidDeviceBackCall");
    }
}
const World::System backKey(World::Turn::BackKey, "back key", &ReadBackKey);

} // namespace

AndroidBridge& AndroidBridge::Get()
{
    return *current;
}

void AndroidBridge::Set(AndroidBridge* bridge)
{
    current = bridge != nullptr ? bridge : &standIn;
}

Value AndroidStandIn::Call(const std::string& method, const Value::List& arguments)
{
    if (method == "getKeyboardHeight")
    {
        return ToValue(keyboardHeight); // asked on each frame: not worth remembering
    }
    Remember(method, arguments);
    if (method == "StartScreenShot")
    {
        Answer("DoCaptureScreenshotJob",
               {Value::OfText((Application::persistentFolder / "Pictures" / "Screenshot.png").string())});
    }
    else if (method == "StartTakePhoto")
    {
        // It has no other view than its own screen.
        const auto photo = std::filesystem::path(arguments.at(0).AsText()) / "photo.png";
        const bool isTaken = Display::IsOpen() && Display::SavePicture(photo);
        Answer("TakePhotoCallBack", {Value::OfText(isTaken ? photo.string() : "")});
    }
    else if (method == "JoinQQGroup")
    {
        return Value::OfBool(!arguments.at(0).AsText().empty());
    }
    return {};
}

Value AndroidStandIn::CallStatic(const std::string& className, const std::string& method,
                                 const Value::List& arguments)
{
    Remember(className + "." + method, arguments);
    return {};
}

void AndroidStandIn::Answer(const std::string& method, Value::List arguments)
{
    Background::Finish(Background::Open(),
                       [method, arguments = std::move(arguments)]
                       {
                           if (Node* const receiver = Node::Find(ReceiverName))
                           {
                               receiver->Send(method, arguments);
                           }
                       });
}

void AndroidStandIn::Remember(const std::string& name, const Value::List& arguments)
{
    std::string call = name + "(";
    for (const Value& argument : arguments)
    {
        call += Concat(call.back() == '(' ? "" : ", ", argument.Describe(), " ", argument.AsJson().ToText());
    }
    calls.push_back(call + ")");
    if (calls.size() > 100)
    {
        calls.pop_front();
    }
    Log::Info("android: " + calls.back());
}

} // namespace Engine
