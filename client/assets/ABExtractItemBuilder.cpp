/*
 * Reads and writes the files that map assets to bundles. Build joins the keys and values into one
 * text and notes where each piece lies; BuildAssetMapper cuts the pieces out again by these notes.
 * Positions count UTF-16 units although the text is stored as UTF-8, so both directions must
 * measure in the same way.
 */
#include "client/assets/ABExtractItemBuilder.h"
#include "engine/core/ByteReader.h"
#include "engine/core/ByteWriter.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/io/Files.h"

namespace Client
{

using namespace Engine;

namespace
{

/// A piece of the text, in UTF-16 units.
struct ABString
{
    int32_t start = 0;
    int32_t length = 0;

    std::string Cut(std::u16string_view text) const
    {
        // The sum is made in 64 bits: start 2147483647 with length 1 would overflow an int32, but
        // here it is simply greater than the text size and gives an empty string.
        const bool isInside = start >= 0 && length > 0 && int64_t(start) + length <= int64_t(text.size());
        return isInside ? ToUtf8(text.substr(static_cast<size_t>(start), static_cast<size_t>(length)))
                        : std::string();
    }
};

// Read and written as a whole, so the order and types of these fields are the file format.
struct StoredPair
{
    ABString key;
    ABString value;
};

} // namespace

ABExtractItemBuilder::AssetMapper ABExtractItemBuilder::BuildAssetMapper(const std::filesystem::path& path,
                                                                         bool* isDamaged)
{
    AssetMapper map;
    const auto data = Files::Read(path);
    if (!data)
    {
        Log::Error(Concat("\"", path.string(), "\" is not exsit"));
        return map;
    }
    try
    {
        ByteReader reader({reinterpret_cast<const uint8_t*>(data->data()), data->size()});
        const std::u16string text = ToUtf16(reader.TakeText(reader.Read<int32_t>()));
        while (reader.GetRemaining() > 0)
        {
            const auto record = reader.Read<StoredPair>();
            std::string key = record.key.Cut(text);
            std::string value = record.value.Cut(text);
            // A pair with an empty or misplaced piece is dropped. If a key comes twice, the later
            // value wins.
            if (!key.empty() && !value.empty())
            {
                map.insert_or_assign(std::move(key), std::move(value));
            }
        }
    }
    catch (const DamagedData& damage)
    {
        // The records entered before the damage stay in the map and are returned.
        Log::Error(Concat("asset map ", path.string(), " is damaged: ", damage.what()));
        if (isDamaged != nullptr)
        {
            *isDamaged = true;
        }
    }
    return map;
}

std::string ABExtractItemBuilder::Build(const AssetMapper& assetMapper)
{
    std::string text;
    std::vector<StoredPair> records;
    // Counts UTF-16 units, not the bytes of text: an é adds two bytes but moves this by one. The
    // entry ab with value c gives the pieces (0, 2) and (2, 1).
    int32_t end = 0;
    const auto add = [&](const std::string& part)
    {
        const ABString piece{end, static_cast<int32_t>(Utf16Length(part))};
        text += part;
        end += piece.length;
        return piece;
    };
    for (const auto& [key, value] : assetMapper)
    {
        const ABString keyPiece = add(key);
        records.push_back({keyPiece, add(value)});
    }
    ByteWriter writer;
    writer.WriteSized(text);
    for (const StoredPair& record : records)
    {
        writer.Write(record);
    }
    return writer.GetData();
}

bool ABExtractItemBuilder::BuildMapperFile(const AssetMapper& assetMapper,
                                           const std::filesystem::path& outputPath)
{
    return Files::Write(outputPath, Build(assetMapper));
}

} // namespace Client
