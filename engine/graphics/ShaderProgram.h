#pragma once

#include "engine/graphics/ShaderValues.h"

namespace Engine
{

class Shader;

/// One compiled variant of a shader.
class ShaderProgram
{
public:
    /// Broken sources are logged and leave it unusable.
    ShaderProgram(const std::string& name, const std::string& defines, const std::string& common,
                  const std::string& vertex, const std::string& fragment);
    ShaderProgram(const ShaderProgram&) = delete;
    ShaderProgram& operator=(const ShaderProgram&) = delete;
    ~ShaderProgram();

    /// Gives back what the device needs only to compile; the next program brings it again, some milliseconds
    /// later than others.
    static void ReleaseCompiler();

    bool IsUsable() const { return name != 0; }
    /// Made on the graphics device that is open now.
    bool IsCurrent() const;

    void Use() const;
    /// Each value from the material, else the shader's default, else from what all shaders share.
    void SetValues(const ShaderValues& material, const Shader& shader, bool halvesTextures) const;
    bool Reads(PropertyId value) const;
    void SetObjectToWorld(const Matrix4& matrix) const;

private:
    struct Uniform
    {
        int location;
        uint32_t type;
        int unit = 0; // of a texture
        PropertyId id;
        PropertyId sizeOf; // the texture whose texel size it is
    };
    void FindUniforms();

    uint32_t name = 0;
    uint32_t device = 0;
    int objectToWorld = -1;
    int normalToWorld = -1;
    std::vector<Uniform> uniforms;
};

} // namespace Engine
