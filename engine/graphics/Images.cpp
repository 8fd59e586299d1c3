/*
 * Turns PNG or JPEG data held in memory into RGBA rows, and writes such rows out as PNG. Reading
 * and measuring share one path that picks the decoder by the first bytes of the data, not by the
 * name, and a depth passed along tells the decoder whether to stop after the header. The size is
 * checked before memory for the pixels is taken. What fails is logged with its reason and comes
 * back as an empty result or false, so a caller never sees half-read pixels.
 */
#include "engine/graphics/Images.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"

#include <csetjmp>
#include <cstdio>
#include <jpeglib.h>
#include <png.h>

namespace Engine
{

namespace
{

// Multiplied in 64 bits, since 65536 x 65536 would wrap to 0 in 32 and pass. 8192 x 4096 is
// exactly the most allowed, 128 MiB as RGBA. A side of zero is refused too.
bool CanHold(const std::string& name, uint32_t width, uint32_t height)
{
    const bool isFine = width > 0 && height > 0 && uint64_t(width) * height <= Images::MostPixels;
    if (!isFine)
    {
        Log::Error(Concat(name, ": a picture of ", width, " x ", height, " can't be shown"));
    }
    return isFine;
}

enum class Depth
{
    Size,
    Pixels
};

// On success png_image_finish_read() has already freed what the image held; the other ways out
// must free it themselves.
bool ReadPng(const std::string& name, std::string_view file, Depth depth, Images::Pixels& pixels)
{
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    if (png_image_begin_read_from_memory(&image, file.data(), file.size()) != 0 &&
        CanHold(name, image.width, image.height))
    {
        // Set after the header is read, which fills in the file's own format, and before
        // PNG_IMAGE_SIZE, which counts bytes by it. Palettes and greys thus also arrive as four
        // bytes a pixel.
        image.format = PNG_FORMAT_RGBA;
        // Without this, 16-bit files that don't state their encoding would be taken as linear and
        // come out with other brightness.
        image.flags |= PNG_IMAGE_FLAG_16BIT_sRGB;
        pixels.width = static_cast<int>(image.width);
        pixels.height = static_cast<int>(image.height);
        if (depth == Depth::Size)
        {
            png_image_free(&image);
            return true;
        }
        pixels.bytes.resize(PNG_IMAGE_SIZE(image));
        // A negative stride: from the bottom up.
        if (png_image_finish_read(&image, nullptr, pixels.bytes.data(), -pixels.width * 4, nullptr) != 0)
        {
            return true;
        }
    }
    // Also reached when CanHold() refused the size. That is no failure of libpng and is logged
    // already, so nothing is logged twice.
    if (PNG_IMAGE_FAILED(image))
    {
        Log::Error(Concat(name, ": broken picture: ", image.message));
    }
    png_image_free(&image);
    return false;
}

/// The decoder knows no way out of an error but a jump: between it and the end of Run() nothing may stand
/// that has to be cleaned up.
class JpegReader
{
public:
    // The callbacks are plain functions without captures, so they find their reader through
    // client_data. The library's own error_exit would end the whole process; this one keeps the
    // text and jumps back into Run().
    JpegReader()
    {
        state.err = jpeg_std_error(&errors);
        errors.error_exit = [](j_common_ptr common)
        {
            auto& self = *static_cast<JpegReader*>(common->client_data);
            (*common->err->format_message)(common, self.message);
            std::longjmp(self.wayOut, 1);
        };
        errors.output_message = [](j_common_ptr) {};
        // A small file may ask for thousands of passes over a large picture.
        progress.progress_monitor = [](j_common_ptr common)
        {
            constexpr int mostPasses = 100;
            auto& self = *static_cast<JpegReader*>(common->client_data);
            // Progressive files store the picture in many scans. Scan 101 ends the reading with
            // the same jump as a real error.
            if (self.state.input_scan_number > mostPasses)
            {
                std::strcpy(self.message, "too many passes");
                std::longjmp(self.wayOut, 1);
            }
        };
        state.client_data = this;
    }
    JpegReader(const JpegReader&) = delete;
    JpegReader& operator=(const JpegReader&) = delete;
    // Runs after a jump as well. The state starts zeroed, so there is nothing to release if
    // creating it failed.
    ~JpegReader() { jpeg_destroy_decompress(&state); }

