/*
 * Carries events between the parts of the client by name, and to the scripts by number. Named
 * events go through the shared table of Events, which GetInstance() fills before it hands out the
 * instance; handlers are added to the same entries that a post calls. Numbered ones end at the
 * receiver set with SetScripts(), and are dropped while it is absent or not ready. Data changes
 * wait in a queue on the way while IsIGBBlocking is set, until CheckIGBEventsQueue() lets them
 * through.
 */
#include "client/base/NotificationCenter.h"
#include "client/base/ScriptEvents.h"
#include "client/base/TavEventArgs.h"
#include "engine/core/Describe.h"
#include "engine/core/Guard.h"
#include "engine/core/Text.h"

namespace TavNotification
{

namespace
{

// Not owned: it has to be replaced, or set to null, before the receiver goes.
ScriptEvents* scripts = nullptr;

bool AreScriptsReady()
{
    return scripts != nullptr && scripts->IsReady();
}

// Subscribing is strict where posting is lenient: with a misspelt name the handler would never be
// called, so this throws.
Events::Table::mapped_type& GetHandlers(std::string_view name)
{
    const auto found = Events::EventTable().find(name);
    if (found == Events::EventTable().end())
    {
        throw std::out_of_range(Engine::Concat("there is no event named ", name));
    }
    return found->second;
}

} // namespace

NotificationCenter& NotificationCenter::GetInstance()
{
    static NotificationCenter* const instance = []
    {
        Events::InitEventTable();
        return new NotificationCenter(); // for good: handlers come and go until the very end
    }();
    return *instance;
}

void NotificationCenter::SetScripts(ScriptEvents* receiver)
{
    scripts = receiver;
}

void NotificationCenter::AddEventHandler(std::string_view name, EventHandler handler)
{
    GetHandlers(name).Add(std::move(handler));
}

void NotificationCenter::RemoveEventHandler(std::string_view name, const EventHandler& handler)
{
    GetHandlers(name).Remove(handler);
}

void NotificationCenter::PostNotification(std::string_view name, Engine::Object* sender,
                                          TavEventArgs* arguments)
{
    const auto found = Events::EventTable().find(name);
    if (found != Events::EventTable().end())
    {
        found->second(sender, arguments);
    }
}

// PostNotification() lets the first error out and ends there; this goes through CallEach(), so
// that one failing handler does not keep the others from hearing the event.
void NotificationCenter::Announce(std::string_view name, TavEventArgs* arguments)
{
    const auto found = Events::EventTable().find(name);
    if (found != Events::EventTable().end())
    {
        found->second.CallEach(found->first.data(), nullptr, arguments);
    }
}

void NotificationCenter::Announce(int eventID, const Engine::Value& arguments)
{
    Engine::Guard(Engine::Concat("script event ", eventID),
                  [&] { PostNotificationToLUA(eventID, arguments); });
}

void NotificationCenter::AnnounceChange(int eventID, const Engine::Json& param)
{
    Engine::Guard(Engine::Concat("data event ", eventID), [&] { PostIGBEvents(eventID, param); });
}

void NotificationCenter::PostNotificationToLUA(int eventID, const Engine::Value& arguments)
{
    if (AreScriptsReady())
    {
        scripts->DistributeCSEvents(eventID, arguments);
    }
}

void NotificationCenter::PostIGBEvents(int eventID, const Engine::Json& param)
{
    if (IsIGBBlocking)
    {
        // `param` is stored bare and wrapped by Array() on delivery, so the scripts get a list of
        // one item either way.
        igbEventsQueue.push_back({eventID, param});
        return;
    }
    PostIGBEventsToLua(eventID, Array(param));
}

void NotificationCenter::PostIGBEventsToLua(int eventID, const Engine::Value& arguments)
{
    if (AreScriptsReady())
    {
        scripts->DistributeIGBEvents(eventID, arguments);
    }
}

void NotificationCenter::CheckIGBEventsQueue()
{
    // Cleared first, so that a change posted during the delivery goes out at once instead of
    // joining the queue.
    IsIGBBlocking = false;
    while (!igbEventsQueue.empty())
    {
        // Taken off the queue before the call, so that a nested call of this method goes on with
        // the next event and does not deliver this one twice.
        const IGBEventData event = std::move(igbEventsQueue.front());
        igbEventsQueue.pop_front();
        PostIGBEventsToLua(event.EventID, Array(event.Param));
    }
}

} // namespace TavNotification

namespace
{

using namespace TavNotification;

/// A script may leave out what the event's handlers read: they find nothing there then.
void PostForScripts(NotificationCenter& center, std::string_view name, Engine::Object* sender,
                    TavEventArgs* arguments)
{
    // Lives until the post returns, which is enough as handlers run within it; none may keep the
    // pointer.
    TavEventArgs none;
    center.PostNotification(name, sender, arguments != nullptr ? arguments : &none);
}

} // namespace

DESCRIBE(TavNotification::NotificationCenter, Engine::Object)
{
    Static("GetInstance", &Self::GetInstance);
    Method(
        "AddEventHandler", +[](Self& self, std::string_view name, const EventHandler& handler)
                           { self.AddEventHandler(name, handler); });
    Method(
        "RemoveEventHandler", +[](Self& self, std::string_view name, const EventHandler& handler)
                              { self.RemoveEventHandler(name, handler); });
    // Three entries under one name stand in for the default arguments, which a member pointer
    // would not carry.
    Method(
        "PostNotification",
        +[](Self& self, std::string_view name) { PostForScripts(self, name, nullptr, nullptr); });
    Method(
        "PostNotification", +[](Self& self, std::string_view name, Engine::Object* sender)
                            { PostForScripts(self, name, sender, nullptr); });
    Method("PostNotification", &PostForScripts);
    Method("PostNotificationToLUA", &Self::PostNotificationToLUA);
    Method("PostIGBEvents", &Self::PostIGBEvents);
    Method("PostIGBEventsToLua", &Self::PostIGBEventsToLua);
    Method("CheckIGBEventsQueue", &Self::CheckIGBEventsQueue);
    Field("IsIGBBlocking", &Self::IsIGBBlocking);
}
