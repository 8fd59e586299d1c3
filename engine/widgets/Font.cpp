/*
 * Reads font descriptions and keeps the font for labels that name none. Parse looks at the keys of
 * the JSON object to choose between a font of pictures and one of true-type faces. The default is
 * searched for when first asked for, and the outcome is remembered, found or not, until a world
 * starts or another default is set.
 */
#include "engine/widgets/Font.h"
#include "engine/core/Describe.h"
#include "engine/core/Json.h"
#include "engine/core/Log.h"
#include "engine/scene/AssetReader.h"
#include "engine/scene/AssetSource.h"
#include "engine/scene/World.h"
#include "engine/widgets/BitmapFont.h"
#include "engine/widgets/TrueTypeFont.h"

namespace Engine
{

namespace
{

Held<Font> defaultFont;
// True also after a search that found nothing, so that not every label without a font searches
// again.
bool isDefaultKnown = false;

// Another world may have content where the one before had none.
const World::Start fontStart([] { isDefaultKnown = static_cast<bool>(defaultFont); });

std::vector<std::string> ReadNames(const Json& list)
{
    std::vector<std::string> names;
    for (const Json& item : list.Items())
    {
        names.push_back(item.ToText());
    }
    return names;
}

const AssetReader fontReader(typeid(Font),
                             +[](const std::string& name, std::string_view bytes) -> std::shared_ptr<Asset>
                             { return Font::Parse(name, bytes); },
                             {".font"});

} // namespace

std::shared_ptr<Font> Font::Parse(const std::string& name, std::string_view text)
{
    std::string error;
    const auto json = Json::Parse(text, &error);
    // Text that is no JSON, or whose outermost value is no object, is logged and gives null.
    if (!json || !json->IsObject())
    {
        Log::Error(name + ": " + error);
        return nullptr;
    }
    std::shared_ptr<Font> font;
    // The key "atlas" alone decides the kind; beside it, "faces" and "bold" are not read.
    if (const Json& file = *json; file.Has("atlas"))
    {
        std::vector<std::pair<std::string, std::string>> symbols;
        for (const auto& [symbol, picture] : file["symbols"].Members())
        {
            symbols.emplace_back(symbol, picture.ToText());
        }
        font = std::make_shared<BitmapFont>(file["atlas"].ToText(),
                                            static_cast<float>(file["size"].AsNumber(32)),
                                            static_cast<float>(file["spacing"].AsNumber(0)), symbols);
    }
    else
    {
        font = std::make_shared<TrueTypeFont>(ReadNames(file["faces"]), ReadNames(file["bold"]));
    }
    font->SetName(name);
    return font;
}

Font* Font::GetDefault()
{
    // The flag changes only while there is no default: the first call sets it and searches, the
    // next one finds it set and returns null if the search failed.
    if (!defaultFont && !std::exchange(isDefaultKnown, true))
    {
        defaultFont = AssetSource::Find<Font>("fonts/Main.font");
    }
    return defaultFont.Get();
}

void Font::SetDefault(Held<Font> font)
{
    defaultFont = std::move(font);
    // Setting an empty font clears the flag, so the next GetDefault looks for the file again.
    isDefaultKnown = static_cast<bool>(defaultFont);
}

} // namespace Engine

DESCRIBE_ENUM(Engine::FontStyle, Normal, Bold, Italic, BoldAndItalic)

DESCRIBE(Engine::Font, Engine::Asset) {}
