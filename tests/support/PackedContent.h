#pragma once

#include "tests/support/SteppedWorld.h"
#include "tests/support/TemporaryFolder.h"

namespace Testing
{

/// A test whose content is a few small files. Pack() turns them into bundles and opens them, as the program
/// does.
class PackedContent : public SteppedWorld
{
protected:
    PackedContent();
    ~PackedContent() override;

    void AddFile(const std::string& path, std::string_view data);
    void Pack() { Pack(folder / "source"); }
    /// The game's own content, packed once for all tests after each change of it.
    void OpenSample();
    /// Gives back what the packer warns of.
    std::vector<std::string> Pack(const std::filesystem::path& source);

    TemporaryFolder folder; // "source", "content" (packed) and "data"

private:
    static void Open();
};

} // namespace Testing
