#pragma once

#include "engine/core/Asset.h"

namespace Engine
{

class Class;

/// Of a file. Whoever goes on reading them keeps `file`; without one they are only lent.
struct FileBytes : std::string_view
{
    FileBytes() = default;
    FileBytes(std::string_view bytes, std::shared_ptr<const void> file = nullptr)
        : std::string_view(bytes), file(std::move(file))
    {
    }
    std::shared_ptr<const void> file;
};

/// Makes the assets of one class from the bytes of a file. One static object beside the source of each asset
/// class; whoever finds files by path calls Read(), or Decode() off the main thread.
class AssetReader
{
public:
    /// Null, with the reason logged, when the bytes are broken. On the main thread.
    using Function = std::shared_ptr<Asset> (*)(const std::string& name, std::string_view bytes);
    /// For what takes time: runs on any thread, so it touches no object; the maker that it gives runs on the
    /// main thread, while the bytes are still there. None, with the reason logged, when the bytes are broken.
    using Maker = std::function<std::shared_ptr<Asset>()>;
    using Decoder = Maker (*)(const std::string& name, const FileBytes& bytes);

    /// `endings` (".png") name the files that are such assets when nobody asks for a certain class.
    AssetReader(const std::type_info& type, Function read, std::initializer_list<const char*> endings = {});
    AssetReader(const std::type_info& type, Decoder decode, std::initializer_list<const char*> endings = {});

    /// `wanted` may be a base of the class that is read. Null when no class of that kind is read from files.
    static std::shared_ptr<Asset> Read(const Class& wanted, const std::string& name, std::string_view bytes);

    static const AssetReader* Find(const Class& wanted);
    /// By the longest ending that fits; null for a file that is no asset. From any thread.
    static const AssetReader* Find(std::string_view fileName);
    /// Of all files that are assets, in order.
    static std::set<std::string> GetEndings();
    Maker Decode(const std::string& name, const FileBytes& bytes) const;
    /// Null while the class has no description.
    const Class* GetClass() const;

private:
    const std::type_info* type;
    Function read = nullptr;
    Decoder decode = nullptr;
    std::vector<std::string> endings;
};

} // namespace Engine
