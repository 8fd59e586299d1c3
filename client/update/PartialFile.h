#pragma once

namespace Client
{

/// A file that grows at its end and keeps what it has got when the program is killed.
class PartialFile
{
public:
    /// Creates the folders above it that are missing.
    explicit PartialFile(const std::filesystem::path& path);
    PartialFile(const PartialFile&) = delete;
    ~PartialFile();

    int64_t GetSize() const { return size; }
    bool Write(std::string_view data);
    /// With nothing in it.
    bool Restart();
    /// What was written outlasts a power cut from here on.
    bool Sync();
    /// Why a call has failed; empty while none has.
    const std::string& GetError() const { return error; }

private:
    bool Fail(int code);

    int file = -1;
    int64_t size = 0;
    std::string error;
};

} // namespace Client
