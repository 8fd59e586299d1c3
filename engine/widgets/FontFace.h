#pragma once

#include "engine/scene/AssetReader.h"

struct FT_FaceRec_;
struct hb_font_t;

namespace Engine
{

/// One true-type or open-type file.
class FontFace : public Asset
{
public:
    static std::shared_ptr<FontFace> Parse(const std::string& name, const FileBytes& bytes);
    ~FontFace() override;

    bool Has(char32_t letter) const;
    hb_font_t* GetShaper() const { return shaper; } // measures in parts of the design size
    FT_FaceRec_* GetOutlines() const { return outlines; }
    float GetDesignSize() const { return designSize; }
    // As shares of the size.
    float GetAscent() const { return ascent; }
    float GetDescent() const { return descent; }

private:
    FileBytes bytes;
    FT_FaceRec_* outlines = nullptr;
    hb_font_t* shaper = nullptr;
    float designSize = 1000;
    float ascent = 0.8f;
    float descent = 0.2f;
};

} // namespace Engine
