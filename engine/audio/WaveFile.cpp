/*
 * Reads wave files held in memory and writes new ones of 16-bit samples. Reading walks the chunks
 * in turn, remembers the format and ends at the sound data, which it leaves in the caller's bytes
 * rather than copying. Writing begins with a header that has no sizes yet, adds samples behind it
 * and, when the writer goes, rewinds to put the header again with the true sizes.
 */
#include "engine/audio/WaveFile.h"
#include "engine/core/ByteReader.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"

#include <cstdio>

namespace Engine
{

namespace
{

struct Format
{
    enum Code : uint16_t
    {
        Pcm = 1,
        MuLaw = 7
    };
    uint16_t code;
    uint16_t channels;
    uint32_t frequency;
    uint32_t bytesPerSecond;
    uint16_t bytesPerFrame;
    uint16_t bits;
};

struct Header
{
    char riff[4] = {'R', 'I', 'F', 'F'};
    uint32_t rest = 0;
    char wave[8] = {'W', 'A', 'V', 'E', 'f', 'm', 't', ' '};
    uint32_t formatSize = sizeof(Format);
    Format format;
    char data[4] = {'d', 'a', 't', 'a'};
    uint32_t size = 0;
};
// The header goes to the file as it lies in memory, so a gap between its fields would shift what
// follows.
static_assert(sizeof(Header) == 44);

} // namespace

float Wave::GetLength() const
{
    const size_t size = form == Form::Numbers ? 2 : 1;
    // Samples are counted over both channels: 176400 bytes of 16 bits in stereo at 44100 are 88200
    // samples, divided by 2 * 44100, so one second.
    return static_cast<float>(samples.size() / size) / static_cast<float>(channels * frequency);
}

std::optional<Wave> Wave::Read(std::string_view bytes, std::string& error)
{
    try
    {
        ByteReader reader({reinterpret_cast<const uint8_t*>(bytes.data()), bytes.size()});
        if (reader.TakeText(4) != "RIFF" || reader.TakeText(8).substr(4) != "WAVE")
        {
            throw DamagedData("it is no wave file");
        }
        std::optional<Format> format;
        // The loop has no end of its own: without sound data the reader runs out of bytes and
        // throws, which becomes the error below.
        for (;;)
        {
            const std::string_view name = reader.TakeText(4);
            const auto chunk = reader.Take(reader.Read<uint32_t>());
            if (name == "fmt ")
            {
                format = ByteReader(chunk).Read<Format>();
            }
            else if (name == "data")
            {
                const bool isMuLaw = format && format->code == Format::MuLaw && format->bits == 8;
                const bool isPcm =
                    format && format->code == Format::Pcm && (format->bits == 8 || format->bits == 16);
                if ((!isMuLaw && !isPcm) || format->channels < 1 || format->channels > 2 ||
                    format->frequency < 1000 || format->frequency > 192000)
                {
                    throw DamagedData("one or two channels of 8 or 16 bits are wanted, or mu-law");
                }
                // A last frame cut short is dropped: of 1002 bytes in 16-bit stereo, 4 a frame,
                // 1000 stay.
                const size_t whole = size_t{format->channels} * format->bits / 8;
                return Wave{.samples = chunk.first(chunk.size() - chunk.size() % whole),
                            .form = isMuLaw             ? Form::MuLaw
                                    : format->bits == 8 ? Form::Bytes
                                                        : Form::Numbers,
                            .channels = format->channels,
                            .frequency = static_cast<int>(format->frequency)};
            }
            // Chunks begin at even places, so an odd one has a byte of padding that its size
            // leaves out.
            if (chunk.size() % 2 != 0)
            {
                reader.Take(1);
            }
        }
    }
    catch (const DamagedData& damage)
    {
        error = damage.what();
        return std::nullopt;
    }
}

WaveWriter::WaveWriter(const std::filesystem::path& path, int channels, int frequency)
    : file(std::fopen(path.c_str(), "wb")), channels(channels), frequency(frequency)
{
    if (file == nullptr)
    {
        Log::Error(Concat("cannot write ", path.string(), ": ", std::generic_category().message(errno)));
        return;
    }
    WriteHeader();
}

WaveWriter::~WaveWriter()
{
    if (file != nullptr)
    {
        std::rewind(file);
        WriteHeader();
        std::fclose(file);
    }
}

void WaveWriter::Write(std::span<const int16_t> samples)
{
    if (file != nullptr && size < 0xF0000000u) // the format counts in 32 bits
    {
        size += static_cast<uint32_t>(std::fwrite(samples.data(), sizeof(int16_t), samples.size(), file) * 2);
    }
}

void WaveWriter::WriteHeader()
{
    const auto frame = static_cast<uint16_t>(channels * 2);
    const auto perSecond = static_cast<uint32_t>(frequency);
    Header header{
        .format = {Format::Pcm, static_cast<uint16_t>(channels), perSecond, perSecond * frame, frame, 16}};
    // The size after the first 8 bytes: 36 of header and then the samples, so 1000 bytes of sound
    // give 1036.
    header.rest = size + sizeof(Header) - 8;
    header.size = size;
    std::fwrite(&header, sizeof(header), 1, file);
}

} // namespace Engine
