#include "client/publisher/phone/OrvaniSDKPlugin.h"
#include "engine/core/Guard.h"
#include "engine/device/AndroidBridge.h"

namespace GameOrvani
{

using Engine::Value;

namespace
{

std::optional<Value> CallSingle(const char* className, const std::string& method,
                                const Value::List& arguments)
{
    std::optional<Value> result;
    Engine::Guard(className,
                  [&]
                  {
                      auto& android = Engine::AndroidBridge::Get();
                      result =
                          android.CallOn(android.CallStatic(className, "instance", {}), method, arguments);
                  });
    return result;
}

} // namespace

void OrvaniSDKPlugin::toast(const std::string& msg)
{
    CallSingle("GameOrvaniSDKPlugin", "toast", {Engine::ToValue(msg)});
}

std::optional<Value> OrvaniSDKPlugin::CallProxy(const std::string& method, const Value::List& arguments)
{
    return CallSingle("SDKProxyHelper", method, arguments);
}

} // namespace GameOrvani
