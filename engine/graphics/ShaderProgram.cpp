/*
 * Compiles and links one variant of a shader and feeds it values for drawing. The constructor
 * builds the program and lists its active uniforms once, so that SetValues only walks this list
 * and looks up each value. Use has to come before SetObjectToWorld and SetValues, because GL sets
 * uniforms on the program in use. A program belongs to the device that it was made on, and its
 * number is not used for deletion after that device is gone.
 */
#include "engine/graphics/ShaderProgram.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/graphics/Display.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/Shader.h"
#include "engine/graphics/ShaderParser.h"
#include "engine/graphics/Texture2D.h"
#include "engine/graphics/TextureCube.h"

#include <GLES3/gl32.h>
#include <glm/gtc/matrix_inverse.hpp>

namespace Engine
{

namespace
{

// What every shader can use without saying so. Graphics.cpp fills the block.
constexpr const char* Head = R"(
precision highp float;
precision highp int;
precision highp sampler2D;
precision highp sampler2DShadow;
layout(std140) uniform View
{
    mat4 worldToView;
    mat4 viewToClip;
    mat4 worldToClip;
    vec4 cameraPosition;
    vec4 clipRange;
    vec4 targetSize;
    vec4 time;
    vec4 ambientLight;
    vec4 fogColor;
    vec4 fogRange;
};
uniform mat4 objectToWorld;
uniform mat3 normalToWorld;
)";
// A varying that the common code declares once becomes an output here and an input in the fragment
// stage, so the two declarations cannot differ. Meshes have to supply their attributes at these
// locations.
constexpr const char* VertexHead = R"(
#define VERTEX 1
#define varying out
layout(location = 0) in vec3 position;
layout(location = 1) in vec3 normal;
layout(location = 2) in vec2 uv;
layout(location = 3) in vec4 color;
layout(location = 4) in vec2 uv2;
#line 1
)";
constexpr const char* FragmentHead = R"(
#define FRAGMENT 1
#define varying in
layout(location = 0) out vec4 result;
#line 1
)";

/// The compiler's words, each line of which begins with "0:20007": see ShaderParser::LinesOfFile.
std::string NameFiles(const std::string& code, std::string_view reason)
{
    constexpr std::string_view digits = "0123456789";
    std::string named;
    for (const std::string& line : Split(reason, '\n'))
    {
        if (line.empty())
        {
            continue;
        }
        named += named.empty() ? "" : "\n";
        // In "ERROR: 0:20007: bad", start is at the 0, colon after it and end after 20007, so
        // number is 20007. The minimums keep substr within the line when there are no digits;
        // number is then 0 and the line is passed on unchanged.
        const size_t start = line.find_first_of(digits);
        const size_t colon = std::min(line.find_first_not_of(digits, start), line.size());
        const size_t end = std::min(line.find_first_not_of(digits, colon + 1), line.size());
        const int number = line.substr(colon).starts_with(':')
                               ? ParseInt(line.substr(colon + 1, end - colon - 1)).value_or(0)
                               : 0;
        std::string file;
        // The #line marks that ShaderParser left in the code tell the name: 20007 / 10000 is 2, as
        // in each mark of that file, and the remainder 7 is the line. The result is "ERROR:
        // Light.glsl:7: bad".
        for (const std::string& mark : Split(code, '\n'))
        {
            const size_t name = mark.starts_with("#line ") ? mark.find(" // ") : std::string::npos;
            if (name != std::string::npos &&
                ParseInt(mark.substr(6, name - 6)).value_or(0) / ShaderParser::LinesOfFile ==
                    number / ShaderParser::LinesOfFile)
            {
                file = mark.substr(name + 4);
                break;
            }
        }
        named += number > 0 && !file.empty() ? Concat(line.substr(0, start), file, ":",
                                                      number % ShaderParser::LinesOfFile, line.substr(end))
                                             : line;
    }
    return named;
}

