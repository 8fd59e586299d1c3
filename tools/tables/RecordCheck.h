#pragma once

namespace Tools
{

/// Reads every row of a content folder's tables as the client does. One that it can't read (for a row of
/// another table that belongs to it and isn't there, say) is an error in the log, with its table and id.
void CheckRecords(const std::filesystem::path& tables);

} // namespace Tools