    bool Run(const std::string& name, std::string_view file, Depth depth, Images::Pixels& pixels)
    {
        // Returns 0 when called and 1 when a callback jumps here. By then the pixels may be partly
        // filled; ReadAny() drops them.
        if (setjmp(wayOut) != 0)
        {
            return false;
        }
        jpeg_create_decompress(&state);
        // Creating the decoder clears its state except for err and client_data, so the progress
        // callback can only be attached afterwards.
        state.progress = &progress;
        jpeg_mem_src(&state, reinterpret_cast<const uint8_t*>(file.data()), file.size());
        jpeg_read_header(&state, TRUE);
        if (!CanHold(name, state.image_width, state.image_height))
        {
            return false;
        }
        pixels.width = static_cast<int>(state.image_width);
        pixels.height = static_cast<int>(state.image_height);
        if (depth == Depth::Size)
        {
            return true;
        }
        state.out_color_space = JCS_EXT_RGBA;
        jpeg_start_decompress(&state);
        const size_t row = size_t(state.output_width) * 4;
        pixels.bytes.resize(row * state.output_height);
        while (state.output_scanline < state.output_height)
        {
            // Rows come from the top but are stored from the bottom: of three rows, scanline 0
            // goes to place 2 and scanline 2 to place 0.
            JSAMPROW place = pixels.bytes.data() + row * (state.output_height - 1 - state.output_scanline);
            jpeg_read_scanlines(&state, &place, 1);
        }
        return true;
    }

    char message[JMSG_LENGTH_MAX] = {};

private:
    jpeg_decompress_struct state{};
    jpeg_error_mgr errors{};
    jpeg_progress_mgr progress{};
    std::jmp_buf wayOut{};
};

bool ReadJpeg(const std::string& name, std::string_view file, Depth depth, Images::Pixels& pixels)
{
    JpegReader reader;
    const bool isRead = reader.Run(name, file, depth, pixels);
    // An empty message means the size was refused, which CanHold() has logged.
    if (!isRead && reader.message[0] != 0)
    {
        Log::Error(Concat(name, ": broken picture: ", static_cast<const char*>(reader.message)));
    }
    return isRead;
}

/// Most that are not tell so in their first corner.
bool IsOpaque(const std::vector<uint8_t>& bytes)
{
    for (size_t i = 3; i < bytes.size(); i += 4)
    {
        if (bytes[i] != 255)
        {
            return false;
        }
    }
    return true;
}

std::optional<Images::Pixels> ReadAny(const std::string& name, std::string_view file, Depth depth)
{
    Images::Pixels pixels;
    const bool isPng = file.starts_with("\x89PNG");
    if (!isPng && !file.starts_with("\xff\xd8"))
    {
        Log::Error(name + ": neither a PNG nor a JPEG picture");
        return std::nullopt;
    }
    if (!(isPng ? ReadPng(name, file, depth, pixels) : ReadJpeg(name, file, depth, pixels)))
    {
        return std::nullopt;
    }
    return pixels;
}

} // namespace

std::optional<Images::Pixels> Images::Read(const std::string& name, std::string_view file)
{
    auto pixels = ReadAny(name, file, Depth::Pixels);
    if (pixels)
    {
        pixels->isOpaque = IsOpaque(pixels->bytes);
    }
    return pixels;
}

// The bytes stay empty and isOpaque stays false, whatever the picture holds.
std::optional<Images::Pixels> Images::Measure(const std::string& name, std::string_view file)
{
    return ReadAny(name, file, Depth::Size);
}

bool Images::WritePng(const std::filesystem::path& file, const Pixels& pixels)
{
    std::error_code ignored;
    // An error here needs no report of its own: without the folder the write below fails and is
    // logged.
    std::filesystem::create_directories(file.parent_path(), ignored);
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    image.width = static_cast<png_uint_32>(pixels.width);
    image.height = static_cast<png_uint_32>(pixels.height);
    image.format = PNG_FORMAT_RGBA;
    image.flags = PNG_IMAGE_FLAG_FAST;
    if (png_image_write_to_file(&image, file.c_str(), 0, pixels.bytes.data(), -pixels.width * 4, nullptr) ==
        0)
    {
        Log::Error(Concat("The picture ", file.string(),
                          " can't be written: ", static_cast<const char*>(image.message)));
        return false;
    }
    return true;
}

} // namespace Engine