uint32_t Compile(uint32_t stage, const std::string& name, const std::string& defines, const char* head,
                 const std::string& common, const std::string& code)
{
    // The order matters: #version has to come first, and the defines stand before all code that
    // may test them.
    const char* parts[] = {"#version 300 es\n", defines.c_str(), Head, head, common.c_str(), code.c_str()};
    const uint32_t shader = glCreateShader(stage);
    glShaderSource(shader, static_cast<GLsizei>(std::size(parts)), parts, nullptr);
    glCompileShader(shader);
    GLint isDone = 0;
    glGetShaderiv(shader, GL_COMPILE_STATUS, &isDone);
    if (isDone == 0)
    {
        std::array<char, 2000> reason{};
        glGetShaderInfoLog(shader, static_cast<GLsizei>(reason.size()), nullptr, reason.data());
        Log::Error(Concat("Shader ", name, ", ", stage == GL_VERTEX_SHADER ? "vertex" : "fragment",
                          " code: ", NameFiles(common + code, reason.data()),
                          defines.empty() ? "" : "\nwith\n", defines));
        glDeleteShader(shader);
        return 0;
    }
    return shader;
}

const Held<TextureCube>& GetBlackCube()
{
    static const Held<TextureCube> cube = MakeAsset<TextureCube>("black");
    return cube;
}

} // namespace

ShaderProgram::ShaderProgram(const std::string& shaderName, const std::string& defines,
                             const std::string& common, const std::string& vertex,
                             const std::string& fragment)
    : device(Display::GetGeneration())
{
    const uint32_t first = Compile(GL_VERTEX_SHADER, shaderName, defines, VertexHead, common, vertex);
    // The fragment stage is not tried after a failed vertex stage, so the log gets one reason
    // instead of two.
    const uint32_t second =
        first != 0 ? Compile(GL_FRAGMENT_SHADER, shaderName, defines, FragmentHead, common, fragment) : 0;
    if (second != 0)
    {
        name = glCreateProgram();
        glAttachShader(name, first);
        glAttachShader(name, second);
        glLinkProgram(name);
        GLint isDone = 0;
        glGetProgramiv(name, GL_LINK_STATUS, &isDone);
        if (isDone == 0)
        {
            std::array<char, 2000> reason{};
            glGetProgramInfoLog(name, static_cast<GLsizei>(reason.size()), nullptr, reason.data());
            Log::Error(Concat("Shader ", shaderName, ": ", reason.data()));
            glDeleteProgram(std::exchange(name, 0));
        }
        else
        {
            // Or drivers keep what they know of the source as long as the program.
            glDetachShader(name, first);
            glDetachShader(name, second);
        }
    }
    // A linked program no longer needs its shaders. Deleting 0, left by a failed stage, does
    // nothing.
    glDeleteShader(first);
    glDeleteShader(second);
    if (name != 0)
    {
        FindUniforms();
    }
}

void ShaderProgram::ReleaseCompiler()
{
    // GL calls need a context. The release is only a hint: the next compilation brings the
    // compiler back.
    if (Display::IsOpen())
    {
        glReleaseShaderCompiler();
    }
}

ShaderProgram::~ShaderProgram()
{
    // After a change of device the number may belong to another program there, which must not be
    // deleted.
    if (name != 0 && IsCurrent())
    {
        glDeleteProgram(name);
    }
}

bool ShaderProgram::IsCurrent() const
{
    return device == Display::GetGeneration();
}

void ShaderProgram::FindUniforms()
{
    // glUniform1i below writes to the program in use, so this one has to be it; it stays in use
    // afterwards.
    glUseProgram(name);
    const GLuint block = glGetUniformBlockIndex(name, "View");
    if (block != GL_INVALID_INDEX)
    {
        // Binding point 0 is the one that the buffer with the View block has to be bound to.
        glUniformBlockBinding(name, block, 0);
    }
    objectToWorld = glGetUniformLocation(name, "objectToWorld");
    normalToWorld = glGetUniformLocation(name, "normalToWorld");
    GLint count = 0;
    glGetProgramiv(name, GL_ACTIVE_UNIFORMS, &count);
    int units = 0;
    for (GLint i = 0; i < count; ++i)
    {
        std::array<char, 256> text{};
        GLint size = 0;
        GLenum type = 0;
        glGetActiveUniform(name, static_cast<GLuint>(i), static_cast<GLsizei>(text.size()), nullptr, &size,
                           &type, text.data());
        const std::string_view uniform = text.data();
        Uniform found{glGetUniformLocation(name, text.data()), type, 0, PropertyId(), PropertyId()};
        if (found.location < 0 || uniform == "objectToWorld" || uniform == "normalToWorld")
        {
            continue; // in the block, or set for each object
        }
        constexpr std::string_view SizeEnd = "_TexelSize";
        // "_MainTex_TexelSize" asks for the size of _MainTex: sizeOf gets the texture's id and id
        // stays unset, so Reads does not find it under its own name.
        if (uniform.ends_with(SizeEnd))
        {
            found.sizeOf = uniform.substr(0, uniform.size() - SizeEnd.size());
        }
        else
        {
            found.id = uniform;
        }
        if (type == GL_SAMPLER_2D || type == GL_SAMPLER_CUBE || type == GL_SAMPLER_2D_SHADOW)
        {
            // Samplers get units 0, 1, 2 and so on in the order that GL lists them. The program
            // remembers them, so SetValues only has to bind textures to these units.
            found.unit = units++;
            glUniform1i(found.location, found.unit);
        }
        uniforms.push_back(found);
    }
}

