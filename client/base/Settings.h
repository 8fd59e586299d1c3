#pragma once

#include "engine/core/Json.h"

namespace Client
{

/// The settings file: hosts, keys and build values that are nobody's business in the source. A value that is
/// not set reads as empty.
class Settings
{
public:
    [[nodiscard]] static bool Load(const std::filesystem::path& file);
    static void Use(Engine::Json values);

    /// "server.gateway" reads the member "gateway" of "server".
    static Engine::Json Get(std::string_view path);
    static std::string GetText(std::string_view path, std::string_view otherwise = {});
    static bool GetBool(std::string_view path, bool otherwise = false);
    /// Whether a gateway is named. Without one the game starts with what it was delivered with, and is played
    /// alone.
    static bool HasServer() { return !GetText("server.gateway").empty(); }

    /// What to tell whoever wrote them: one that nobody reads is misspelt.
    static std::vector<std::string> FindFaults(const Engine::Json& values);
};

} // namespace Client
