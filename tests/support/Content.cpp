/*
 * Installs functions that serve assets and shaders from the content folder of the sources, and
 * takes them away again on destruction. Assets stay in a map shared by every Content of the
 * program, while shader text is read anew for each request.
 */
#include "tests/support/Content.h"
#include "engine/core/Class.h"
#include "engine/graphics/Shader.h"
#include "engine/scene/AssetReader.h"
#include "engine/scene/AssetSource.h"
#include "engine/widgets/Font.h"

#include <fstream>
#include <sstream>

namespace Testing
{

using namespace Engine;

std::string Content::Read(const std::string& path)
{
    std::ifstream stream(std::filesystem::path(SOURCE_FOLDER) / "content" / path, std::ios::binary);
    std::stringstream text;
    text << stream.rdbuf();
    // A file that cannot be opened gives an empty text, just like an empty file; both callers take
    // that as not found.
    return stream ? text.str() : std::string();
}

Content::Content()
{
    // Read once for all tests, and never freed: what a template refers to may be gone when the program ends.
    static auto& loaded = *new std::map<std::string, std::shared_ptr<Asset>>;
    AssetSource::Set(
        [](const std::string& path, const Class& wanted) -> std::shared_ptr<Asset>
        {
            // A reference into a map survives further insertions, so it holds even if reading this
            // asset asks for others. Once an asset is there, the wanted class no longer matters.
            auto& asset = loaded[path];
            const std::string bytes = asset ? std::string() : Read(path);
            if (!asset && !bytes.empty())
            {
                asset = AssetReader::Read(wanted, path, bytes);
            }
            return asset;
        });
    Shader::SetSource(
        [](const std::string& path) -> std::optional<std::string>
        {
            std::string text = Read("shaders/" + path);
            return text.empty() ? std::nullopt : std::optional(std::move(text));
        });
}

Content::~Content()
{
    Font::SetDefault(nullptr);
    AssetSource::Set(nullptr);
    Shader::SetSource(nullptr);
}

} // namespace Testing
