#pragma once

namespace Client
{

/// A read that the loaded tables cannot serve: the message names the table, and column and id where known.
class TableError : public std::runtime_error
{
public:
    using std::runtime_error::runtime_error;
};

/// The cell kinds that a file's column descriptors name.
enum class BaseType : int32_t
{
    None,
    Int,
    Float,
    Double,
    LMString,
    LMPolyArray1d,
    LMPolyArray2d,
    LMPolyObject
};

/// A file's column descriptor, as stored.
struct FieldOffRetInfo
{
    int32_t start = 0;  // of the cell, from the start of its row
    int32_t length = 0; // of the cell
    int32_t ret_t = 0;  // a BaseType
    int32_t metaId = 0;
};

} // namespace Client

namespace StaticConfigStructures
{

// References into the support data of the file that holds the table.

/// A run of the file's text, in UTF-16 code units.
struct LMString
{
    int32_t index = 0;
    int32_t length = 0;
};

/// `t` of 0 or more: the text run (t, i); -1: entry i of the float list; -2: the number i.
struct LMPolyValue
{
    int32_t t = 0;
    int32_t i = 0;
};

struct LMPolyArray
{
    uint16_t headIndex = 0;
    uint16_t length = 0;
};
struct LMPolyArray2D
{
    uint16_t headIndex = 0;
    uint16_t length = 0;
};
struct LMPolyObject
{
    uint16_t headIndex = 0;
    uint16_t length = 0;
};

struct LMPolyKVPair
{
    LMString key;
    LMPolyValue value;
};

} // namespace StaticConfigStructures
