/*
 * Gives Lua scripts protobuf messages whose types become known at run time. Load adds file
 * descriptors to the pool in Schemas, which the three script functions share through an upvalue,
 * and Encode and Decode make an empty message by name from it. Fill and Put write a table into the
 * message through reflection, ToTable and Get read one back, and both pairs recurse into nested
 * messages. A schema has to be loaded before its messages can be used.
 */
#include "engine/core/Convert.h"
#include "engine/core/Text.h"
#include "engine/script/Fit.h"
#include "engine/script/Marshal.h"

#include <google/protobuf/descriptor.pb.h>
#include <google/protobuf/dynamic_message.h>

// The module "pb":
//
//     pb.load(data)            takes a compiled schema (a FileDescriptorSet, as protoc writes it)
//     pb.encode(name, table)   the message of that name as binary text
//     pb.decode(name, data)    the message as a table; fields that are not set have their defaults

namespace Engine
{

namespace
{

using namespace google::protobuf;

/// The schemas of one state.
struct Schemas
{
    // Stands before the factory, which is built on it: members are destroyed in reverse order, so
    // the pool outlives the factory.
    DescriptorPool pool;
    DynamicMessageFactory factory{&pool};
};

class Errors : public DescriptorPool::ErrorCollector
{
public:
    void AddError(const std::string& file, const std::string& element, const Message*, ErrorLocation,
                  const std::string& message) override
    {
        // Each error replaces the one before, so the exception that Load throws carries the last
        // one.
        text = Concat(file, ": ", element, ": ", message);
    }
    std::string text;
};

[[noreturn]] void Refuse(const FieldDescriptor& field, std::string_view why)
{
    throw ConversionError(Concat("pb: ", field.full_name(), ": ", why));
}

void Fill(Message& message, const Value& table);

// Takes an enumerator by name or by number. A name must exist in the field's enum; a number goes
// through as it is.
int ToEnumerator(const FieldDescriptor& field, const Value& value)
{
    if (value.GetKind() != Type::Kind::Text)
    {
        return value.AsInt();
    }
    const auto* found = field.enum_type()->FindValueByName(value.AsText());
    if (found == nullptr)
    {
        Refuse(field, "there is no " + value.AsText());
    }
    return found->number();
}

/// Sets the field, or adds to it when it is repeated.
void Put(Message& message, const FieldDescriptor* field, const Value& value)
{
    const Reflection& access = *message.GetReflection();
    const bool adds = field->is_repeated();
    // Picks the adder or the setter by whether the field is repeated. The value must already have
    // the field's C++ type, which each case below sees to.
    const auto put = [&](auto add, auto set, auto converted)
    {
        if (adds)
        {
            (access.*add)(&message, field, converted);
        }
        else
        {
            (access.*set)(&message, field, converted);
        }
    };
    switch (field->cpp_type())
    {
    case FieldDescriptor::CPPTYPE_INT32:
        return put(&Reflection::AddInt32, &Reflection::SetInt32, value.AsInt());
    case FieldDescriptor::CPPTYPE_INT64:
        return put(&Reflection::AddInt64, &Reflection::SetInt64, value.AsLong());
    case FieldDescriptor::CPPTYPE_UINT32:
    {
        // Read as 64 bits, because 4000000000 is a valid uint32 but too large for an Int. -1 and
        // 4294967296 are refused rather than wrapped around.
        const int64_t number = value.AsLong();
        if (number < 0 || number > std::numeric_limits<uint32_t>::max())
        {
            Refuse(*field, Concat(number, " does not fit"));
        }
        return put(&Reflection::AddUInt32, &Reflection::SetUInt32, static_cast<uint32_t>(number));
    }
    case FieldDescriptor::CPPTYPE_UINT64:
        // Values of 64 bits are signed on the script's side, so the bits are kept as they are: -1
        // is written as 18446744073709551615, and Get turns that into -1 again.
        return put(&Reflection::AddUInt64, &Reflection::SetUInt64, static_cast<uint64_t>(value.AsLong()));
    case FieldDescriptor::CPPTYPE_DOUBLE:
        return put(&Reflection::AddDouble, &Reflection::SetDouble, value.AsDouble());
    case FieldDescriptor::CPPTYPE_FLOAT:
        return put(&Reflection::AddFloat, &Reflection::SetFloat, value.AsFloat());
    case FieldDescriptor::CPPTYPE_BOOL:
        return put(&Reflection::AddBool, &Reflection::SetBool, value.AsBool());
    case FieldDescriptor::CPPTYPE_ENUM:
        return put(&Reflection::AddEnumValue, &Reflection::SetEnumValue, ToEnumerator(*field, value));
    case FieldDescriptor::CPPTYPE_STRING:
        return adds ? access.AddString(&message, field, value.AsText())
                    : access.SetString(&message, field, value.AsText());
    case FieldDescriptor::CPPTYPE_MESSAGE:
        // Both calls return a message that lives inside its parent, so Fill writes straight into
        // place and there is nothing to free.
        return Fill(adds ? *access.AddMessage(&message, field) : *access.MutableMessage(&message, field),
                    value);
    }
}

void Fill(Message& message, const Value& table)
{
    // Read turns an empty Lua table into an empty list, so {} arrives here as one. It stands for a
    // message in which no field is set.
    if (table.GetKind() == Type::Kind::List && table.AsList().empty())
    {
        return; // an empty table
    }
    for (const auto& [key, value] : table.AsMap())
    {
        // Fields go by their name in the schema. A key without a field is an error, so a misspelt
        // name does not vanish silently.
        const FieldDescriptor* field = message.GetDescriptor()->FindFieldByName(key.AsText());
        if (field == nullptr)
        {
            throw ConversionError(Concat("pb: ", message.GetTypeName(), " has no field ", key.AsText()));
        }
        // A map field counts as repeated too, so it must be asked for first; otherwise its table
        // would be walked as a list of items.
        if (field->is_map())
        {
            // A table with the keys 1, 2 and 3 arrives as a list, so it is fitted to pairs before
            // its entries are walked.
            const Value entries = Fit(value, TypeOf<std::vector<std::pair<Value, Value>>>());
            for (const auto& [entryKey, entryValue] : entries.AsMap())
            {
                // Protobuf keeps a map field as repeated messages with a key and a value. Each
                // pair adds one such message, and Put fills its two fields.
                Message* entry = message.GetReflection()->AddMessage(&message, field);
                Put(*entry, field->message_type()->map_key(), entryKey);
                Put(*entry, field->message_type()->map_value(), entryValue);
            }
            continue;
        }
        if (!field->is_repeated())
        {
            Put(message, field, value);
            continue;
        }
        for (const Value& item : value.AsList())
        {
            Put(message, field, item);
        }
    }
}

Value ToTable(const Message& message);

/// The field, or its item at `index` when it is repeated.
Value Get(const Message& message, const FieldDescriptor* field, int index)
{
    const Reflection& access = *message.GetReflection();
    // The index matters for repeated fields alone; callers pass 0 for the others.
    const auto get = [&](auto getItem, auto getOnly)
    {
        return field->is_repeated() ? (access.*getItem)(message, field, index)
                                    : (access.*getOnly)(message, field);
    };
    switch (field->cpp_type())
    {
    case FieldDescriptor::CPPTYPE_INT32:
        return Value::OfInt(get(&Reflection::GetRepeatedInt32, &Reflection::GetInt32));
    case FieldDescriptor::CPPTYPE_INT64:
        return Value::OfLong(get(&Reflection::GetRepeatedInt64, &Reflection::GetInt64));
    case FieldDescriptor::CPPTYPE_UINT32:
        // A uint32 can reach 4294967295, beyond an Int, so it travels as a Long.
        return Value::OfLong(get(&Reflection::GetRepeatedUInt32, &Reflection::GetUInt32));
    case FieldDescriptor::CPPTYPE_UINT64:
        return Value::OfLong(
            static_cast<int64_t>(get(&Reflection::GetRepeatedUInt64, &Reflection::GetUInt64)));
    case FieldDescriptor::CPPTYPE_DOUBLE:
        return Value::OfDouble(get(&Reflection::GetRepeatedDouble, &Reflection::GetDouble));
    case FieldDescriptor::CPPTYPE_FLOAT:
        return Value::OfFloat(get(&Reflection::GetRepeatedFloat, &Reflection::GetFloat));
    case FieldDescriptor::CPPTYPE_BOOL:
        return Value::OfBool(get(&Reflection::GetRepeatedBool, &Reflection::GetBool));
    case FieldDescriptor::CPPTYPE_ENUM:
        // Comes back as a number, even where the script gave the enumerator's name to Encode.
        return Value::OfInt(get(&Reflection::GetRepeatedEnumValue, &Reflection::GetEnumValue));
    case FieldDescriptor::CPPTYPE_STRING:
        return Value::OfText(get(&Reflection::GetRepeatedString, &Reflection::GetString));
    case FieldDescriptor::CPPTYPE_MESSAGE:
        return ToTable(field->is_repeated() ? access.GetRepeatedMessage(message, field, index)
                                            : access.GetMessage(message, field));
    }
    return {};
}

Value ToTable(const Message& message)
{
    const Reflection& access = *message.GetReflection();
    Value::Map table;
    // Goes through the fields as the schema declares them, so the table has that order whatever
    // order the data had.
    for (int i = 0; i < message.GetDescriptor()->field_count(); ++i)
    {
        const FieldDescriptor* field = message.GetDescriptor()->field(i);
        if (!field->is_repeated())
        {
            // A plain field goes in with its default when it is not set, but a message that is not
            // set is left out. This also ends the recursion for a message type that contains
            // itself.
            if (field->cpp_type() != FieldDescriptor::CPPTYPE_MESSAGE || access.HasField(message, field))
            {
                table.emplace_back(Value::OfText(field->name()), Get(message, field, 0));
            }
            continue;
        }
        // One of the two is filled, depending on whether the field is a map.
        Value::List items;
        Value::Map entries;
        for (int item = 0; item < access.FieldSize(message, field); ++item)
        {
            if (field->is_map())
            {
                // An entry is a message whose two fields are single, hence the index 0 for both.
                const Message& entry = access.GetRepeatedMessage(message, field, item);
                entries.emplace_back(Get(entry, field->message_type()->map_key(), 0),
                                     Get(entry, field->message_type()->map_value(), 0));
                continue;
            }
            items.push_back(Get(message, field, item));
        }
        // Added even when there are no items, so a script finds an empty table here and not nil.
        table.emplace_back(Value::OfText(field->name()), field->is_map() ? Value::OfMap(std::move(entries))
                                                                         : Value::OfList(std::move(items)));
    }
    return Value::OfMap(std::move(table));
}

// The name must be the full one, with its package. The caller owns the new message, but its type
// belongs to the factory, so the message must not outlive the schemas.
std::unique_ptr<Message> Make(Schemas& schemas, const std::string& name)
{
    const Descriptor* type = schemas.pool.FindMessageTypeByName(name);
    if (type == nullptr)
    {
        throw ConversionError(Concat("pb: no schema has the message ", name));
    }
    return std::unique_ptr<Message>(schemas.factory.GetPrototype(type)->New());
}

// The last parameter is unused and is there because Enter needs one signature for the three
// functions.
Value Load(Schemas& schemas, const Value& data, const Value&)
{
    FileDescriptorSet files;
    if (!files.ParseFromString(data.AsText()))
    {
        throw ConversionError("pb: this is no compiled schema");
    }
    // Files are added in the order of the set, and a file's imports must be in the pool before it.
    // Those added before a failing file stay.
    for (const FileDescriptorProto& file : files.file())
    {
        Errors errors;
        // A file whose name the pool knows is skipped, so the same schema may be loaded twice. A
        // changed schema under an old name has no effect either.
        if (schemas.pool.FindFileByName(file.name()) == nullptr &&
            schemas.pool.BuildFileCollectingErrors(file, &errors) == nullptr)
        {
            throw ConversionError(Concat("pb: ", errors.text));
        }
    }
    return Value::OfBool(true);
}

Value Encode(Schemas& schemas, const Value& name, const Value& table)
{
    const auto message = Make(schemas, name.AsText());
    Fill(*message, table);
    // Asked before writing, so that the error can name the required fields that are not set.
    if (!message->IsInitialized())
    {
        throw ConversionError(Concat("pb: ", name.AsText(), " lacks ", message->InitializationErrorString()));
    }
    return Value::OfText(message->SerializeAsString());
}

Value Decode(Schemas& schemas, const Value& name, const Value& data)
{
    const auto message = Make(schemas, name.AsText());
    // Fails for malformed data and also when a required field is missing.
    if (!message->ParseFromString(data.AsText()))
    {
        throw ConversionError(Concat("pb: the data is no ", name.AsText()));
    }
    return ToTable(*message);
}

// Lua takes plain function pointers, which carry no state, so the function to run is a template
// argument and each one gets its own entry point.
template <Value (*Function)(Schemas&, const Value&, const Value&)> int Enter(lua_State* lua)
{
    ScriptContext& context = ScriptContext::Of(lua);
    // The userdata holds a shared_ptr, hence two steps: one to the pointer and one to the schemas.
    auto& schemas = **static_cast<std::shared_ptr<Schemas>*>(lua_touserdata(lua, lua_upvalueindex(1)));
    return Serve(context, lua,
                 [&]
                 {
                     // Two arguments are read in any case. pb.load(data) leaves the second place
                     // empty, which reads as nothing.
                     Push(context, lua, Function(schemas, Read(context, lua, 1), Read(context, lua, 2)));
                     return 1;
                 });
}

int Free(lua_State* lua)
{
    // Lua frees the userdata's memory itself; what is left to do is to end the shared_ptr inside
    // it, which lets go of the schemas.
    std::destroy_at(static_cast<std::shared_ptr<Schemas>*>(lua_touserdata(lua, 1)));
    return 0;
}

} // namespace

int OpenProtobuf(lua_State* lua)
{
    const luaL_Reg functions[] = {{"load", &Enter<&Load>},
                                  {"encode", &Enter<&Encode>},
                                  {"decode", &Enter<&Decode>},
                                  {nullptr, nullptr}};
    luaL_newlibtable(lua, functions);
    // One set of schemas for each opened module, built in memory that Lua owns. The functions hold
    // it as an upvalue, so it lives at least as long as one of them does.
    new (lua_newuserdata(lua, sizeof(std::shared_ptr<Schemas>)))
        std::shared_ptr<Schemas>(std::make_shared<Schemas>());
    lua_createtable(lua, 0, 1);
    lua_pushcfunction(lua, &Free);
    // Without __gc Lua would drop the memory without running the destructor, and the schemas would
    // leak.
    lua_setfield(lua, -2, "__gc");
    lua_setmetatable(lua, -2);
    // Takes the userdata off the stack as the one upvalue that the functions share, which leaves
    // the module's table on top as the result.
    luaL_setfuncs(lua, functions, 1);
    return 1;
}

} // namespace Engine
