#pragma once

#include "engine/core/Json.h"

namespace DeviceRuntimeDebug
{

/// The file that says which buttons the console has:
///
///     { "CurrentSection": "Camera", "Sections": [{ "Name": "Camera", "Pass": ["Blur", "Bloom"] }] }
class DDConfigBuilder
{
public:
    static constexpr const char* JSON_PATH = "Assets/Debugger/Resources/Json/config.json";

    /// Null when there is no such file, or, with the reason logged, when it is broken.
    static Engine::Json ReadConfig();
    /// With the first so many of the names.
    static Engine::Json BuildSection(const std::string& name, const std::vector<std::string>& passNames,
                                     int activePassCount);
    [[nodiscard]] static bool WriteJson(const Engine::Json& document);
    [[nodiscard]] static bool WriteBytesToFile(std::string_view bytes, const std::filesystem::path& path);
};

} // namespace DeviceRuntimeDebug
