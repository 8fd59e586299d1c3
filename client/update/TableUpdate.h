#pragma once

#include "client/update/MoveJournal.h"
#include "engine/core/Json.h"

namespace Client
{

/// The change from the tables that are here to those of the server. New files gather beside the old ones
/// until the rest of the new content is here too.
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
    /// Where the version is the file's digest, it tells whether that is what has come. True for other
    /// versions.
    bool IsAsAnnounced(const std::string& file) const;
    /// Once all files are complete: what brings them into place. False when it can't be prepared.
    [[nodiscard]] bool AddTo(MoveJournal::Moves& moves) const;
    /// What was gathered and is in no use any more.
    static void DeleteGathered();

private:
    Engine::Json configures;
    std::vector<std::string> files;
    std::map<std::string, std::string> versions; // by file
    int64_t size = 0;
    std::string badName;
};

} // namespace Client
