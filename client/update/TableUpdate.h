#pragma once

#include "engine/core/Json.h"

namespace Client
{

/// The change from the tables that are here to those of the server. New files gather beside the old ones, and
/// take their places together: whatever is cut off, the tables are all old or all new.
class TableUpdate
{
public:
    using Path = std::filesystem::path;

    /// `configures` has a member for each table: its version and its file's name, without ending.
    TableUpdate(Engine::Json configures, const Engine::Json& sizes);

    /// What has to be fetched, each file once.
    const std::vector<std::string>& GetFiles() const { return files; }
    int64_t GetSize() const { return size; }
    /// A name that is none for a file: nothing can be fetched.
    const std::string& GetBadName() const { return badName; }
    /// Where the file gathers; what lies there is of the same version.
    Path GetPath(const std::string& file) const;
    /// All files are complete. False, with the reason logged, leaves the rest to the next start.
    [[nodiscard]] bool Install();

    /// Ends an installation that was cut off.
    static bool Resume();

private:
    static bool Replace(const Engine::Json& configures);

    Engine::Json configures;
    std::vector<std::string> files;
    std::map<std::string, std::string> versions; // by file
    int64_t size = 0;
    std::string badName;
};

} // namespace Client
