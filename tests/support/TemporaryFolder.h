#pragma once

namespace Testing
{

/// A folder of its own, gone with this object.
class TemporaryFolder
{
public:
    TemporaryFolder()
    {
        // In memory where there is room: writes that outlast a power cut would cost most of a test's time. In
        // a container it has 64 MB, which a few tests fill.
        constexpr uintmax_t enough = 512 << 20;
        const std::string memory = "/dev/shm";
        std::string pattern = memory + "/client-XXXXXX";
        std::error_code error;
        if (std::filesystem::space(memory, error).available < enough || mkdtemp(pattern.data()) == nullptr)
        {
            pattern = (std::filesystem::temp_directory_path() / "client-XXXXXX").string();
            if (mkdtemp(pattern.data()) == nullptr)
            {
                throw std::system_error(errno, std::generic_category(), pattern);
            }
        }
        path = pattern;
    }
    TemporaryFolder(const TemporaryFolder&) = delete;
    ~TemporaryFolder()
    {
        std::error_code ignored;
        std::filesystem::remove_all(path, ignored);
    }

    const std::filesystem::path& GetPath() const { return path; }
    std::filesystem::path operator/(const std::filesystem::path& name) const { return path / name; }

private:
    std::filesystem::path path;
};

} // namespace Testing
