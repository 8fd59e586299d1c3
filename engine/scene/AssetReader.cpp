/*
 * Keeps a list of asset readers that enter themselves when constructed, and turns a file's bytes
 * into an asset with the one that fits. Reading goes by the file's name first and falls back on
 * the wanted class when that reader makes something else. Either kind of reader yields a maker,
 * which is then run for the asset. The list holds bare pointers and has no lock, so readers must
 * be in place before other threads search it, and must outlive the searches.
 */
#include "engine/scene/AssetReader.h"
#include "engine/core/Class.h"
#include "engine/core/Log.h"

namespace Engine
{

namespace
{

std::vector<const AssetReader*>& GetReaders()
{
    // Made at first use, so a static reader in any source file can enter itself, whatever the
    // order of initialization.
    static std::vector<const AssetReader*> readers;
    return readers;
}

} // namespace

AssetReader::AssetReader(const std::type_info& type, Function read,
                         std::initializer_list<const char*> endings)
    : type(&type), read(read), endings(endings.begin(), endings.end())
{
    GetReaders().push_back(this);
}

AssetReader::AssetReader(const std::type_info& type, Decoder decode,
                         std::initializer_list<const char*> endings)
    : type(&type), decode(decode), endings(endings.begin(), endings.end())
{
    GetReaders().push_back(this);
}

const Class* AssetReader::GetClass() const
{
    return Class::Find(*type);
}

const AssetReader* AssetReader::Find(const Class& wanted)
{
    const AssetReader* chosen = nullptr;
    for (const AssetReader* reader : GetReaders())
    {
        const Class* made = reader->GetClass();
        if (made == &wanted)
        {
            return reader;
        }
        if (made != nullptr && made->IsA(&wanted) &&
            (chosen == nullptr ||
             made->GetName() < chosen->GetClass()->GetName())) // not by the linker's order
        {
            chosen = reader;
        }
    }
    return chosen;
}

const AssetReader* AssetReader::Find(std::string_view fileName)
{
    const AssetReader* chosen = nullptr;
    size_t length = 0;
    for (const AssetReader* reader : GetReaders())
    {
        for (const std::string& ending : reader->endings)
        {
            // Strictly longer, so among equal endings the first one met stays. For "sky.cube.png",
            // ".cube.png" with 9 characters beats ".png" with 4.
            if (ending.size() > length && fileName.ends_with(ending))
            {
                chosen = reader;
                length = ending.size();
            }
        }
    }
    return chosen;
}

std::set<std::string> AssetReader::GetEndings()
{
    std::set<std::string> all;
    for (const AssetReader* reader : GetReaders())
    {
        all.insert(reader->endings.begin(), reader->endings.end());
    }
    return all;
}

AssetReader::Maker AssetReader::Decode(const std::string& name, const FileBytes& bytes) const
{
    // The wrapped reader runs only when the maker does. Its copy of `bytes` shares `file`, but
    // merely lent bytes must last until then.
    return decode != nullptr ? decode(name, bytes) : [read = read, name, bytes] { return read(name, bytes); };
}

std::shared_ptr<Asset> AssetReader::Read(const Class& wanted, const std::string& name, std::string_view bytes)
{
    // A texture may be a picture or a cube map: the file's name tells.
    const AssetReader* reader = Find(name);
    if (reader == nullptr || reader->GetClass() == nullptr || !reader->GetClass()->IsA(&wanted))
    {
        reader = Find(wanted);
    }
    if (reader == nullptr)
    {
        Log::Error(name + ": no " + wanted.GetName() + " is read from files");
        return nullptr;
    }
    const Maker make = reader->Decode(name, bytes);
    return make ? make() : nullptr;
}

} // namespace Engine
