#pragma once

namespace Engine
{

/// Sound as in a wave file. Samples of several channels take turns.
struct Wave
{
    enum class Form
    {
        Bytes,   // 128 is silence
        Numbers, // of 16 bits
        MuLaw    // a sign, the size of a number and its leading bits: nearly as good as 14 bits, in 8
    };

    std::span<const uint8_t> samples; // lent by whoever keeps the file
    Form form = Form::Numbers;
    int channels = 1;
    int frequency = 44100;

    float GetLength() const; // in seconds

    /// One or two channels; nothing, with the reason in `error`, for anything else.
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
