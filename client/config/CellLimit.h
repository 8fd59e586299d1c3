#pragma once

#include "client/config/ConfigTable.h"

namespace Client
{

/// A small damaged table may refer to the same long run again and again: no cell may grow beyond this.
class CellLimit
{
public:
    template <class T> void Add(const T& item)
    {
        if constexpr (std::is_arithmetic_v<T>)
        {
            ++size;
        }
        else
        {
            size += item.size();
        }
        constexpr size_t most = 1 << 20;
        if (size > most)
        {
            throw TableError("a cell holds more than a table can mean");
        }
    }

private:
    size_t size = 0;
};

} // namespace Client
