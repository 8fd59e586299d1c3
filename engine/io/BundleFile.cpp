/*
 * Writes and reads a file that holds many members: a head, the members' bytes, then a JSON index
 * that tells where each one lies. Build makes those bytes in memory. Open maps such a file, checks
 * its index and hands out an object that stays as it is, whose members view straight into the
 * mapping. Those views and the pointers from Find are good only as long as somebody holds the
 * BundleFile.
 */
#include "engine/io/BundleFile.h"
#include "engine/core/Json.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"

#include <atomic>
#include <fcntl.h>
#include <sys/mman.h>
#include <sys/stat.h>
#include <unistd.h>

namespace Engine
{

namespace
{

/// At the start of the file; the index, a JSON array, stands at its end.
struct Head
{
    // Sixteen bytes in all, copied to and from the file as they lie in memory, so the number is in
    // the machine's own byte order.
    std::array<char, 8> mark{'B', 'U', 'N', 'D', 'L', 'E', '0', '1'};
    uint64_t indexStart = 0;
};

// Atomic because Open may run on several threads at once.
std::atomic<int> opened = 0;

} // namespace

std::shared_ptr<const BundleFile> BundleFile::Open(const std::filesystem::path& path)
{
    const std::shared_ptr<BundleFile> file(new BundleFile());
    std::string error;
    // Map has to come first, as ReadIndex reads the content that it sets. If either fails, the
    // shared pointer drops the object, and its destructor unmaps what was mapped.
    if (!file->Map(path, error) || !file->ReadIndex(error))
    {
        Log::Error(Concat("bundle ", path.string(), ": ", error));
        return nullptr;
    }
    ++opened;
    return file;
}

int BundleFile::CountOpened()
{
    return opened;
}

BundleFile::~BundleFile()
{
    // Content stays empty when Map failed, and then there is nothing to unmap.
    if (!content.empty())
    {
        munmap(const_cast<char*>(content.data()), content.size());
    }
}

bool BundleFile::Map(const std::filesystem::path& path, std::string& error)
{
    const int file = open(path.c_str(), O_RDONLY | O_CLOEXEC);
    struct stat status = {};
    if (file < 0 || fstat(file, &status) != 0)
    {
        error = std::generic_category().message(errno);
        return false;
    }
    const auto size = static_cast<size_t>(status.st_size);
    // A file shorter than the head is turned away here, so ReadIndex can copy a whole head
    // unchecked. It also keeps an empty file from mmap, which refuses a length of 0.
    void* place = size >= sizeof(Head) ? mmap(nullptr, size, PROT_READ, MAP_PRIVATE, file, 0) : MAP_FAILED;
    // The mapping outlives the descriptor.
    close(file);
    if (place == MAP_FAILED)
    {
        error = "it is no bundle";
        return false;
    }
    content = {static_cast<const char*>(place), size};
    return true;
}

bool BundleFile::ReadIndex(std::string& error)
{
    Head head;
    std::memcpy(&head, content.data(), sizeof(head));
    // An index start beyond the end would make substr throw.
    if (head.mark != Head().mark || head.indexStart > content.size())
    {
        error = "it is no bundle, or damaged";
        return false;
    }
    const auto index = Json::Parse(content.substr(head.indexStart), &error);
    if (!index)
    {
        return false;
    }
    for (const Json& entry : index->Items())
    {
        const double start = entry["start"].AsNumber(-1);
        const double size = entry["size"].AsNumber(-1);
        // Written as a negated "all is well" so that NaN, which fails every comparison, is
        // refused. Members must end where the index starts: with an index at 100, start 90 and
        // size 10 pass, size 11 does not.
        if (!(start >= 0 && size >= 0 && start + size <= static_cast<double>(head.indexStart))) // NaN too
        {
            error = Concat("it is damaged at ", entry["name"].ToText());
            return false;
        }
        Member& member = members.emplace_back();
        member.name = entry["name"].ToText();
        member.kind = entry["kind"].ToText();
        member.data = content.substr(static_cast<size_t>(start), static_cast<size_t>(size));
        for (const Json& reference : entry["references"].Items())
        {
            member.references.push_back(reference.ToText());
        }
    }
    // Find searches by halves and relies on this order, which also puts equal names side by side
    // for the check below.
    std::sort(members.begin(), members.end(),
              [](const Member& a, const Member& b) { return a.name < b.name; });
    const auto twin = std::adjacent_find(members.begin(), members.end(),
                                         [](const Member& a, const Member& b) { return a.name == b.name; });
    if (twin != members.end())
    {
        error = Concat("it has two of ", twin->name);
        return false;
    }
    return true;
}

const BundleFile::Member* BundleFile::Find(std::string_view name) const
{
    // Gives the first member whose name is not less than the wanted one, which may be another name
    // or the end.
    const auto found =
        std::lower_bound(members.begin(), members.end(), name,
                         [](const Member& member, std::string_view wanted) { return member.name < wanted; });
    return found != members.end() && found->name == name ? &*found : nullptr;
}

// The order of members doesn't matter, but their names must differ, or ReadIndex refuses the
// result.
std::string BundleFile::Build(std::span<const Member> members)
{
    // Holds the place of the head, which can be filled in only when the start of the index is
    // known.
    std::string text(sizeof(Head), '\0');
    Json index = Json::Array();
    for (const Member& member : members)
    {
        // Rounds up to a multiple of 16: after the head and a member of 5 bytes, 21 becomes 32. A
        // mapping starts on a page, so the data is aligned in memory as well.
        text.resize((text.size() + 15) / 16 * 16); // readers may use numbers in place
        Json references = Json::Array();
        for (const std::string& reference : member.references)
        {
            references.Append(reference);
        }
        index.Append(Json::Object({{"name", member.name},
                                   {"kind", member.kind},
                                   {"start", static_cast<int64_t>(text.size())},
                                   {"size", static_cast<int64_t>(member.data.size())},
                                   {"references", references}}));
        text += member.data;
    }
    Head head;
    head.indexStart = text.size();
    std::memcpy(text.data(), &head, sizeof(head));
    return text + index.Write();
}

} // namespace Engine
