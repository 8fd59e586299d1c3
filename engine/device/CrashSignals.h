#pragma once

namespace Engine
{

/// When the program crashes it writes a last report: a JSON file of its own, with the signal and where each
/// call came from, as offsets into the files that were loaded (addr2line reads them). Then it ends as it
/// would have.
class CrashSignals
{
public:
    static void Take(const std::filesystem::path& folder);
    /// What else the report says: members of a JSON object, without its braces.
    static void Describe(std::string_view members);
};

} // namespace Engine
