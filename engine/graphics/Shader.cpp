#include "engine/graphics/Shader.h"
#include "engine/core/Describe.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/ShaderParser.h"
#include "engine/graphics/ShaderProgram.h"
#include "engine/graphics/SoftwareDriver.h"
#include "engine/scene/AssetReader.h"

namespace Engine
{

namespace
{

// It includes nothing and has no keywords, so it can be parsed without a source and has a single
// variant, under key 0.
constexpr const char* StandIn = R"(
@pass magenta
@vertex
void main() { gl_Position = worldToClip * objectToWorld * vec4(position, 1); }
@fragment
void main() { result = vec4(1, 0, 1, 1); }
)";

const AssetReader shaderReader(typeid(Shader),
                               [](const std::string& name, std::string_view text) -> std::shared_ptr<Asset>
                               { return Shader::Parse(name, text).Share(); },
                               {".shader"});

Shader::Source& GetSource()
{
    static Shader::Source source;
    return source;
}

std::unordered_map<std::string, Held<Shader>>& GetShaders()
{
    static std::unordered_map<std::string, Held<Shader>> shaders;
    return shaders;
}

} // namespace

Shader::Shader() = default;
Shader::~Shader() = default;

const std::string* Shader::SubShader::FindTag(std::string_view tag) const
{
    const auto found =
        std::find_if(tags.begin(), tags.end(), [tag](const auto& pair) { return pair.first == tag; });
    return found != tags.end() ? &found->second : nullptr;
}

Held<Shader> Shader::Find(const std::string& name)
{
    Held<Shader>& shader = GetShaders()[name];
    if (!shader)
    {
        const std::string file = name + ".shader";
        const auto text = GetSource() ? GetSource()(file) : std::nullopt;
        if (!text)
        {
            Log::Error(Concat("There is no shader ", name));
        }
        shader = Parse(name, text.value_or(StandIn));
        shader->isStandIn |= !text;
    }
    return shader;
}

Held<Shader> Shader::Parse(const std::string& name, std::string_view text)
{
    auto shader = MakeAsset<Shader>(name);
    try
    {
        ShaderParser(*shader).Parse(text, GetSource());
        const auto& subShaders = shader->subShaders;
        if (subShaders.empty() || std::any_of(subShaders.begin(), subShaders.end(),
                                              [](const SubShader& each) { return each.passes.empty(); }))
        {
            throw std::runtime_error("no pass");
        }
    }
    catch (const std::exception& error)
    {
        Log::Error(Concat("Shader ", name, ": ", error.what()));
        // The failed attempt may be half filled, so a new shader is begun instead of parsing into
        // the old one.
        shader = MakeAsset<Shader>(name);
        ShaderParser(*shader).Parse(StandIn, nullptr);
        shader->isStandIn = true;
    }
    // FindDefault searches by halves and relies on this order.
    std::sort(shader->defaults.begin(), shader->defaults.end(),
              [](const auto& a, const auto& b) { return a.id < b.id; });
    return shader;
}

void Shader::SetSource(Source source)
{
    GetSource() = std::move(source);
    // The next Find reads from the new source; shaders that are still held elsewhere live on as
    // they were.
    GetShaders().clear();
}

const ShaderValues::Entry* Shader::FindDefault(PropertyId id) const
{
    const auto place = std::lower_bound(defaults.begin(), defaults.end(), id.GetNumber(),
                                        [](const auto& entry, int wanted) { return entry.id < wanted; });
    return place != defaults.end() && place->id == id.GetNumber() ? &*place : nullptr;
}

// Bit i of the key stands for keyword i of this shader, on if the material or the globals switch
// it on. With keywords A, B, C and only A and C on, the key is 1 + 4 = 5. Keywords that the shader
// does not list leave the key alone and cause no further variants. Both number lists have to be
// sorted for the binary search.
ShaderProgram& Shader::GetProgram(Pass& pass, const ShaderValues& material)
{
    uint64_t key = 0;
    const auto& own = material.GetKeywordNumbers();
    const auto& shared = Graphics::Globals().GetKeywordNumbers();
    for (size_t i = 0; i < keywordNumbers.size(); ++i)
    {
        if (std::binary_search(own.begin(), own.end(), keywordNumbers[i]) ||
            std::binary_search(shared.begin(), shared.end(), keywordNumbers[i]))
        {
            key |= uint64_t(1) << i;
        }
    }
    std::shared_ptr<ShaderProgram>& program = pass.variants[key];
    // A program made for an earlier device is of no use on the present one and is built anew in
    // the same slot.
    if (!program || !program->IsCurrent())
    {
        std::string defines = pass.defines;
        for (size_t i = 0; i < keywords.size(); ++i)
        {
            defines += (key >> i & 1) != 0 ? "#define " + keywords[i] + " 1\n" : "";
        }
        const bool isSolid = pass.state.writesDepth; // these are never drawn row by row
        program = std::make_shared<ShaderProgram>(
            GetName(), defines, isSolid ? common : SoftwareDriver::KeepColorsWhole(common), vertex, fragment);
        if (!program->IsUsable())
        {
            static const Held<Shader> standIn = Parse("StandIn", StandIn);
            standIn->GetProgram(standIn->subShaders[0].passes[0], material);
            program = standIn->subShaders[0].passes[0].variants.begin()->second;
        }
    }
    return *program;
}

} // namespace Engine

DESCRIBE(Engine::Shader, Engine::Asset)
{
    Static("Find", &Self::Find);
    Property("renderQueue", &Self::GetRenderQueue);
    Static(
        "PropertyToID", +[](std::string_view name) { return Engine::PropertyId(name).GetNumber(); });
    Static(
        "EnableKeyword",
        +[](std::string_view keyword) { Engine::Graphics::Globals().SwitchKeyword(keyword, true); });
    Static(
        "DisableKeyword",
        +[](std::string_view keyword) { Engine::Graphics::Globals().SwitchKeyword(keyword, false); });
}
