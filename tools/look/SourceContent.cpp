/*
 * Lets the engine load assets, shaders and scenes from loose files below one folder. The
 * constructor installs a callback for each of the three and the destructor removes them; they hold
 * this object's address, so it has to stay in place as long as anything is loaded.
 */
#include "tools/look/SourceContent.h"
#include "engine/graphics/Shader.h"
#include "engine/io/Files.h"
#include "engine/scene/AssetReader.h"
#include "engine/scene/AssetSource.h"
#include "engine/scene/Scenes.h"
#include "engine/widgets/Font.h"

namespace Tools
{

using namespace Engine;

SourceContent::SourceContent(std::filesystem::path source) : folder(std::move(source))
{
    // Never freed: what a template refers to may be gone when the program ends.
    static auto& loaded = *new std::map<std::string, std::shared_ptr<Asset>>;
    AssetSource::Set(
        [this](const std::string& path, const Class& wanted) -> std::shared_ptr<Asset>
        {
            // The key includes the folder, so two content folders don't share assets. A file that
            // couldn't be read leaves null here and is tried again on the next request.
            auto& asset = loaded[(folder / path).string()];
            const auto bytes = asset ? std::nullopt : Read(path);
            if (bytes)
            {
                asset = AssetReader::Read(wanted, path, *bytes);
            }
            return asset;
        });
    Shader::SetSource([this](const std::string& path) { return Read("shaders/" + path); });
    Scenes::SetSource(
        [this](const std::string& name) -> Scenes::Reader
        {
            const auto text = Read("scenes/" + name + ".json");
            return text ? [text] { return *text; } : Scenes::Reader();
        });
}

SourceContent::~SourceContent()
{
    Font::SetDefault(nullptr);
    AssetSource::Set(nullptr);
    Shader::SetSource(nullptr);
    Scenes::SetSource(nullptr);
}

std::optional<std::string> SourceContent::Read(const std::string& path) const
{
    return Files::Read(folder / path);
}

} // namespace Tools
