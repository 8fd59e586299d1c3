/*
 * Joins a shader with values and keywords of its own, and builds such materials from JSON text or
 * from another material. The queue, the defaults and the pass count ask the shader through
 * GetShader(), which puts "Scene/Unlit" in place of one that is gone. Scale and offset of a
 * texture share one vector, so setting either reads the other first and writes both.
 */
#include "engine/graphics/Material.h"
#include "engine/core/Describe.h"
#include "engine/core/Json.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/graphics/PropertyConversion.h"
#include "engine/graphics/Texture.h"
#include "engine/scene/AssetReader.h"
#include "engine/scene/AssetSource.h"

namespace Engine
{

namespace
{

const AssetReader materialReader(typeid(Material),
                                 [](const std::string& name, std::string_view text) -> std::shared_ptr<Asset>
                                 { return Material::Parse(name, text); },
                                 {".mat"});

// "_MainTex" gives "_MainTex_ST": x and y hold the scale, z and w the offset.
PropertyId GetPlaceOf(PropertyId texture) // scale, then offset
{
    return PropertyId(texture.GetName() + "_ST");
}

} // namespace

Material::Material() : Material("Scene/Unlit") {}

Material::Material(Held<Shader> wanted) : shader(wanted ? std::move(wanted) : Shader::Find("Scene/Unlit")) {}

// The Asset part starts fresh, so the name is carried over by hand. The shader is copied as it is,
// even when it is gone; GetShader() then finds the replacement at first use.
Material::Material(const Material& other)
    : Asset(), ShaderValues(other), shader(other.shader), renderQueue(other.renderQueue)
{
    SetName(other.GetName());
}

// Only broken JSON or a missing shader name gives null. A texture that isn't found is logged and
// set all the same, and the rest of the material still loads.
std::shared_ptr<Material> Material::Parse(const std::string& name, std::string_view text)
{
    std::string error;
    const auto json = Json::Parse(text, &error);
    if (!json || !(*json)["shader"].IsText())
    {
        Log::Error(Concat("Material ", name, ": ", json ? "it names no shader" : error));
        return nullptr;
    }
    auto material = std::make_shared<Material>(Shader::Find((*json)["shader"].AsText()));
    material->SetName(name);
    // Any negative number leaves the queue to the shader, as GetRenderQueue() reads it.
    material->renderQueue = static_cast<int>((*json)["queue"].AsNumber(-1));
    for (const Json& keyword : (*json)["keywords"].Items())
    {
        material->SwitchKeyword(keyword.ToText(), true);
    }
    for (const auto& [key, value] : (*json)["values"].Members())
    {
        if (value.IsText())
        {
            const auto texture = AssetSource::Find<Texture>(value.AsText());
            if (!texture)
            {
                Log::Error(Concat("Material ", name, ": there is no texture ", value.AsText()));
            }
            material->SetTexture(key, texture);
            continue;
        }
        // Numbers and lists both end up as four floats: 0.3 becomes (0.3, 0, 0, 0) and [1, 0.5]
        // becomes (1, 0.5, 0, 0). Numbers after the fourth are ignored.
        Vector4 vector(value.IsArray() ? 0 : static_cast<float>(value.AsNumber()), 0, 0, 0);
        for (size_t i = 0; i < std::min<size_t>(value.Size(), 4); ++i)
        {
            vector[static_cast<int>(i)] = static_cast<float>(value.At(i).AsNumber());
        }
        material->SetVector(key, vector);
    }
    return material;
}

// Null is ignored and the former shader stays, which keeps GetShader() from having to replace it.
void Material::SetShader(Held<Shader> value)
{
    if (value)
    {
        shader = std::move(value);
    }
}

int Material::GetRenderQueue() const
{
    return renderQueue >= 0 ? renderQueue : GetShader()->GetRenderQueue();
}

// The replacement is stored, hence the mutable member: the search happens once, not at each call.
// The reference is to that member, so a later SetShader() changes what a caller still holds.
const Held<Shader>& Material::GetShader() const
{
    if (!shader) // unloaded with its bundle
    {
        shader = Shader::Find("Scene/Unlit");
    }
    return shader;
}

bool Material::Has(PropertyId id) const
{
    return Find(id) != nullptr;
}

const ShaderValues::Entry* Material::FindDefault(PropertyId id) const
{
    return GetShader()->FindDefault(id);
}

// With no place set yet the scale reads as 1, so a first offset of (0.5, 0) stores (1, 1, 0.5, 0).
void Material::SetTextureOffset(PropertyId texture, Vector2 offset)
{
    const Vector2 scale = GetTextureScale(texture);
    SetVector(GetPlaceOf(texture), {scale.x, scale.y, offset.x, offset.y});
}

Vector2 Material::GetTextureOffset(PropertyId texture) const
{
    const Vector4 place = GetVector(GetPlaceOf(texture));
    return {place.z, place.w};
}

void Material::SetTextureScale(PropertyId texture, Vector2 scale)
{
    const Vector2 offset = GetTextureOffset(texture);
    SetVector(GetPlaceOf(texture), {scale.x, scale.y, offset.x, offset.y});
}

// Looks for the entry itself to tell a missing place from one of zeros: a scale of 0 would draw
// the whole surface from a single point of the texture.
Vector2 Material::GetTextureScale(PropertyId texture) const
{
    const Entry* place = Find(GetPlaceOf(texture));
    return place != nullptr ? Vector2(place->vector.x, place->vector.y) : Vector2(1);
}

// Assigns the base part alone, so name, shader and queue stay as they are.
void Material::CopyValuesFrom(const Material& other)
{
    ShaderValues::operator=(other);
}

// Counts the first sub-shader only, so a shader must have at least one.
int Material::GetPassCount() const
{
    return static_cast<int>(GetShader()->GetSubShaders()[0].passes.size());
}

} // namespace Engine

