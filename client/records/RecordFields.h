/*
 * Gives the fields of a record their values and, during a column check, lists them for scripts.
 * The FIELD macro picks a Fill() overload by the kind of source it names; the overloads with a
 * source first call the plain one, which does the listing, and then fetch the value. Scripts later
 * read a listed field through GetField() and ForScripts().
 */
#pragma once

#include "client/records/MapForScripts.h"
#include "client/records/Record.h"

// How the fields of records get their values. For sources that make records; Record.h is enough to read them.
namespace Client
{

namespace Detail
{

template <class T> Engine::Value ForScripts(const T& value)
{
    return Engine::ToValue(value);
}
template <class Key, class T> Engine::Value ForScripts(const std::vector<std::pair<Key, T>>& map)
{
    return MapForScripts(map);
}
// Must stand below the overload for maps: the call inside finds only overloads declared before it.
// The cast to T matters too, since without it the call would choose this function again and not
// end.
template <class T> Engine::Value ForScripts(const OrNone<T>& value)
{
    return value.IsNone() ? Engine::Value() : ForScripts(static_cast<const T&>(value));
}

} // namespace Detail

template <class F>
Engine::Value Record::GetField(const Engine::Thunk& thunk, void* self, std::span<const Engine::Value>)
{
    // The offset was measured from the Record part of the object, so self must point to that part.
    return Detail::ForScripts(
        *reinterpret_cast<const F*>(static_cast<char*>(self) + thunk.Target<ptrdiff_t>()));
}

template <class F> [[gnu::noinline]] F Record::Fill(void* member, const char* name)
{
    if (source != nullptr && source->IsCheck())
    {
        // The member has no value yet at this point; its address is used, its content is not read.
        const auto offset = static_cast<char*>(member) - reinterpret_cast<char*>(this);
        source->List({name, &Engine::TypeOf<F>(), false, false, Engine::Thunk::Of(&GetField<F>, offset), {}});
    }
    return F{};
}

template <class F> [[gnu::noinline]] F Record::Fill(void* member, const char* name, const char* column)
{
    Fill<F>(member, name);
    return source != nullptr ? source->Read<F>(column) : F{};
}

template <class F, class Cell>
[[gnu::noinline]] F Record::Fill(void* member, const char* name, const char* column, F (*convert)(Cell))
{
    Fill<F>(member, name);
    if (source == nullptr)
    {
        return F{};
    }
    // The parameter type of convert decides how the cell is read: FirstOf(const Floats&) reads a
    // list of floats. During a check this read still tests the column, but convert is skipped, as
    // it would get an empty value.
    const auto cell = source->Read<std::remove_cvref_t<Cell>>(column);
    return source->IsCheck() ? F{} : convert(cell);
}

template <class F> [[gnu::noinline]] F Record::Fill(void* member, const char* name, RequestedId)
{
    Fill<F>(member, name);
    if constexpr (std::is_same_v<F, Text>)
    {
        return source != nullptr ? source->GetTextId() : F{};
    }
    else
    {
        return source != nullptr ? source->GetId() : F{};
    }
}

template <class F> [[gnu::noinline]] F Record::Fill(void* member, const char* name, Localized text)
{
    Fill<F>(member, name);
    return source != nullptr ? source->GetText(text.column) : F{};
}

template <class F> [[gnu::noinline]] F Record::Fill(void* member, const char* name, TextKey text)
{
    Fill<F>(member, name);
    return source != nullptr ? source->GetTextKey(text.column) : F{};
}

template <class F, class Work>
requires std::is_invocable_v<Work> F Record::Fill(void* member, const char* name, const Work& work)
{
    Fill<F>(member, name);
    // Work may use the fields above it, and those are empty during a check, so it is not run then.
    return source != nullptr && !source->IsCheck() ? F(work()) : F{};
}

} // namespace Client
