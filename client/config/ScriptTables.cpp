/*
 * Builds the script classes for the tables while the program's statics are set up. AddClasses
 * walks the list of tables, makes one member for each table index and, for tables meant for
 * scripts, a class with one member per column position. The members work on the numbers inside the
 * ConfigTable objects themselves, so those must stay where they are.
 */
#include "client/config/ConfigTable.h"
#include "engine/core/Describe.h"

// Scripts name tables and columns as classes: Configs.SkillBase, HeroLevelIndexMapper.xp. All of them come
// from the list of tables.

namespace Client
{

namespace
{

using Engine::Class;
using Engine::Thunk;
using Engine::Value;

// The thunks keep the number's address and no copy, so a script reads the current value and an
// assignment changes it for C++ too.
Class::Member Number(const std::string& name, int32_t& number)
{
    const Thunk::Call get = [](const Thunk& thunk, void*, std::span<const Value>)
    { return Value::OfInt(*thunk.Target<int32_t*>()); };
    const Thunk::Call set = [](const Thunk& thunk, void*, std::span<const Value> values)
    {
        *thunk.Target<int32_t*>() = values[0].AsInt();
        return Value();
    };
    return {name, &Engine::TypeOf<int32_t>(), false, true, Thunk::Of(get, &number), Thunk::Of(set, &number)};
}

Class::Callable Init(ConfigTable& table)
{
    using Descriptors = std::vector<FieldOffRetInfo>;
    const Thunk::Call call = [](const Thunk& thunk, void*, std::span<const Value> arguments)
    {
        thunk.Target<ConfigTable*>()->Init(Engine::FromValue<Descriptors>(arguments[0]));
        return Value();
    };
    // Static because the callable keeps its address as the type of a call that returns nothing.
    static const Engine::Type nothing;
    return {Thunk::Of(call, &table), &nothing, {&Engine::TypeOf<Descriptors>()}, "Init", true};
}

bool AddClasses()
{
    std::vector<Class::Member> tables;
    for (ConfigTable& table : ConfigTable::All())
    {
        tables.push_back(Number(table.GetScriptName(), table.index));
        if (table.IsForScripts())
        {
            std::vector<Class::Member> columns;
            for (ConfigColumn& column : table.GetColumns())
            {
                columns.push_back(Number(column.name, column.position));
            }
            // A table with the script name HeroLevel gives Client.HeroLevelIndexMapper, with its
            // columns as members and Init as its one method.
            Class::Add("Client." + table.GetScriptName() + "IndexMapper", std::move(columns), {Init(table)});
        }
    }
    Class::Add("Client.Configs", std::move(tables), {});
    return true;
}

// Exists for its initialiser, which runs AddClasses; nothing has to call it.
const bool areAdded = AddClasses();

} // namespace

} // namespace Client

DESCRIBE(Client::FieldOffRetInfo)
{
    Field("start", &Self::start);
    Field("length", &Self::length);
    Field("ret_t", &Self::ret_t);
    Field("metaId", &Self::metaId);
}