DESCRIBE(Engine::Material, Engine::Asset)
{
    Constructor<Engine::Held<Engine::Shader>>();
    Static(
        "new", +[](const Engine::Material& other) { return std::make_shared<Engine::Material>(other); });
    Property("shader", &Self::GetShader, &Self::SetShader);
    // Reads the queue in effect, but writes the material's own. Writing back what was read
    // therefore fixes the shader's queue in this material.
    Property("renderQueue", &Self::GetRenderQueue, &Self::SetRenderQueue);
    Property("passCount", &Self::GetPassCount);
    Property(
        "color", +[](Self& self) { return self.GetColor("_Color"); },
        +[](Self& self, const Engine::Color& value) { self.SetColor("_Color", value); });
    Property(
        "mainTexture", +[](Self& self) { return self.GetTexture("_MainTex"); },
        +[](Self& self, const Engine::Held<Engine::Texture>& value) { self.SetTexture("_MainTex", value); });
    Property(
        "mainTextureOffset", +[](Self& self) { return self.GetTextureOffset("_MainTex"); },
        +[](Self& self, Engine::Vector2 value) { self.SetTextureOffset("_MainTex", value); });
    Property(
        "mainTextureScale", +[](Self& self) { return self.GetTextureScale("_MainTex"); },
        +[](Self& self, Engine::Vector2 value) { self.SetTextureScale("_MainTex", value); });
    Property(
        "shaderKeywords", &Self::GetKeywords,
        +[](Self& self, const std::vector<std::string>& names) { self.SetKeywords(names); });
    Method("HasProperty", &Self::Has);
    Method("SetFloat", &Self::SetFloat);
    Method("SetVector", &Self::SetVector);
    Method("SetColor", &Self::SetColor);
    Method("SetTexture", &Self::SetTexture);
    Method("SetTextureOffset", &Self::SetTextureOffset);
    Method("SetTextureScale", &Self::SetTextureScale);
    // Whole numbers are stored as floats, so SetInt and SetFloat write the same value. GetInt cuts
    // off the fraction: 2.9 reads as 2.
    Method(
        "SetInt",
        +[](Self& self, Engine::PropertyId id, int value) { self.SetFloat(id, static_cast<float>(value)); });
    Method("GetFloat", &Self::GetFloat);
    Method("GetVector", &Self::GetVector);
    Method("GetColor", &Self::GetColor);
    Method("GetTexture", &Self::GetTexture);
    Method(
        "GetInt", +[](Self& self, Engine::PropertyId id) { return static_cast<int>(self.GetFloat(id)); });
    Method(
        "EnableKeyword", +[](Self& self, std::string_view keyword) { self.SwitchKeyword(keyword, true); });
    Method(
        "DisableKeyword", +[](Self& self, std::string_view keyword) { self.SwitchKeyword(keyword, false); });
    Method("IsKeywordEnabled", &Self::IsKeywordOn);
    Method("CopyPropertiesFromMaterial", &Self::CopyValuesFrom);
}
