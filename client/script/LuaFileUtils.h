#pragma once

namespace Client
{

/// Finds script files by module name and reads them, plain or enciphered. What the cipher needs stands in the
/// settings: "scripts.passPhrase", "scripts.salt" and "scripts.vector".
class LuaFileUtils
{
public:
    static LuaFileUtils& GetInstance();

    /// A pattern with one "?" for the name. False when it is there already.
    bool AddSearchPath(const std::string& path, bool front = false);
    bool RemoveSearchPath(const std::string& path);
    /// The folder must be a full path.
    void AddFolder(const std::filesystem::path& folder);

    /// "ui/login", with or without ".lua"; nothing when no pattern leads to a file.
    std::optional<std::string> FindFile(std::string name) const;
    /// Nothing for a missing file. A damaged or wrongly enciphered one throws std::runtime_error.
    std::optional<std::string> ReadFile(const std::string& name) const;
    /// Where a missing file was looked for.
    std::string FindFileError(std::string name) const;
    void Dispose() { searchPaths.clear(); }

    /// The text of an enciphered file.
    static std::string Decipher(std::string_view file);
    /// The other way round, for whoever delivers scripts.
    static std::string Encipher(std::string_view script);
    static constexpr int32_t Magic = 850515;

private:
    LuaFileUtils() = default;

    std::vector<std::string> searchPaths;
};

} // namespace Client
