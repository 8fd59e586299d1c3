#pragma once

#include "engine/core/Json.h"
#include "engine/io/FileLock.h"

namespace Tools
{

/// What a server keeps, and who is in it: one server writes there, and clients that were started in the same
/// folder join it. It goes on until the last of them has left.
class ServerFolder
{
public:
    /// Takes the folder, or joins the server that has it. Throws when that doesn't get ready.
    explicit ServerFolder(std::filesystem::path path);
    ServerFolder(const ServerFolder&) = delete;
    ~ServerFolder();

    bool IsOurs() const { return server.has_value(); }
    /// What clients are started with to get here.
    const std::filesystem::path& GetSettingsFile() const { return settings; }
    /// From now on others can join.
    [[nodiscard]] bool Open(const Engine::Json& clientSettings);
    /// For its owner's eyes only: what is in it lets its reader log in.
    [[nodiscard]] static bool WriteSecret(const std::filesystem::path& file, std::string_view secret);
    /// Nobody else is in the game; nobody can join any more then.
    bool Close();

private:
    std::filesystem::path settings;
    std::optional<Engine::FileLock> server;
    std::optional<Engine::FileLock> players; // on the settings file: shared by those who have joined
};

} // namespace Tools
