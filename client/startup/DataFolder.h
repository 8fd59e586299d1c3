#pragma once

namespace Client
{

/// Where this client keeps all that it writes. No two clients write to one folder: whoever finds it taken has
/// one of his own in it ("data/2"), the same each time.
class DataFolder
{
public:
    /// Sets Application::persistentFolder. False, with the reason on standard error, when nothing can be
    /// kept.
    [[nodiscard]] static bool Open(const std::filesystem::path& wanted);
};

} // namespace Client
