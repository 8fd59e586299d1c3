#pragma once

#include "client/base/Events.h"
#include "engine/core/Json.h"
#include "engine/scene/Component.h"

namespace TavNotification
{

class ScriptEvents;

/// The event bus: one part of the client says that something happened without knowing who reacts. Everything
/// runs at once, in the poster's call, on the main thread. It catches nothing: an error in a handler ends the
/// post and reaches the poster.
class NotificationCenter : public Engine::Object
{
public:
    static NotificationCenter& GetInstance();

    /// Throws std::out_of_range for a name outside the vocabulary.
    void AddEventHandler(std::string_view name, EventHandler handler);
    void RemoveEventHandler(std::string_view name, const EventHandler& handler);
    template <auto Method, class Receiver> void AddEventHandler(std::string_view name, Receiver& receiver)
    {
        AddEventHandler(name, EventHandler::To<Method>(receiver));
    }
    template <auto Method, class Receiver> void RemoveEventHandler(std::string_view name, Receiver& receiver)
    {
        RemoveEventHandler(name, EventHandler::To<Method>(receiver));
    }
    /// For a component's "enabled" hook: the subscription ends when it goes off.
    template <auto Method, class Receiver> void AddWhileOn(std::string_view name, Receiver& component)
    {
        const auto handler = EventHandler::To<Method>(component);
        AddEventHandler(name, handler);
        component.WhenOff([this, name, handler] { RemoveEventHandler(name, handler); });
    }

    /// A name without handlers, and one outside the vocabulary, are passed over.
    void PostNotification(std::string_view name, Engine::Object* sender = nullptr,
                          TavEventArgs* arguments = nullptr);

    // The same for what the client goes on after, such as a fight or the way into the game. No handler may
    // stop that: an error is logged, and the others hear it.
    void Announce(std::string_view name) { Announce(name, nullptr); }
    void Announce(std::string_view name, TavEventArgs& arguments) { Announce(name, &arguments); }
    /// To the scripts, like PostNotificationToLUA().
    void Announce(int eventID, const Engine::Value& arguments = {});
    /// Like PostIGBEvents().
    void AnnounceChange(int eventID, const Engine::Json& param = {});

    /// To the scripts, or nowhere while they do not run. `arguments` is made with Array().
    void PostNotificationToLUA(int eventID, const Engine::Value& arguments = {});

    /// A change of the player's data: to the scripts at once, or held back while a server reply is merged.
    void PostIGBEvents(int eventID, const Engine::Json& param = {});
    void PostIGBEventsToLua(int eventID, const Engine::Value& arguments);
    /// Ends the hold-back and delivers what has gathered, in order.
    void CheckIGBEventsQueue();

    template <class... Items> static Engine::Value Array(const Items&... items)
    {
        return Engine::Value::OfList({Engine::ToValue(items)...});
    }

    bool IsIGBBlocking = false;

    /// Set by the script bridge.
    static void SetScripts(ScriptEvents* receiver);

private:
    struct IGBEventData
    {
        int EventID;
        Engine::Json Param;
    };

    NotificationCenter() = default;
    void Announce(std::string_view name, TavEventArgs* arguments);

    std::deque<IGBEventData> igbEventsQueue;
};

} // namespace TavNotification
