#pragma once

#include "engine/core/Value.h"

namespace GameOrvani
{

/// The publisher's Android plug-in. What fails there is logged, and the game goes on.
struct OrvaniSDKPlugin
{
    /// A few words over the screen that go by themselves.
    static void toast(const std::string& msg);

    /// A method of the plug-in's one proxy object, or a static one that is reached through it. Without a
    /// value it has failed.
    static std::optional<Engine::Value> CallProxy(const std::string& method,
                                                  const Engine::Value::List& arguments = {});
};

} // namespace GameOrvani
