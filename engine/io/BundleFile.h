#pragma once

namespace Engine
{

/// One file that holds many: their names with what each refers to, then their bytes. It is mapped, so that
/// only what is asked for is read. Never changes once it is open; a newer file of that name is a new one.
class BundleFile
{
public:
    struct Member
    {
        std::string name;
        std::string kind;                    // a file name whose ending tells what it is (".png")
        std::vector<std::string> references; // the names of the assets that it needs, in any bundle
        std::string_view data;
    };

    /// From any thread. Null for a missing or broken file; the reason is logged.
    static std::shared_ptr<const BundleFile> Open(const std::filesystem::path& path);
    /// The bytes of such a file.
    static std::string Build(std::span<const Member> members);

    ~BundleFile();
    BundleFile(const BundleFile&) = delete;

    const std::vector<Member>& GetMembers() const { return members; }
    const Member* Find(std::string_view name) const;

    /// How many were opened so far.
    static int CountOpened();

private:
    BundleFile() = default;
    bool Map(const std::filesystem::path& path, std::string& error);
    bool ReadIndex(std::string& error);

    std::string_view content;
    std::vector<Member> members; // by name
};

} // namespace Engine
