/*
 * Fills the table of named events and describes the whole vocabulary to scripts. Both come from
 * the lists in Events.h, which small macros expand here, so a new line in a list reaches the table
 * and the script constants by itself. InitEventTable() has to run before a name can be found in
 * the table.
 */
#include "client/base/Events.h"
#include "client/base/TavEventArgs.h"
#include "engine/core/Describe.h"
#include "engine/core/Text.h"

namespace TavNotification
{

namespace
{

#define TAV_EVENT_TEXT(CONSTANT, NAME) Events::CONSTANT,
constexpr std::string_view Names[] = {TAV_EVENTS(TAV_EVENT_TEXT)};
#undef TAV_EVENT_TEXT

#define TAV_EVENT_NUMBER(CONSTANT, NUMBER) NUMBER,
constexpr int Numbers[] = {TAV_SCRIPT_EVENTS(TAV_EVENT_NUMBER) TAV_DATA_EVENTS(TAV_EVENT_NUMBER)};
#undef TAV_EVENT_NUMBER
// Looks for a neighbour that is not greater: 8, 11 passes, while 11, 11 or 12, 11 stops the build.
// The data events follow in the same array, so the step from 999 to 6000 is checked too.
static_assert(std::ranges::adjacent_find(Numbers, std::greater_equal()) == std::end(Numbers),
              "scripts tell events apart by their numbers: they rise from line to line");

} // namespace

Events::Table& Events::EventTable()
{
    static Table table;
    return table;
}

void Events::InitEventTable()
{
    for (const std::string_view name : Names)
    {
        // try_emplace() leaves an existing entry and its handlers alone. On a second run the very
        // first name already throws.
        if (!EventTable().try_emplace(name).second)
        {
            throw std::invalid_argument(Engine::Concat("there is an event named ", name, " already"));
        }
    }
}

} // namespace TavNotification

DESCRIBE(TavNotification::Events)
{
    using namespace TavNotification;
#define TAV_EVENT_CONSTANT(CONSTANT, NAME) Constant(#CONSTANT, Self::CONSTANT);
    TAV_EVENTS(TAV_EVENT_CONSTANT)
#undef TAV_EVENT_CONSTANT
#define TAV_EVENT_NUMBER(CONSTANT, NUMBER) Constant(#CONSTANT, NUMBER);
    TAV_SCRIPT_EVENTS(TAV_EVENT_NUMBER)
    TAV_DATA_EVENTS(TAV_EVENT_NUMBER)
#undef TAV_EVENT_NUMBER
    Static("InitEventTable", &Self::InitEventTable);
    // name → what calls its handlers
    StaticProperty(
        "EventTable",
        +[]
        {
            // A new map for each read, with its own copies of the names: adding or erasing entries
            // in it leaves the real table as it was.
            std::map<std::string, std::function<void(Engine::Object*, TavEventArgs*)>> table;
            for (const auto& [name, handlers] : Self::EventTable())
            {
                table[std::string(name)] = handlers;
            }
            return table;
        });
}
