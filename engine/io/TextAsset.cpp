/*
 * Turns the bytes of plain content files into TextAssets and describes their text as a property.
 */
#include "engine/io/TextAsset.h"
#include "engine/core/Describe.h"
#include "engine/scene/AssetReader.h"

namespace Engine
{

namespace
{

// The bytes are copied into the asset's own string and not parsed, not even those of a .json file.
const AssetReader textReader(typeid(TextAsset),
                             [](const std::string& name, std::string_view bytes) -> std::shared_ptr<Asset>
                             { return MakeAsset<TextAsset>(name, std::string(bytes)).Share(); },
                             {".txt", ".json", ".bytes"});

} // namespace

} // namespace Engine

DESCRIBE(Engine::TextAsset, Engine::Asset)
{
    Property("text", &Self::GetText);
}
