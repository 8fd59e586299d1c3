#pragma once

#include "client/records/Record.h"

namespace Client
{

/// One class of records: how it is made, and what its fields are.
class RecordType
{
public:
    /// Those of Getters.inc, in its order, and then those that are asked for in another way.
    static const std::vector<RecordType>& All();

    template <class T> static RecordType Of(const char* name)
    {
        RecordType type;
        type.name = name;
        type.table = T::Table;
        type.construct = +[]() -> Record* { return new T(); };
        type.open = +[](int id) -> RecordSource
        {
            if constexpr (requires { T::Open(id); })
            {
                return T::Open(id);
            }
            else
            {
                return {T::Table, id};
            }
        };
        return type;
    }

    /// Reads the row of an id; TableError, with the record's name, when it cannot be read.
    std::shared_ptr<Record> Read(int id) const;
    std::shared_ptr<Record> Read(const std::string& textId) const;

    /// What scripts see: the fields, and the construction from an id.
    void Describe(Engine::Class& description) const;
    /// The fields as scripts read them, and whatever is wrong with the columns that they name.
    RecordSource::Check Check() const;

    const char* GetName() const { return name; }
    /// Null for records that need no table.
    const char* GetTable() const { return table; }

private:
    std::shared_ptr<Record> Fill(RecordSource& source) const;

    const char* name = nullptr;
    const char* table = nullptr;
    Record* (*construct)() = nullptr;
    RecordSource (*open)(int id) = nullptr;
};

} // namespace Client
