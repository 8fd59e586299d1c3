/*
 * Loads a locale file into a map from key to text and answers look-ups from it. LoadFile empties
 * the map, has ReadTexts parse the given file and then merges in the texts of a second file, which
 * only fills gaps. ReadTexts cuts each text out of one shared block by position and length.
 * Engine::Guard stands around each parse, so a damaged file ends in a result and not in an
 * exception for the caller.
 */
#include "client/config/RegionTextLoader.h"

#include "client/base/DiskManager.h"
#include "engine/core/ByteReader.h"
#include "engine/core/Guard.h"
#include "engine/core/Text.h"
#include "engine/io/Files.h"

namespace Client
{

namespace
{

struct Entry
{
    // Points into the bytes that are being read, so an entry must not outlive them; the map gets a
    // copy.
    std::string_view key;
    int32_t index; // in UTF-16 units of the text
    int32_t length;
};

std::unordered_map<std::string, std::string> ReadTexts(std::string_view data, bool& isWhole)
{
    Engine::ByteReader reader({reinterpret_cast<const uint8_t*>(data.data()), data.size()});
    std::vector<Entry> entries;
    for (auto count = reader.Read<int32_t>(); count > 0; --count)
    {
        const std::string_view key = reader.TakeText(reader.Read<int32_t>());
        const auto index = reader.Read<int32_t>();
        entries.push_back({key, index, reader.Read<int32_t>()});
    }
    const std::string_view bytes = reader.TakeText(reader.Read<int32_t>());
    // The entries count in UTF-16 units, so the cuts are made in this form: in "éa" the "a" has
    // index 1, though it is the third byte of the UTF-8 text.
    const std::u16string text = Engine::ToUtf16(bytes);
    isWhole = Engine::ToUtf8(text) == bytes;

    std::unordered_map<std::string, std::string> texts;
    for (const Entry& entry : entries)
    {
        // The sum is taken in 64 bits, since 2147483647 + 1 would overflow an int32_t and could
        // slip past the check. An entry of length 0 at the very end is allowed.
        if (entry.index < 0 || entry.length < 0 ||
            int64_t(entry.index) + entry.length > static_cast<int64_t>(text.size()))
        {
            throw Engine::DamagedData(
                Engine::Concat("the text of ", entry.key, " lies outside of the file's"));
        }
        // The first of equal keys counts.
        texts.try_emplace(std::string(entry.key),
                          Engine::ToUtf8(std::u16string_view(text).substr(
                              static_cast<size_t>(entry.index), static_cast<size_t>(entry.length))));
    }
    return texts;
}

} // namespace

RegionTextLoader& RegionTextLoader::GetInstance()
{
    static RegionTextLoader instance;
    return instance;
}

bool RegionTextLoader::LoadFile(const std::string& filePath)
{
    texts.clear();
    isWhole = false;
    const auto read = [&]
    {
        const auto data = Engine::Files::Read(filePath);
        // The map is assigned only after the whole file has been parsed, so one bad entry leaves
        // it empty and not half filled.
        texts = ReadTexts(data ? *data : throw Engine::DamagedData("there is none, or it cannot be read"),
                          isWhole);
    };
    if (!Engine::Guard(filePath, read))
    {
        return false;
    }
    // A server with older content lacks what this program says by itself.
    const auto delivered = DiskManager::LocalFilePathInStreaming();
    if (const auto data = Engine::Files::Read(delivered))
    {
        bool isDeliveredWhole = false;
        // merge moves over only the keys that are still absent, so the locale file wins. A failure
        // here leaves the result at true.
        Engine::Guard(delivered.string(), [&] { texts.merge(ReadTexts(*data, isDeliveredWhole)); });
    }
    return true;
}

const std::string& RegionTextLoader::GetDescripton(std::string_view id) const
{
    static const std::string none;
    const auto found = texts.find(std::string(id));
    // The reference points into the map and ends with the next LoadFile; the static empty string
    // serves the keys without a text.
    return found != texts.end() ? found->second : none;
}

} // namespace Client
