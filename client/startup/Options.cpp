/*
 * Turns the command line into an Options value, or into an error text and no value. Parse goes
 * through the arguments once, checks each value as it is read, and leaves what depends on several
 * options until the end, so their order doesn't matter. When an option is given twice, the later
 * value wins.
 */
#include "client/startup/Options.h"
#include "engine/core/Numbers.h"
#include "engine/core/Text.h"

namespace Client
{

// The values in brackets repeat the defaults in Options and have to change along with them.
const char* Options::Usage()
{
    return "usage: client [options]\n"
           "  --content DIR         built-in content, as tools/pack writes it (out/content)\n"
           "  --data DIR            where the client keeps what it writes (data)\n"
           "  --settings FILE       hosts and keys (settings.json in the content folder)\n"
           "  --here HOST           the server of that name or address runs on this machine\n"
           "  --headless, --window  without or with a window (headless)\n"
           "  --size WIDTHxHEIGHT   of the picture (1280x720; a window grows with the desktop)\n"
           "  --frames N            end after N frames\n"
           "  --frame-time SECONDS  a fixed frame time, as fast as the machine can\n"
           "  --seed N              for repeatable chance, in fights and in pictures\n"
           "  --picture FILE        write the last frame as PNG\n"
           "  --every N             write every Nth frame too, with its number behind the name\n"
           "  --sound FILE          write all that is heard into a wave file, in place of the speakers\n";
}

std::optional<Options> Options::Parse(std::span<const char* const> arguments, std::string& error)
{
    Options options;
    for (size_t i = 0; i < arguments.size(); ++i)
    {
        const std::string name = arguments[i];
        if (name == "--headless" || name == "--window")
        {
            // These two take no value, so they are dealt with before the next argument is
            // consumed.
            options.isWindow = name == "--window";
            continue;
        }
        // Steps over the value, whatever it looks like: "--data --window" names a folder
        // "--window". For the last argument the value is empty.
        const std::string value = i + 1 < arguments.size() ? arguments[++i] : "";
        // Paths and the host need only some text; the branches for numbers replace this with their
        // own test.
        bool isGood = !value.empty();
        // The chain of conditions picks the field that the value is assigned to; what is left at
        // its end is the picture.
        if (name == "--content" || name == "--data" || name == "--settings" || name == "--picture" ||
            name == "--sound")
        {
            (name == "--content"    ? options.content
             : name == "--data"     ? options.data
             : name == "--settings" ? options.settings
             : name == "--sound"    ? options.sound
                                    : options.picture) = value;
        }
        else if (name == "--here")
        {
            options.here = value;
        }
        else if (name == "--frames" || name == "--every")
        {
            auto& number = name == "--frames" ? options.frames : options.every;
            number = Engine::ParseInt(value);
            // "0" is a number but is refused, which also keeps Film from dividing by zero.
            isGood = number && *number > 0;
        }
        else if (name == "--frame-time")
        {
            options.frameTime = Engine::ParseFloat(value);
            isGood = options.frameTime && *options.frameTime > 0 && *options.frameTime < 10;
        }
        else if (name == "--seed")
        {
            const auto seed = Engine::ParseLong(value);
            isGood = seed && *seed >= 0;
            // Read as a signed number, so that "-1" is refused and doesn't turn into a huge seed.
            options.seed = isGood ? std::optional<uint64_t>(*seed) : std::nullopt;
        }
        else if (name == "--size")
        {
            const auto parts = Engine::Split(value, 'x');
            const auto width = Engine::ParseInt(parts[0]);
            const auto height = parts.size() == 2 ? Engine::ParseInt(parts[1]) : std::nullopt;
            // "1280x720" gives two parts and passes. "1280" has no height, "1x2x3" has three
            // parts, and "9000x720" is over the limit of 8192: all are refused.
            isGood = width && height && *width > 0 && *height > 0 && *width <= 8192 && *height <= 8192;
            options.width = isGood ? *width : options.width;
            options.height = isGood ? *height : options.height;
            options.isSizeChosen = true;
        }
        else
        {
            error = "there is no option " + name;
            return std::nullopt;
        }
        // For "--frames 0" the message reads: option --frames does not take "0".
        if (!isGood)
        {
            error = Engine::Concat("option ", name, " does not take \"", value, "\"");
            return std::nullopt;
        }
    }
    // Tested after the loop, since --picture may follow --every.
    if (options.every && options.picture.empty())
    {
        error = "--every needs a --picture";
        return std::nullopt;
    }
    if (options.settings.empty())
    {
        // This waits for the loop too: "--content x" without --settings gives x/settings.json,
        // wherever it stands.
        options.settings = options.content / "settings.json";
    }
    return options;
}

} // namespace Client
