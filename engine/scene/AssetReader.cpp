#include "engine/scene/AssetReader.h"
#include "engine/core/Class.h"
#include "engine/core/Log.h"

namespace Engine
{

namespace
{

struct Reader
{
    const std::type_info* type;
    AssetReader::Function read;
};

std::vector<Reader>& GetReaders()
{
    static std::vector<Reader> readers;
    return readers;
}

} // namespace

AssetReader::AssetReader(const std::type_info& type, Function read)
{
    GetReaders().push_back({&type, read});
}

std::shared_ptr<Asset> AssetReader::Read(const Class& wanted, const std::string& name, std::string_view bytes)
{
    AssetReader::Function chosen = nullptr;
    for (const Reader& reader : GetReaders())
    {
        const Class* made = Class::Find(*reader.type);
        if (made == &wanted)
        {
            return reader.read(name, bytes);
        }
        if (made != nullptr && made->IsA(&wanted))
        {
            chosen = reader.read;
        }
    }
    if (chosen == nullptr)
    {
        Log::Error(name + ": no " + wanted.GetName() + " is read from files");
        return nullptr;
    }
    return chosen(name, bytes);
}

} // namespace Engine
