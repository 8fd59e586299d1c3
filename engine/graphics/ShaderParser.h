#pragma once

#include "engine/graphics/Shader.h"

namespace Engine
{

/// Reads the text of a shader file; docs/graphics.md describes the form.
class ShaderParser
{
public:
    explicit ShaderParser(Shader& shader) : shader(shader), files{shader.GetName() + ".shader"} {}

    /// "#line 20007 // Light.glsl" in the code is line 7 of that file, the third: not every compiler keeps a
    /// file's own number.
    static constexpr int LinesOfFile = 10000;

    /// Throws std::runtime_error that names the line.
    void Parse(std::string_view text, const Shader::Source& source);

private:
    void ReadLine(std::string_view text, const Shader::Source& source);
    void Read(const std::string& word, std::span<const std::string> words);
    void ReadProperty(std::span<const std::string> words);
    void ReadBlend(std::span<const std::string> words);
    Shader::State& GetState();
    Shader::SubShader& GetSubShader();

    Shader& shader;
    Shader::State firstState; // what stands before the first pass holds for all passes of its sub-shader
    std::string* code = nullptr;
    int includes = 0;
    std::vector<std::string> files; // that were read, the shader's own first
    int file = 0;                   // of them, that is being read
    int line = 0;
    bool isNextLine = false; // of the code that was taken last
};

} // namespace Engine
