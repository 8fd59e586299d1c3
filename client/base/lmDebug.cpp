/*
 * Hands log lines from the client's code and the scripts to the engine's log. The public methods
 * differ only in severity and meet in Write, which adds the name of the context if there is one.
 * Script calls take a value of any kind, turn it into text with TextOf and then go through the
 * same methods.
 */
#include "client/base/lmDebug.h"
#include "engine/core/Describe.h"
#include "engine/core/Json.h"
#include "engine/core/Text.h"
#include "engine/scene/Node.h"

namespace Client
{

namespace
{

// A component goes by the name of its node. An object that is neither node, component nor asset
// yields an empty name, so its line just says "about ".
std::string NameOf(const Engine::Object& object)
{
    if (const auto* node = dynamic_cast<const Engine::Node*>(&object))
    {
        return node->GetName();
    }
    if (const auto* component = dynamic_cast<const Engine::Component*>(&object))
    {
        return component->GetNode().GetName();
    }
    const auto* asset = dynamic_cast<const Engine::Asset*>(&object);
    return asset != nullptr ? asset->GetName() : std::string();
}

/// Scripts log whatever they have at hand.
std::string TextOf(const Engine::Value& value)
{
    // A value that JSON cannot express throws here and is described instead, so that logging it
    // does not fail for that reason.
    try
    {
        return value.AsJson().ToText();
    }
    catch (const Engine::ConversionError&)
    {
        return value.Describe();
    }
}

} // namespace

void lmDebug::Log(std::string_view message, const Engine::Object* context)
{
    Write(Engine::Log::Severity::Info, message, context);
}

void lmDebug::LogWarning(std::string_view message, const Engine::Object* context)
{
    Write(Engine::Log::Severity::Warning, message, context);
}

void lmDebug::LogError(std::string_view message, const Engine::Object* context)
{
    Write(Engine::Log::Severity::Error, message, context);
}

void lmDebug::LogException(const std::exception& exception, const Engine::Object* context)
{
    Write(Engine::Log::Severity::Exception, exception.what(), context);
}

void lmDebug::Write(Engine::Log::Severity severity, std::string_view message, const Engine::Object* context)
{
    Engine::Log::Write(severity, message,
                       context != nullptr ? Engine::Concat("about ", NameOf(*context)) : std::string());
}

} // namespace Client

// Names stand twice, with and without a context, because a function pointer carries no default
// arguments.
DESCRIBE(Client::lmDebug)
{
    using Engine::Value;
    Static(
        "Log", +[](const Value& message) { Self::Log(Client::TextOf(message)); });
    Static(
        "Log",
        +[](const Value& message, Engine::Object* context) { Self::Log(Client::TextOf(message), context); });
    Static(
        "LogWarning", +[](const Value& message) { Self::LogWarning(Client::TextOf(message)); });
    Static(
        "LogWarning", +[](const Value& message, Engine::Object* context)
                      { Self::LogWarning(Client::TextOf(message), context); });
    Static(
        "LogError", +[](const Value& message) { Self::LogError(Client::TextOf(message)); });
    Static(
        "LogError", +[](const Value& message, Engine::Object* context)
                    { Self::LogError(Client::TextOf(message), context); });
    // A script passes a value, not a C++ exception; the wrapper's what() gives the text back in
    // LogException.
    Static(
        "LogException",
        +[](const Value& message) { Self::LogException(std::runtime_error(Client::TextOf(message))); });
    Static(
        "LogException", +[](const Value& message, Engine::Object* context)
                        { Self::LogException(std::runtime_error(Client::TextOf(message)), context); });
}
