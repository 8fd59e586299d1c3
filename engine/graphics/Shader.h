#pragma once

#include "engine/graphics/ShaderValues.h"

namespace Engine
{

class ShaderProgram;

/// A shader file: what is drawn with which state, as variants of one source that are compiled when first
/// needed. docs/graphics.md describes the form.
class Shader : public Asset
{
public:
    Shader();
    ~Shader() override;

    /// By name, which is its path below the shaders' folder. One that is missing or broken gives a stand-in
    /// of that name that draws in magenta, and the reason is logged once: never null.
    static Held<Shader> Find(const std::string& name);
    static Held<Shader> Parse(const std::string& name, std::string_view text);

    /// Where shader texts and the files that they include come from ("Ui/Sprite.shader").
    using Source = std::function<std::optional<std::string>(const std::string& path)>;
    static void SetSource(Source source);

    /// Above 2500 it is drawn with the transparent objects: far ones first, after the sky.
    int GetRenderQueue() const { return renderQueue; }
    bool IsStandIn() const { return isStandIn; }
    bool Has(PropertyId id) const { return FindDefault(id) != nullptr; }

    /// 0 zero, 1 one, and so on: the order of the names in docs/graphics.md.
    struct BlendFactor
    {
        int number = 1;
        PropertyId property; // when set, the material's value of it is the number
    };
    struct State
    {
        enum class Cull : uint8_t
        {
            Off,
            Front,
            Back
        };
        enum class Test : uint8_t // of depth and stencil
        {
            Never,
            Less,
            Equal,
            LessEqual,
            Greater,
            NotEqual,
            GreaterEqual,
            Always
        };
        Cull cull = Cull::Back;
        Test depthTest = Test::LessEqual;
        bool writesDepth = true;
        uint8_t colorMask = 15; // 1 red, 2 green, 4 blue, 8 alpha
        bool blends = false;
        std::array<BlendFactor, 4> blend; // source, destination; the same for alpha
        float depthOffset = 0;
        Test stencilTest = Test::Always;
        uint8_t stencil = 0;
        bool writesStencil = false;
        bool halvesTextures = true; // where they are shown small
    };
    struct Pass
    {
        std::string name;
        std::string defines;
        State state;
        std::unordered_map<uint64_t, std::shared_ptr<ShaderProgram>> variants;
    };
    struct SubShader
    {
        std::vector<std::pair<std::string, std::string>> tags;
        std::vector<Pass> passes;

        const std::string* FindTag(std::string_view tag) const;
    };
    std::vector<SubShader>& GetSubShaders() { return subShaders; }

    /// The variant for the material's keywords and those of all shaders. Needs an open display.
    ShaderProgram& GetProgram(Pass& pass, const ShaderValues& material);
    const ShaderValues::Entry* FindDefault(PropertyId id) const;

private:
    friend class ShaderParser;

    std::vector<SubShader> subShaders;
    std::vector<ShaderValues::Entry> defaults;
    std::vector<std::string> keywords; // those that the source knows: at most 64
    std::vector<int> keywordNumbers;
    std::string common;
    std::string vertex;
    std::string fragment;
    int renderQueue = 2000;
    bool isStandIn = false;
};

} // namespace Engine
