#pragma once

namespace Client
{

/// What the program was started with.
struct Options
{
    std::filesystem::path content = "out/content"; // built-in content, read only
    std::filesystem::path data = "data";           // all that the client writes, kept between runs
    std::filesystem::path settings;                // hosts and keys; none: content/settings.json
    std::string here;                              // a host whose server runs on this machine
    std::filesystem::path picture;                 // the last frame as PNG
    std::optional<int> every;                      // and one of every so many frames
    std::filesystem::path sound;                   // all that is heard, as a wave file
    bool isWindow = false;
    int width = 1280;
    int height = 720;
    bool isSizeChosen = false;      // else a window grows with all that the desktop shows
    std::optional<int> frames;      // end after so many
    std::optional<float> frameTime; // a fixed step, as fast as the machine can
    std::optional<uint64_t> seed;

    /// Nothing when the arguments are wrong; `error` then says what is.
    static std::optional<Options> Parse(std::span<const char* const> arguments, std::string& error);
    static const char* Usage();
};

} // namespace Client