void ShaderProgram::Use() const
{
    glUseProgram(name);
}

bool ShaderProgram::Reads(PropertyId value) const
{
    // Uniforms that the compiler dropped because the code makes no use of them are not in the
    // list.
    return std::ranges::find(uniforms, value, &Uniform::id) != uniforms.end();
}

void ShaderProgram::SetObjectToWorld(const Matrix4& matrix) const
{
    // The location is -1 when the shader does not use the matrix.
    if (objectToWorld >= 0)
    {
        glUniformMatrix4fv(objectToWorld, 1, GL_FALSE, &matrix[0][0]);
    }
    if (normalToWorld >= 0)
    {
        // Normals need the inverse transpose to stay upright on unevenly scaled surfaces: where x
        // is scaled by 2, a normal's x is scaled by 0.5. The shift of the matrix plays no part.
        const glm::mat3 turn = glm::inverseTranspose(glm::mat3(matrix));
        glUniformMatrix3fv(normalToWorld, 1, GL_FALSE, &turn[0][0]);
    }
}

void ShaderProgram::SetValues(const ShaderValues& material, const Shader& shader, bool halvesTextures) const
{
    // The material's own value comes first, then the shader's default, then the global one. A
    // global value therefore reaches only properties that the shader does not declare.
    const auto find = [&](PropertyId id)
    {
        const ShaderValues::Entry* entry = material.FindOwn(id);
        entry = entry != nullptr ? entry : shader.FindDefault(id);
        return entry != nullptr ? entry : Graphics::Globals().FindOwn(id);
    };
    static const ShaderValues::Entry nothing;
    for (const Uniform& uniform : uniforms)
    {
        const bool isSize = uniform.sizeOf != PropertyId();
        const auto* entry = find(isSize ? uniform.sizeOf : uniform.id);
        entry = entry != nullptr ? entry : &nothing;
        Vector4 value = entry->vector;
        if (isSize)
        {
            const Texture* texture = entry->texture.Get();
            const Vector2 size =
                texture != nullptr ? Vector2(texture->GetWidth(), texture->GetHeight()) : Vector2(1);
            // A texture of 256 by 128 gives 1/256, 1/128, 256, 128. Without a texture the size
            // counts as 1 by 1, which avoids a division by zero.
            value = {1 / size.x, 1 / size.y, size.x, size.y};
        }
        switch (uniform.type)
        {
        case GL_SAMPLER_2D:
        case GL_SAMPLER_2D_SHADOW:
        {
            // Something is bound even where no texture is set, or the sampler would read what an
            // earlier draw left in this unit.
            Texture* texture = entry->texture.Get();
            (texture != nullptr ? *texture : *Texture2D::Black()).Bind(uniform.unit, halvesTextures);
            break;
        }
        case GL_SAMPLER_CUBE:
        {
            // The cast also gives null for a texture of another kind, which cannot serve a cube
            // sampler.
            auto* texture = dynamic_cast<TextureCube*>(entry->texture.Get());
            (texture != nullptr ? *texture : *GetBlackCube()).Bind(uniform.unit);
            break;
        }
        case GL_FLOAT:
            glUniform1f(uniform.location, value.x);
            break;
        case GL_FLOAT_VEC2:
            glUniform2fv(uniform.location, 1, &value.x);
            break;
        case GL_FLOAT_VEC3:
            glUniform3fv(uniform.location, 1, &value.x);
            break;
        case GL_FLOAT_VEC4:
            glUniform4fv(uniform.location, 1, &value.x);
            break;
        case GL_INT:
        case GL_BOOL:
            // Values are stored as floats, so an integer loses its fraction here: 2.9 becomes 2.
            glUniform1i(uniform.location, static_cast<GLint>(value.x));
            break;
        default:
            break;
        }
    }
}

} // namespace Engine
