#include "client/base/NotificationCenter.h"
#include "client/base/EventKeys.h"
#include "client/base/ScriptEvents.h"
#include "tests/support/SteppedWorld.h"

namespace
{

using namespace TavNotification;
using testing::ElementsAre;

// Shared by receivers and scripts so that their calls stand in one order. The fixture empties it
// before a test.
std::vector<std::string> heard;

struct Receiver : Engine::Object
{
    explicit Receiver(std::string name) : name(std::move(name)) {}
    // Writes its name, followed by the actor's id if the arguments carry one. The hook runs after
    // that, so what it changes happens while the post is still under way.
    void OnEvent(Engine::Object*, TavEventArgs* arguments)
    {
        const auto actor = arguments != nullptr ? arguments->Data.Get(EventKeys::ActorId) : std::nullopt;
        heard.push_back(name + (actor ? std::to_string(*actor) : ""));
        if (then)
        {
            then();
        }
    }

    std::string name;
    std::function<void()> then;
};

struct Scripts : ScriptEvents
{
    // The notification centre is a single instance that outlives this object, so the destructor
    // has to take the pointer back.
    Scripts() { NotificationCenter::SetScripts(this); }
    ~Scripts() override { NotificationCenter::SetScripts(nullptr); }
    bool IsReady() const override { return isReady; }
    void DistributeCSEvents(int id, const Engine::Value& arguments) override
    {
        heard.push_back("cs " + std::to_string(id) + " " + arguments.AsJson().Write());
    }
    void DistributeIGBEvents(int id, const Engine::Value& arguments) override
    {
        heard.push_back("igb " + std::to_string(id) + " " + arguments.AsJson().Write());
        if (onIgb)
        {
            // Emptied before the call, so an event that the hook itself posts doesn't run it
            // again.
            std::exchange(onIgb, nullptr)();
        }
    }

    bool isReady = true;
    std::function<void()> onIgb;
};

class NotificationCenterTest : public Testing::SteppedWorld
{
protected:
    NotificationCenterTest() { heard.clear(); }
    void Add(Receiver& receiver) { bus.AddEventHandler<&Receiver::OnEvent>(Events::PLAY_AGAIN, receiver); }
    void Remove(Receiver& receiver)
    {
        bus.RemoveEventHandler<&Receiver::OnEvent>(Events::PLAY_AGAIN, receiver);
    }
    // Returns a copy of what this post alone has caused. If a handler throws, nothing is returned,
    // but the list still holds the calls made so far.
    std::vector<std::string> Post(TavEventArgs* arguments = nullptr)
    {
        heard.clear();
        bus.PostNotification(Events::PLAY_AGAIN, nullptr, arguments);
        return heard;
    }

    NotificationCenter& bus = NotificationCenter::GetInstance();
};

TEST_F(NotificationCenterTest, HandlersRunInOrderAsOftenAsTheySubscribed)
{
    Receiver a("a"), b("b");
    Add(a);
    Add(b);
    Add(a);
    TavEventArgs arguments;
    arguments.Set(EventKeys::ActorId, 7);
    EXPECT_THAT(Post(&arguments), ElementsAre("a7", "b7", "a7"));
    Remove(a); // a newly made handler equals the old one; the latest goes
    EXPECT_THAT(Post(), ElementsAre("a", "b"));
}

TEST_F(NotificationCenterTest, APostRunsTheListAsItStoodWithoutTheDestroyed)
{
    Receiver a("a"), b("b"), c("c");
    auto doomed = std::make_unique<Receiver>("doomed");
    Add(a);
    Add(b);
    Add(*doomed);
    a.then = [&]
    {
        // The post under way still calls b, which was subscribed when it began, and not yet c. The
        // destroyed one is left out at once, because calling it would touch freed memory.
        Remove(b);
        Add(c);
        doomed.reset();
        // Must stay last: it destroys the very function that is running, along with its captures.
        a.then = nullptr;
    };
    EXPECT_THAT(Post(), ElementsAre("a", "b"));
    EXPECT_THAT(Post(), ElementsAre("a", "c"));
}

TEST_F(NotificationCenterTest, AnErrorEndsThePostAndReachesThePoster)
{
    Receiver a("a"), b("b");
    Add(a);
    Add(b);
    a.then = [] { throw std::runtime_error("no"); };
    EXPECT_THROW(Post(), std::runtime_error);
    EXPECT_THAT(heard, ElementsAre("a"));
}

TEST_F(NotificationCenterTest, OnlyTheVocabularyTakesHandlers)
{
    Receiver a("a");
    EXPECT_THROW(bus.AddEventHandler<&Receiver::OnEvent>("actor_is_birth", a), std::out_of_range);
    const size_t events = Events::EventTable().size();
    // The table is already filled. Filling it again is refused and must leave its size as it was.
    EXPECT_THROW(Events::InitEventTable(), std::invalid_argument);
    EXPECT_EQ(Events::EventTable().size(), events);
    // Posting an unknown event is harmless, unlike subscribing to it.
    bus.PostNotification("actor_is_birth");
}

TEST_F(NotificationCenterTest, DataEventsWaitForTheReplysCallback)
{
    Scripts scripts;
    // From here on data events are queued. The Lua event is not held back, so it arrives ahead of
    // the callback.
    bus.IsIGBBlocking = true;
    bus.PostIGBEvents(Events::IGB_EVENT_PLAYER_COIN);
    bus.PostIGBEvents(Events::IGB_EVENT_HERO_LEVEL_UP, 12);
    bus.PostNotificationToLUA(Events::LUA_EVENT_LEVEL_UP, NotificationCenter::Array(4, 5));
    heard.push_back("callback");
    // The blocking has already ended when this runs, so event 1 goes out at once, ahead of the
    // 6000 that still waits in the queue.
    scripts.onIgb = [this] { bus.PostIGBEvents(1); }; // posted by a script that reacts
    bus.CheckIGBEventsQueue();
    heard.push_back("next request");
    EXPECT_THAT(heard, ElementsAre("cs 71 [4,5]", "callback", "igb 6015 [null]", "igb 1 [null]",
                                   "igb 6000 [12]", "next request"));
    EXPECT_FALSE(bus.IsIGBBlocking);

    heard.clear();
    // Scripts that aren't ready must not be called at all.
    scripts.isReady = false;
    bus.PostIGBEvents(2);
    bus.PostNotificationToLUA(2);
    EXPECT_THAT(heard, ElementsAre());
}

} // namespace
