#pragma once

namespace Engine
{

/// All that was written and moved so far, on the disk that holds the folder, outlasts a power cut.
[[nodiscard]] bool SyncDisk(const std::filesystem::path& folder);

} // namespace Engine
