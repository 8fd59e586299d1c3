#pragma once

#include "tests/support/SteppedWorld.h"
#include "tests/support/TemporaryFolder.h"

namespace Testing
{

/// The game's own content with the tests' accounts in place of its own, packed once for all tests after each
/// change of it. A folder of `additions` is laid over it: its rows and texts one by one, other files as a
/// whole.
struct SampleContent
{
    explicit SampleContent(const std::string& additions = {});

    std::filesystem::path folder;
    std::filesystem::path source;
    std::filesystem::path tables; // as the client reads them, in files of their own
    std::filesystem::path texts;
    std::string warnings; // the packer's, one a line
};

/// A test whose content is a few small files. Pack() turns them into bundles and opens them, as the program
/// does.
class PackedContent : public SteppedWorld
{
protected:
    PackedContent();
    ~PackedContent() override;

    void AddFile(const std::string& path, std::string_view data);
    void Pack();
    /// The game's own content.
    void OpenSample(const std::string& additions = {});

    TemporaryFolder folder; // "source", "content" (packed) and "data"

private:
    static void Open();
};

} // namespace Testing
