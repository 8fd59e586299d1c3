/*
 * Tries the functions and fields of the added classes in forked copies of the process and reports
 * those that end it. FindCrashes gathers the objects, lists the calls of a class and lets Try work
 * through them; in the copy, Make carries out one call with arguments from MakeArgument. The
 * parent learns how far a copy got from a counter in shared memory.
 */
#include "tests/script/TrialCopies.h"
#include "client/base/Services.h"
#include "engine/core/Json.h"
#include "engine/core/Text.h"

#include <atomic>
#include <csignal>
#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>

namespace Testing
{

using namespace Engine;
using Kind = Type::Kind;

void TrialCopies::Add(const Class& type)
{
    types.push_back(&type);
}

// Needs the objects that FindCrashes gathers.
Value TrialCopies::MakeArgument(const Type& type, bool isBold) const
{
    const Class* const wanted = type.getClass != nullptr ? type.getClass() : nullptr;
    switch (type.kind)
    {
    case Kind::Bool:
        return Value::OfBool(isBold);
    case Kind::Int:
    case Kind::Long:
    case Kind::Float:
    case Kind::Double:
        return Value::OfInt(isBold ? -1 : 0);
    case Kind::Text:
        return Value::OfText(isBold ? "nothing/such.x" : "");
    case Kind::Json:
        return Value::OfJson(isBold ? Json::Object() : Json());
    case Kind::List:
        // A bold list mixes both sorts: for ints it is -1 and 0.
        return Value::OfList(
            isBold && type.element != nullptr
                ? Value::List{MakeArgument(*type.element, isBold), MakeArgument(*type.element, false)}
                : Value::List());
    case Kind::Map:
        return Value::OfMap({});
    case Kind::Copy:
    {
        const auto made = wanted != nullptr ? wanted->CreateShared() : nullptr;
        return made ? Value::OfCopy(made, wanted) : Value();
    }
    case Kind::Object:
    case Kind::Shared:
    {
        return isBold ? objects->Find(wanted) : Value();
    }
    case Kind::Function:
        return isBold ? ToValue(std::function<void()>([] {})) : Value();
    default:
        return {};
    }
}

void TrialCopies::Make(const Call& call) const
{
    void* const self = objects->Find(call.type).AsInstance(call.type);
    // With no object at hand the call is passed over, though it still counts as made.
    if (self == nullptr && !(call.function != nullptr ? call.function->isStatic : call.member->isStatic))
    {
        return;
    }
    if (call.function == nullptr)
    {
        if (call.isBold)
        {
            // The frames in between let code that uses the field meet it empty before it is read
            // again.
            call.member->set(self, std::array{Value()});
            goOn();
        }
        call.member->get(self);
        return;
    }
    std::vector<Value> arguments;
    for (const Type* type : call.function->parameters)
    {
        arguments.push_back(MakeArgument(*type, call.isBold));
    }
    call.function->thunk(self, arguments);
}

std::pair<size_t, bool> TrialCopies::Try(size_t first, size_t end) const
{
    constexpr unsigned patience = 5; // seconds
    // After fork, ordinary memory is separate in each process; this page is shared, so the count
    // outlives the copy.
    void* const shared =
        mmap(nullptr, sizeof(size_t), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0);
    auto* const next = new (shared) std::atomic<size_t>(first);
    const pid_t copy = fork();
    if (copy == 0)
    {
        // The counter moves on after a call has returned, so it stays at the one that ended the
        // copy. From 10 to 15 with a crash in 12, the count is 2.
        for (; *next < end; ++*next)
        {
            // Set anew for each call; unless handled, the signal ends the copy.
            alarm(patience);
            try
            {
                Make(calls[*next]);
            }
            catch (const std::exception&) // a script hears of it
            {
            }
        }
        // Leaves without the exit handlers, which belong to the parent, and keeps the copy from
        // running on into the tests.
        _exit(0);
    }
    int status = 0;
    waitpid(copy, &status, 0);
    const size_t count = *next - first;
    munmap(shared, sizeof(size_t));
    // One that waits for another thread, which no copy has, is no crash.
    return {count, status == 0 || (WIFSIGNALED(status) && WTERMSIG(status) == SIGALRM)};
}

std::vector<std::string> TrialCopies::FindCrashes()
{
    // Done here and not earlier, as Add has to have named the types first.
    objects.emplace(types);
    std::vector<std::string> crashes;
    for (const Class* type : types)
    {
        size_t next = calls.size();
        for (const Class::Member& member : type->GetMembers())
        {
            calls.push_back({type, nullptr, &member, false});
            const Kind kind = member.type->kind;
            if (member.set && (kind == Kind::Object || kind == Kind::Shared || kind == Kind::Function))
            {
                calls.push_back({type, nullptr, &member, true});
            }
        }
        for (const Class::Callable& function : type->GetFunctions())
        {
            calls.push_back({type, &function, nullptr, false});
            // Without parameters a bold call would be the same as the plain one.
            if (!function.parameters.empty())
            {
                calls.push_back({type, &function, nullptr, true});
            }
        }
        // If call 4 of 0 to 9 crashes, the first Try gives 4, the second runs 4 alone, and the
        // loop goes on from 5. One that only ran out of time is passed over without being listed.
        while (next < calls.size())
        {
            next += Try(next, calls.size()).first;
            // Those before it may have spoiled the copy: alone it has to fail too.
            if (next < calls.size() && !Try(next, next + 1).second)
            {
                const Call& call = calls[next];
                crashes.push_back(Concat(type->GetName(), ".",
                                         call.function != nullptr ? call.function->name : call.member->name));
            }
            ++next;
        }
    }
    return crashes;
}

} // namespace Testing
