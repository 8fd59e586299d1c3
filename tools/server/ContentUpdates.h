#pragma once

#include "engine/core/Json.h"

#include <stop_token>
#include <thread>

namespace Tools
{

/// What the gateway has for clients whose content is older than that of a packed folder: texts and tables as
/// they are, and a patch for each change of bundles and scripts. Pack the folder anew while the server runs,
/// and the next version check brings it: the patch is made at once, so that no player waits for it.
class ContentUpdates
{
public:
    using Path = std::filesystem::path;

    /// `delivered` is the packed content that the clients were installed with, as it is now: the first patch
    /// holds the difference, also when the same folder is packed anew. Patches are kept below `folder`.
    ContentUpdates(Path packed, Path delivered, Path folder);

    /// Members of the version check's answer.
    void AddTo(Engine::Json& answer);
    /// Of a client that has come in: it fetches only what has a higher number. One that knows more than is
    /// published here got that while this folder was another, and the next version check has all for him
    /// anew.
    void Hear(int version);
    /// "get_locale/en_us.bbb" or "packages/patch/NAME"; empty when there is none.
    Path FindFile(const std::string& path);
    /// "get_configure/NAME.bbb".
    std::optional<std::string> ReadTable(const std::string& path);

private:
    using Digests = std::map<std::string, std::string>;

    static Digests ReadDigests(const std::string& list);
    Engine::Json ReadPublished() const;
    bool StartOver(int lastVersion) const;
    void WarnOfBuiltIn();
    void Watch(const std::stop_token& stop);
    void Publish();
    bool WritePatch(int version, const Digests& before, const Digests& now) const;
    std::string PatchName(int version) const;

    const Path packed;
    const std::string delivered; // its list of files
    const std::string builtIn;   // and what comes with the program alone
    std::string toldOf;
    const Path folder;
    std::mutex mutex;
    std::vector<int> versions; // of the patches, the oldest first
    std::jthread watching;     // whether the folder is packed anew
};

} // namespace Tools
