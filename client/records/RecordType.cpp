/*
 * Makes finished records from ids and describes their fields to scripts. Both Read() functions
 * open a source and pass it to Fill(), and Check() does the same with a source that has no row.
 * Fill() hands the source to the Record constructor through the static Record::next.
 */
#include "client/records/RecordType.h"

#include "engine/core/Text.h"

namespace Client
{

namespace
{

std::string Explain(const std::exception& error)
{
    // The text of an out_of_range comes from the library and would tell the reader of a table
    // nothing.
    const bool isCellShort = dynamic_cast<const std::out_of_range*>(&error) != nullptr;
    return isCellShort ? "a cell has too few values" : error.what();
}

} // namespace

std::shared_ptr<Record> RecordType::Read(int id) const
{
    try
    {
        RecordSource source = open(id);
        return Fill(source);
    }
    catch (const std::exception& error)
    {
        throw TableError(Engine::Concat(name, " ", id, ": ", Explain(error)));
    }
}

std::shared_ptr<Record> RecordType::Read(const std::string& textId) const
{
    try
    {
        // Text ids go straight to the table, without the open function that may replace a numeric
        // id.
        RecordSource source(table, textId);
        return Fill(source);
    }
    catch (const std::exception& error)
    {
        throw TableError(Engine::Concat(name, " \"", textId, "\": ", Explain(error)));
    }
}

void RecordType::Describe(Engine::Class& description) const
{
    using namespace Engine;
    for (Class::Member& field : Check().fields)
    {
        description.Add(std::move(field));
    }
    // The thunk keeps a pointer to this RecordType, which must therefore outlive the description.
    const auto construct = +[](const Thunk& thunk, void*, std::span<const Value> arguments)
    { return ToValue(thunk.Target<const RecordType*>()->Read(arguments[0].AsInt())); };
    description.Add(Class::Callable{
        Thunk::Of(construct, this), &TypeOf<std::shared_ptr<Record>>(), {&TypeOf<int>()}, "new", true});
}

RecordSource::Check RecordType::Check() const
{
    RecordSource::Check check;
    RecordSource source(table, check);
    // The record is thrown away; what counts is what its initializers and Complete() add to check.
    Fill(source);
    for (std::string& error : check.errors)
    {
        error = Engine::Concat(name, ": ", error);
    }
    return check;
}

std::shared_ptr<Record> RecordType::Fill(RecordSource& source) const
{
    // Must come right before construct(): the Record constructor takes the pointer and sets next
    // back to null, so records made by hand later come out empty.
    Record::next = &source;
    const std::shared_ptr<Record> record(construct());
    record->Complete(source);
    // The source is a local variable of the caller, and the record outlives it.
    record->source = nullptr;
    return record;
}

} // namespace Client
