/*
 * Reads and writes the console's configuration as JSON and builds the sections that go into it. A
 * section from BuildSection still has to be put into a whole document before WriteJson, which
 * replaces no single part but writes what it is given.
 */
#include "client/services/console/DDConfigBuilder.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/io/Files.h"

namespace DeviceRuntimeDebug
{

using Engine::Files;
using Engine::Json;

Json DDConfigBuilder::ReadConfig()
{
    const auto text = Files::Read(JSON_PATH);
    if (!text)
    {
        return {};
    }
    std::string error;
    const auto document = Json::Parse(*text, &error);
    if (!document)
    {
        Engine::Log::Error(Engine::Concat(JSON_PATH, ": ", error));
    }
    return document.value_or(Json());
}

Json DDConfigBuilder::BuildSection(const std::string& name, const std::vector<std::string>& passNames,
                                   int activePassCount)
{
    Json active = Json::Array();
    // The count is compared as a signed number, so a negative one gives an empty list, as zero
    // does. A count of 5 with two names gives both.
    for (size_t i = 0; i < passNames.size() && static_cast<int>(i) < activePassCount; ++i)
    {
        active.Append(passNames[i]);
    }
    return Json::Object({{"Name", name}, {"Pass", active}});
}

bool DDConfigBuilder::WriteJson(const Json& document)
{
    return WriteBytesToFile(document.Write(), JSON_PATH);
}

bool DDConfigBuilder::WriteBytesToFile(std::string_view bytes, const std::filesystem::path& path)
{
    return Files::Write(path, bytes);
}

} // namespace DeviceRuntimeDebug
