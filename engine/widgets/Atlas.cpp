/*
 * Reads named pictures from JSON and finds the texture they share on first demand. The reader
 * registered here hands the bytes of .atlas files to Parse, which fills the map through Add. The
 * first call of GetTexture looks for the texture and, once it is found, lets FindPlainParts mark
 * the pictures that are all white or even between their borders. Until then both marks are false.
 */
#include "engine/widgets/Atlas.h"
#include "engine/core/Describe.h"
#include "engine/core/Json.h"
#include "engine/core/Log.h"
#include "engine/core/Rounding.h"
#include "engine/core/Text.h"
#include "engine/graphics/Texture2D.h"
#include "engine/scene/AssetReader.h"
#include "engine/scene/AssetSource.h"

namespace Engine
{

namespace
{

const AssetReader atlasReader(typeid(Atlas),
                              +[](const std::string& name, std::string_view bytes) -> std::shared_ptr<Asset>
                              { return Atlas::Parse(name, bytes); },
                              {".atlas"});

Vector4 ReadFour(const Json& list)
{
    Vector4 numbers{0};
    for (int i = 0; i < 4; ++i)
    {
        numbers[i] = static_cast<float>(list.At(static_cast<size_t>(i)).AsNumber());
    }
    return numbers;
}

} // namespace

std::shared_ptr<Atlas> Atlas::Parse(const std::string& name, std::string_view text)
{
    std::string error;
    const auto json = Json::Parse(text, &error);
    if (!json || !json->IsObject())
    {
        Log::Error(name + ": " + error);
        return nullptr;
    }
    auto atlas = std::make_shared<Atlas>();
    atlas->SetName(name);
    atlas->texturePath = (*json)["texture"].ToText();
    for (const auto& [sprite, entry] : (*json)["sprites"].Members())
    {
        const Vector4 rect = ReadFour(entry["rect"]);
        // Reports only a list that is there with the wrong length; a sprite without a border
        // passes silently. The sprite is added either way.
        for (const char* const four : {"rect", "border"})
        {
            if (entry.Has(four) && entry[four].Size() != 4)
            {
                Log::Error(Concat(name, ": ", sprite, ": its ", four, " is four numbers"));
            }
        }
        atlas->Add(sprite, {{rect.x, rect.y, rect.z, rect.w}, ReadFour(entry["border"])});
    }
    return atlas;
}

// The pointer stays good while other pictures are added, as a std::map doesn't move its entries.
// Adding the same name again overwrites the picture it points to.
const Atlas::Picture* Atlas::Find(std::string_view name) const
{
    const auto found = pictures.find(name);
    return found != pictures.end() ? &found->second : nullptr;
}

std::vector<std::string> Atlas::GetNames() const
{
    std::vector<std::string> names;
    for (const auto& [name, picture] : pictures)
    {
        names.push_back(name);
    }
    return names;
}

void Atlas::FindPlainParts(const Texture2D& picture) const
{
    if (!picture.HasPixels())
    {
        return; // only drawn a little slower
    }
    const int width = picture.GetWidth();
    const int height = picture.GetHeight();
    const uint8_t* const bytes = picture.GetPixels().data();
    for (auto& [name, part] : pictures)
    {
        const Rect& place = part.pixels;
        // The checks below read the pixel bytes directly, so a picture that reaches beyond the
        // texture is left out and keeps its marks as they are.
        if (place.x < 0 || place.y < 0 || place.x + place.width > static_cast<float>(width) ||
            place.y + place.height > static_cast<float>(height))
        {
            continue;
        }
        // Rounded up so that a last row which is cut through is checked too: y 10 and height 4.5
        // give 15, so row 14 is the last.
        const int bottom = CeilToInt(place.y + place.height);
        const auto isRowWhite = [&](int y)
        {
            // Rows are stored from the bottom up, while y counts from the top: in a texture 64
            // high, y 0 is stored row 63. Each pixel takes four bytes.
            const uint8_t* const row = bytes + (size_t(height - 1 - y) * size_t(width) + size_t(place.x)) * 4;
            return std::all_of(row, row + size_t(place.width) * 4,
                               [](uint8_t value) { return value == 255; });
        };
        part.isWhite = true;
        for (int y = ToInt(place.y); part.isWhite && y < bottom; ++y)
        {
            part.isWhite = isRowWhite(y);
        }
        // Without a border of at least one pixel on both sides, or with less than one pixel
        // between them, there is no middle to compare and isEven stays as it is.
        if (part.border.x < 1 || part.border.z < 1 || place.width - part.border.x - part.border.z < 1)
        {
            continue;
        }
        // With a column of each border, as the middle mixes with them where they meet. An atlas may cut
        // through pixels.
        const int left = ToInt(place.x + part.border.x) - 1;
        const int right = CeilToInt(place.x + place.width - part.border.z) + 1;
        part.isEven = true;
        for (int y = ToInt(place.y); part.isEven && y < bottom; ++y)
        {
            const uint8_t* const row = bytes + (size_t(height - 1 - y) * size_t(width) + size_t(left)) * 4;
            // Comparing the row with itself one pixel further on checks all neighbours at once.
            // For a picture at x 0, 64 wide with borders of 12, left is 11 and right 53: 41 pixels
            // from column 11 are held against those from column 12, up to column 52.
            part.isEven = std::memcmp(row, row + 4, size_t(right - left - 1) * 4) == 0;
        }
    }
}

Texture* Atlas::GetTexture() const
{
    if (!texture && !texturePath.empty())
    {
        // The path is emptied as it is used, so a texture that can't be found is looked for once
        // and not at every call.
        const auto found = AssetSource::Find<Texture2D>(std::exchange(texturePath, {}));
        texture = found;
        if (found)
        {
            FindPlainParts(*found);
            texture->SetWrap(Texture::Wrap::Clamp);
            texture->SetMostHalvings(2); // or neighbours would mix
        }
    }
    return texture.Get();
}

} // namespace Engine

DESCRIBE(Engine::Atlas, Engine::Asset)
{
    Method("GetNames", &Self::GetNames);
    Method(
        "Has", +[](Self& self, const std::string& name) { return self.Find(name) != nullptr; });
}
