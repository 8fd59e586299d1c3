#pragma once

namespace Engine
{

/// How much of it has got into an open file. errno tells why it isn't all.
size_t WriteAll(int file, std::string_view data);

/// A file that is written beside its target and renamed over it when complete: whoever reads the target sees
/// the old content or the new, also after a crash. What was not committed is removed.
class SideFile
{
public:
    /// What the file beside the target is called in addition: readers of whole folders leave such files out.
    static constexpr std::string_view Suffix = ".part";

    /// Creates the folders above it that are missing.
    explicit SideFile(std::filesystem::path target);
    SideFile(const SideFile&) = delete;
    ~SideFile();

    bool Write(std::string_view data);
    /// `durable` outlasts a power cut too, for some milliseconds: leave it out for what can be fetched again.
    [[nodiscard]] bool Commit(bool durable = true);
    /// Why the last call gave false.
    const std::string& GetError() const { return error; }

private:
    bool Fail(int code);

    std::filesystem::path target;
    std::filesystem::path beside;
    int file = -1;
    std::string error;
};

} // namespace Engine
