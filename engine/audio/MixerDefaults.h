#pragma once

namespace Engine
{

/// What the mixer goes by where nobody has said otherwise. It reads its settings once, when it is first used:
/// this has to be there then, and no longer.
class MixerDefaults
{
public:
    /// Those to be tried, the first one first; all others come after a comma at the end.
    explicit MixerDefaults(std::string_view drivers);
    MixerDefaults(const MixerDefaults&) = delete;
    ~MixerDefaults();

private:
    std::string folder;
    std::optional<std::string> folders; // as the player has them
};

} // namespace Engine
