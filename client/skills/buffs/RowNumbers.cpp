/*
 * Finds one line of a built-in text list by the number at its start.
 */
#include "client/skills/buffs/RowNumbers.h"

#include "engine/core/Text.h"

namespace TavGamePlay
{

std::string_view FindRowNumbers(Client::BuffEffectType type)
{
    static constexpr std::string_view list =
#include "client/skills/buffs/RowNumbers.inc"
        ;
    // The newline and the space keep 52 from matching 152 or 521.
    const std::string start = Engine::Concat("\n", static_cast<int>(type), " ");
    const size_t found = list.find(start);
    const size_t begin = found + start.size();
    return found != std::string_view::npos ? list.substr(begin, list.find('\n', begin) - begin)
                                           : std::string_view();
}

} // namespace TavGamePlay
