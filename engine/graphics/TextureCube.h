#pragma once

#include "engine/graphics/Texture.h"

namespace Engine
{

/// Six square pictures around a point: surroundings that a surface reflects, or the sky.
class TextureCube : public Texture
{
public:
    explicit TextureCube(int size = 1);

    /// From one picture that holds the faces +x, -x, +y, -y, +z, -z side by side.
    static std::shared_ptr<TextureCube> FromImage(const std::string& name, std::string_view bytes);

private:
    void Upload() override;
    uint32_t GetKind() const override;

    std::array<std::vector<uint8_t>, 6> faces;
};

} // namespace Engine
