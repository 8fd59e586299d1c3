#include "client/publisher/phone/LogPlugin.h"
#include "engine/core/Guard.h"
#include "engine/device/AndroidBridge.h"

namespace GameOrvani
{

void LogPlugin::log(const std::string& message)
{
    Engine::Guard("the plug-in's log",
                  [&message] {
                      Engine::AndroidBridge::Get().CallStatic("GameOrvaniSDKPlugin", "log",
                                                              {Engine::ToValue(message)});
                  });
}

} // namespace GameOrvani
