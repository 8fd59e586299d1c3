#pragma once

#include "engine/core/Log.h"

namespace Engine
{
class Object;
}

namespace Client
{

/// The log as the client's code and the scripts write to it: the engine's, unchanged. `context` is the scene
/// object or asset that a line is about.
class lmDebug
{
public:
    static void Log(std::string_view message, const Engine::Object* context = nullptr);
    static void LogWarning(std::string_view message, const Engine::Object* context = nullptr);
    static void LogError(std::string_view message, const Engine::Object* context = nullptr);
    static void LogException(const std::exception& exception, const Engine::Object* context = nullptr);

private:
    static void Write(Engine::Log::Severity severity, std::string_view message,
                      const Engine::Object* context);
};

} // namespace Client
