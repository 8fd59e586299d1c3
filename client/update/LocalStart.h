#pragma once

namespace Client
{

/// The tables, texts and scripts that the program was delivered with go to where downloaded ones go: an
/// update then fetches what has changed since.
class LocalStart
{
public:
    /// What is there already stays, unless the program has come with other content since it was put there:
    /// then all that was downloaded goes too, for it was made for the old one. False when not all of it could
    /// be written: the next call starts over.
    [[nodiscard]] static bool InstallContent(const std::string& locale);
    /// All of it goes again, with what was downloaded, and the next installation begins anew. The player's
    /// own scripts are put aside; where that fails, everything stays. False when something could not go.
    static bool Clear();
};

} // namespace Client
