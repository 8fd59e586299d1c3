#pragma once

namespace Client
{

/// The part of the hot update that needs no server: the tables, texts and scripts that the program was
/// delivered with go to where downloaded ones go, and are loaded from there.
class LocalStart
{
public:
    /// What is there already stays, unless the program has come with other content since it was put there.
    static void InstallContent(const std::string& locale);
    /// False, with the reasons logged, when something is missing or damaged.
    [[nodiscard]] static bool LoadContent(const std::string& locale);
};

} // namespace Client
