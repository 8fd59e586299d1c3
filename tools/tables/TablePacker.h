#pragma once

#include "client/config/ConfigTable.h"
#include "engine/core/ByteWriter.h"
#include "engine/core/Json.h"

namespace Tools
{

/// Writes one file of binary configuration tables. A table comes as a list of rows, each an object with a
/// value for some of the table's columns: {"id": 17, "cdTime": 8.5, "effects": [[101, 0.5]]}. What a row does
/// not say is 0, an empty text, list or object. A column that the client does not read itself takes its
/// cells' kind from its first value.
///
/// A row that does not fit its table throws std::runtime_error, with table, id and column.
class TablePacker
{
public:
    /// `columns` are the file's columns in their order; none: those of the table, in its own.
    void Add(const std::string& table, const Engine::Json& rows, std::vector<std::string> columns = {});

    std::string GetFile() const;

private:
    using LMString = StaticConfigStructures::LMString;
    using LMPolyValue = StaticConfigStructures::LMPolyValue;
    using LMPolyArray = StaticConfigStructures::LMPolyArray;
    using LMPolyKVPair = StaticConfigStructures::LMPolyKVPair;

    void WriteCell(Engine::ByteWriter& payload, Client::BaseType type, const Engine::Json& value);
    LMString AddText(const std::string& value);
    LMPolyValue AddValue(const Engine::Json& value);
    /// Equal ones share their place: references count in 16 bits.
    LMPolyArray AddList(const Engine::Json& items);
    LMPolyArray AddRows(const Engine::Json& value);

    Engine::ByteWriter tables;
    std::string text;
    int32_t textLength = 0; // in UTF-16 units
    std::unordered_map<std::string, LMString> texts;
    std::unordered_map<std::string, LMPolyArray> lists; // by their text
    std::unordered_map<std::string, LMPolyArray> listsOfLists;
    std::vector<float> floats;
    std::vector<LMPolyValue> values;
    std::vector<LMPolyArray> arrays;
    std::vector<LMPolyKVPair> pairs;
};

} // namespace Tools
