#pragma once

namespace Engine
{

/// Sound as in a wave file. Samples of several channels take turns.
struct Wave
{
    std::vector<int16_t> samples;
    int channels = 1;
    int frequency = 44100;

    /// 8 or 16 bits or mu-law, one or two channels; nothing, with the reason in `error`, for anything else.
    static std::optional<Wave> Read(std::string_view bytes, std::string& error);
};

/// Writes sound into a file as it comes. The file is whole once this object is gone.
class WaveWriter
{
public:
    WaveWriter(const std::filesystem::path& file, int channels, int frequency);
    WaveWriter(const WaveWriter&) = delete;
    ~WaveWriter();

    bool IsOpen() const { return file != nullptr; }
    void Write(std::span<const int16_t> samples);

private:
    void WriteHeader();

    std::FILE* file;
    int channels;
    int frequency;
    uint32_t size = 0; // of the samples, in bytes
};

} // namespace Engine
