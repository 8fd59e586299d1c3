#include "engine/device/AndroidStandIn.h"
#include "engine/core/Background.h"
#include "engine/core/Describe.h"
#include "engine/core/Json.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/device/AndroidObject.h"
#include "engine/device/Device.h"
#include "engine/scene/Hooks.h"
#include "engine/scene/Node.h"

namespace Engine
{

namespace
{

AndroidStandIn standIn;
// An AndroidObject holds only its class name, so the text of a parsed address has to wait here
// instead of in the Uri object.
std::string parsedAddress; // for the next activity
AndroidBridge* current = &standIn;

constexpr const char* Activity = "android.app.Activity";

// Built at the first use, so that Play can also be called while the statics of other files are
// still being set up.
std::map<std::string, AndroidStandIn::Actor>& GetActors()
{
    static std::map<std::string, AndroidStandIn::Actor> actors;
    return actors;
}

Value MakeObject(const std::string& className)
{
    return ToValue(std::make_shared<AndroidObject>(className));
}

// Null for numbers, texts and nothing. CallOn turns that into an exception, Remember into a plain
// description of the value.
const AndroidObject* FindObject(const Value& value)
{
    return value.GetKind() == Type::Kind::Shared
               ? static_cast<const AndroidObject*>(value.AsInstance(FindClass<AndroidObject>()))
               : nullptr;
}

/// Another program covers this one, until the player comes back.
void LeaveAndReturn()
{
    const auto comeBack = [] { Hooks::RaisePause(false); };
    // The second ticket is opened only when the first task runs, so the pause has begun before its
    // end is even queued.
    const auto leave = [comeBack]
    {
        Hooks::RaisePause(true);
        Background::Finish(Background::Open(), comeBack);
    };
    Background::Finish(Background::Open(), leave);
}

/// Methods of Android's own that give an object, with its class.
const std::map<std::string, const char*> ObjectsByMethod{
    {"java.util.Locale.getDefault", "java.util.Locale"},
    {"android.os.LocaleList.getDefault", "android.os.LocaleList"},
    {"android.os.LocaleList.get", "java.util.Locale"},
    {"android.app.Activity.getPackageManager", "android.content.pm.PackageManager"},
    {"android.net.Uri.parse", "android.net.Uri"},
    {"android.net.Uri.fromParts", "android.net.Uri"},
    {"com.google.android.gms.ads.identifier.AdvertisingIdClient.getAdvertisingIdInfo",
     "com.google.android.gms.ads.identifier.AdvertisingIdClient.Info"}};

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
    if (method == "startActivity")
    {
        // The address is taken out even if nobody set openAddress. A later startActivity without a
        // new parse therefore opens nothing, but still leaves and returns.
        if (const std::string address = std::exchange(parsedAddress, ""); !address.empty() && openAddress)
        {
            openAddress(address);
        }
        LeaveAndReturn();
    }
    return Perform(Activity, method, arguments);
}

Value AndroidStandIn::CallStatic(const std::string& className, const std::string& method,
                                 const Value::List& arguments)
{
    Remember(className + "." + method, arguments);
    if (className == "android.net.Uri" && method == "parse")
    {
        // A second parse before the activity starts replaces the first. Without arguments at()
        // throws.
        parsedAddress = arguments.at(0).AsText();
    }
    return Perform(className, method, arguments);
}

Value AndroidStandIn::CallOn(const Value& object, const std::string& method, const Value::List& arguments)
{
    const AndroidObject* const receiver = FindObject(object);
    if (receiver == nullptr)
    {
        throw std::runtime_error("there is no object to call " + method);
    }
    // The object is dropped here and only its class counts: getPackageManager on what GetActivity
    // gave becomes "android.app.Activity.getPackageManager", which is found in the table. It is
    // remembered under that name too.
    return CallStatic(receiver->GetClassName(), method, arguments);
}

Value AndroidStandIn::Make(const std::string& className, const Value::List& arguments)
{
    Remember("new " + className, arguments);
    // Any class name will do, and no actor is asked.
    return MakeObject(className);
}

Value AndroidStandIn::ReadStatic(const std::string& className, const std::string& field)
{
    const std::string name = className + "." + field;
    // The name is compared as it was written, with slashes. The same class spelled with dots ends
    // at the exception below.
    if (name == "android/os/Build$VERSION.SDK_INT")
    {
        return ToValue(apiLevel);
    }
    if (name == "android/os/Build$VERSION.RELEASE")
    {
        return Value::OfText("9");
    }
    throw std::runtime_error("there is no field " + name);
}

Value AndroidStandIn::GetActivity()
{
    return MakeObject(Activity);
}

void AndroidStandIn::RunOnUiThread(std::function<void()> task)
{
    Background::Finish(Background::Open(), std::move(task)); // there is only one thread that draws
}

bool AndroidStandIn::Play(std::string className, Actor actor)
{
    // True for a new class, false if an earlier actor was replaced.
    return GetActors().insert_or_assign(std::move(className), std::move(actor)).second;
}

Value AndroidStandIn::Perform(const std::string& className, const std::string& method,
                              const Value::List& arguments)
{
    if (const auto actor = GetActors().find(className); actor != GetActors().end())
    {
        // An actor comes before the table and can override it. An empty optional passes the
        // question on, while an optional that holds an empty Value is an answer.
        if (const std::optional<Value> answer = actor->second(method, arguments))
        {
            return *answer;
        }
    }
    if (const auto made = ObjectsByMethod.find(className + "." + method); made != ObjectsByMethod.end())
    {
        return MakeObject(made->second);
    }
    // From here the class no longer matters, only the method's name. A package that isn't in apps
    // has no launch intent, and an unknown method gives nothing instead of failing.
    return method == "getLanguage"      ? Value::OfText(language)
           : method == "getCountry"     ? Value::OfText(country)
           : method == "getId"          ? Value::OfText(Device::GetUniqueId())
           : method == "getPackageName" ? Value::OfText("sample.game")
           : method == "getLaunchIntentForPackage" && apps.contains(arguments.at(0).AsText())
               ? MakeObject("android.content.Intent")
               : Value();
}

void AndroidStandIn::Answer(const std::string& method, Value::List arguments)
{
    AnswerTo(ReceiverName, method, std::move(arguments));
}

void AndroidStandIn::AnswerTo(const std::string& receiver, const std::string& method, Value::List arguments)
{
    // The node is looked up when the task runs, not now. If it is gone by then, or was never
    // there, the answer is dropped silently.
    Background::Finish(Background::Open(),
                       [receiver, method, arguments = std::move(arguments)]
                       {
                           if (Node* const node = Node::Find(receiver))
                           {
                               node->Send(method, arguments);
                           }
                       });
}

void AndroidStandIn::Remember(const std::string& name, const Value::List& arguments)
{
    std::string call = name + "(";
    for (const Value& argument : arguments)
    {
        const AndroidObject* const object = FindObject(argument);
        // The opening bracket is still the last character only before the first argument, so no
        // comma goes there. Objects are shown by class alone:
        // "startActivity(android.content.Intent)".
        call += Concat(call.back() == '(' ? "" : ", ",
                       object != nullptr ? object->GetClassName()
                                         : Concat(argument.Describe(), " ", argument.AsJson().ToText()));
    }
    calls.push_back(call + ")");
    // Each call adds one entry and removes at most one, so the list stays at 1000 or below.
    if (calls.size() > 1000)
    {
        calls.pop_front();
    }
    // Only the log line is cut; the entry in the list keeps its full length.
    Log::Info("android: " + calls.back().substr(0, 300));
}

} // namespace Engine

DESCRIBE(Engine::AndroidObject)
{
    Property("className", &Self::GetClassName);
}
