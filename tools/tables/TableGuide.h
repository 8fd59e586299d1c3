#pragma once

namespace Tools
{

/// For authors: what the columns of a table mean, with the texts that each row needs; and for buffs what the
/// numbers of their rows are. Made from where the client reads them. All tables that are described when
/// `table` is empty; false for one that there isn't.
[[nodiscard]] bool PrintTables(const std::string& table);

} // namespace Tools
