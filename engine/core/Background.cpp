/*
 * Runs work on up to three shared threads, or on one of its own if it is long, and brings each
 * result back to the thread that calls Deliver(). Everything started gets a ticket and an entry in
 * one map, behind one mutex; Finish() marks the entry and Deliver() takes it out. Settle() and
 * Clear() sleep on the same condition variable as the workers, and Finish() wakes them.
 */
#include "engine/core/Background.h"
#include "engine/core/Guard.h"

#include <condition_variable>
#include <thread>

namespace Engine
{

namespace
{

class Workers
{
public:
    struct Open
    {
        bool isFinished = false;
        std::function<void()> done;
        std::function<void()> abort;
        bool isLong = false;
    };

    ~Workers()
    {
        {
            const std::lock_guard lock(mutex);
            isEnding = true;
            // Work not begun is dropped, as Serve() leaves only when nothing waits; what is
            // running is still joined.
            waiting.clear();
        }
        changed.notify_all();
        for (std::thread& thread : threads)
        {
            thread.join();
        }
    }

    void Add(std::function<void()> work)
    {
        {
            const std::lock_guard lock(mutex);
            waiting.push_back(std::move(work));
            // Each call adds a thread until there are three, even if one is idle.
            if (threads.size() < 3)
            {
                threads.emplace_back([this] { Serve(); });
            }
        }
        // Settle() and Clear() wait on this too, so waking just one could miss the worker.
        changed.notify_all();
    }

    std::mutex mutex;
    std::condition_variable changed;
    std::map<Background::Ticket, Open> open; // in the order in which they were started
    Background::Ticket lastTicket = 0;

private:
    void Serve()
    {
        for (;;)
        {
            std::function<void()> work;
            {
                std::unique_lock lock(mutex);
                changed.wait(lock, [this] { return isEnding || !waiting.empty(); });
                if (waiting.empty())
                {
                    return;
                }
                work = std::move(waiting.front());
                waiting.pop_front();
            }
            // Outside the lock, so that others can take work and this may start more.
            work();
        }
    }

    std::deque<std::function<void()>> waiting;
    std::vector<std::thread> threads;
    bool isEnding = false;
};

Workers& GetWorkers()
{
    static Workers workers;
    return workers;
}

} // namespace

void Background::Run(std::function<void()> work, std::function<void()> done)
{
    const Ticket ticket = Open();
    GetWorkers().Add(
        [ticket, work = std::move(work), done = std::move(done)]() mutable
        {
            Guard("background work", work);
            // What the work captured goes before the ticket is finished, so nobody who waited for
            // it finds it still held.
            work = nullptr;
            Finish(ticket, std::move(done));
        });
}

void Background::RunLong(std::function<void()> work, std::function<void()> stop)
{
    Workers& workers = GetWorkers();
    Ticket ticket = 0;
    {
        const std::lock_guard lock(workers.mutex);
        ticket = ++workers.lastTicket;
        // Marked as long under the same lock that makes the ticket, or Settle() could see it and
        // wait.
        workers.open.emplace(ticket, Workers::Open{false, nullptr, std::move(stop), true});
    }
    workers.changed.notify_all(); // the world may be ending
    std::thread(
        [ticket, work = std::move(work)]() mutable
        {
            Guard("background work", work);
            work = nullptr;
            Finish(ticket, nullptr);
        })
        .detach();
}

Background::Ticket Background::Open(std::function<void()> abort)
{
    Workers& workers = GetWorkers();
    const std::lock_guard lock(workers.mutex);
    workers.open.emplace(++workers.lastTicket, Workers::Open{false, nullptr, std::move(abort)});
    return workers.lastTicket;
}

void Background::Finish(Ticket ticket, std::function<void()> done)
{
    Workers& workers = GetWorkers();
    {
        const std::lock_guard lock(workers.mutex);
        const auto found = workers.open.find(ticket);
        if (found == workers.open.end())
        {
            return; // cleared meanwhile
        }
        found->second = {true, std::move(done), nullptr};
        workers.changed.notify_all(); // once the lock is given back, the program may end and take this along
    }
}

void Background::Deliver()
{
    Workers& workers = GetWorkers();
    std::vector<std::function<void()>> finished;
    {
        const std::lock_guard lock(workers.mutex);
        // The map is sorted by ticket, so results leave in starting order, but an unfinished one
        // holds nobody up: with 1 running and 2 done, 2 goes first.
        std::erase_if(workers.open,
                      [&finished](auto& entry)
                      {
                          if (entry.second.isFinished)
                          {
                              finished.push_back(std::move(entry.second.done));
                              return true;
                          }
                          return false;
                      });
    }
    // Without the lock, since a result may start new work, which takes the same mutex.
    for (const auto& done : finished)
    {
        if (done)
        {
            Guard("result of background work", done);
        }
    }
}

void Background::Settle()
{
    Workers& workers = GetWorkers();
    std::unique_lock lock(workers.mutex);
    workers.changed.wait(lock,
                         [&workers]
                         {
                             return std::all_of(workers.open.begin(), workers.open.end(),
                                                [](const auto& entry)
                                                { return entry.second.isFinished || entry.second.isLong; });
                         });
}

void Background::Clear()
{
    Workers& workers = GetWorkers();
    // Declared before the lock, so it is destroyed after it: what the dropped results captured is
    // let go with the mutex free.
    std::map<Ticket, Workers::Open> dropped;
    std::unique_lock lock(workers.mutex);
    for (;;)
    {
        bool areAllFinished = true;
        std::vector<std::function<void()>> aborts;
        for (auto& [ticket, open] : workers.open)
        {
            areAllFinished = areAllFinished && open.isFinished;
            if (!open.isFinished && open.abort)
            {
                // Taken out, so that each abort is called once though the map is searched again.
                aborts.push_back(std::exchange(open.abort, nullptr));
            }
        }
        if (areAllFinished)
        {
            break;
        }
        if (aborts.empty())
        {
            workers.changed.wait(lock); // one that ends may have started another
            continue;
        }
        // An abort may call Finish() at once, which needs the mutex. The map can change meanwhile,
        // hence the fresh search.
        lock.unlock();
        for (const auto& abort : aborts)
        {
            abort();
        }
        lock.lock();
    }
    dropped.swap(workers.open);
}

} // namespace Engine
