#pragma once

namespace Engine
{

/// Keeps other programs off a file or folder, until it goes or the program ends, however that comes about. It
/// holds off only those who ask for it, too.
class FileLock
{
public:
    enum class Kind
    {
        Alone,
        Shared // with others who share it
    };

    /// Nothing, without waiting, while others hold it, or when it isn't there. A disk that knows no locks
    /// holds nobody off.
    static std::optional<FileLock> Try(const std::filesystem::path& path, Kind kind = Kind::Alone);

    FileLock(FileLock&& other) noexcept : handle(std::exchange(other.handle, -1)) {}
    FileLock& operator=(FileLock&& other) noexcept;
    ~FileLock();

private:
    explicit FileLock(int newHandle) : handle(newHandle) {}

    int handle = -1;
};

} // namespace Engine
