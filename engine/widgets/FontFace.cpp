/*
 * Opens one font file for two libraries: FreeType, which gives the outlines, and HarfBuzz, which
 * shapes text. Both read the same bytes in memory, so the face keeps these as long as it lives.
 */
#include "engine/widgets/FontFace.h"
#include "engine/core/Describe.h"
#include "engine/core/Log.h"
#include "engine/scene/AssetReader.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include <hb-ot.h>
#include <hb.h>

namespace Engine
{

namespace
{

FT_Library GetLibrary()
{
    // Made once, at first use; if that fails it stays null and Parse refuses each font.
    static const FT_Library library = []
    {
        FT_Library made = nullptr;
        return FT_Init_FreeType(&made) == 0 ? made : nullptr;
    }();
    return library;
}

const AssetReader faceReader(typeid(FontFace),
                             +[](const std::string& name, const FileBytes& bytes) -> AssetReader::Maker
                             { return [name, bytes] { return FontFace::Parse(name, bytes); }; },
                             {".ttf", ".otf"});

} // namespace

std::shared_ptr<FontFace> FontFace::Parse(const std::string& name, const FileBytes& bytes)
{
    auto face = std::make_shared<FontFace>();
    face->SetName(name);
    face->bytes = bytes;
    // FreeType and the blob don't copy what they are given, so bytes without a file behind them
    // are copied here and owned by the face.
    if (!bytes.file)
    {
        const auto copy = std::make_shared<std::string>(bytes);
        face->bytes = {*copy, copy};
    }
    const auto* data = reinterpret_cast<const FT_Byte*>(face->bytes.data());
    // Fonts of bitmaps only are refused, and so is a design size of zero, by which the measures
    // below are divided.
    if (GetLibrary() == nullptr ||
        FT_New_Memory_Face(GetLibrary(), data, static_cast<FT_Long>(bytes.size()), 0, &face->outlines) != 0 ||
        !FT_IS_SCALABLE(face->outlines) || face->outlines->units_per_EM == 0)
    {
        Log::Error(name + ": no font that can be read");
        return nullptr;
    }
    hb_blob_t* blob = hb_blob_create(face->bytes.data(), static_cast<unsigned>(bytes.size()),
                                     HB_MEMORY_MODE_READONLY, nullptr, nullptr);
    hb_face_t* tables = hb_face_create(blob, 0);
    face->shaper = hb_font_create(tables);
    // The font holds the tables and these hold the blob, so only the shaper is left to destroy.
    hb_face_destroy(tables);
    hb_blob_destroy(blob);
    const int units = face->outlines->units_per_EM;
    // Advances come in design units: at 1000 to the em, half an em is 500.
    hb_font_set_scale(face->shaper, units, units);
    face->designSize = static_cast<float>(units);
    face->ascent = static_cast<float>(face->outlines->ascender) / face->designSize;
    // FreeType counts down from the baseline as negative: -200 of 1000 becomes 0.2.
    face->descent = -static_cast<float>(face->outlines->descender) / face->designSize;
    return face;
}

FontFace::~FontFace()
{
    // Both go before the bytes, which are released after this body. The shaper is null if Parse
    // failed, which HarfBuzz accepts.
    hb_font_destroy(shaper);
    if (outlines != nullptr)
    {
        FT_Done_Face(outlines);
    }
}

bool FontFace::Has(char32_t letter) const
{
    hb_codepoint_t glyph = 0;
    return hb_font_get_nominal_glyph(shaper, letter, &glyph) != 0;
}

} // namespace Engine

DESCRIBE(Engine::FontFace, Engine::Asset) {}
