#pragma once

#include "engine/graphics/Shader.h"

namespace Engine
{

/// A shader with its values and keywords. A file of one has this form; a value's kind follows the shader's
/// property, a text is the path of a texture:
///
///     { "shader": "Scene/Lit", "keywords": ["GLOW"], "queue": 2100,
///       "values": { "_Color": [1, 0.5, 0.2, 1], "_MainTex": "pictures/crate", "_Gloss": 0.3 } }
class Material : public Asset, public ShaderValues
{
public:
    Material();
    explicit Material(Held<Shader> shader);
    explicit Material(const std::string& shaderName) : Material(Shader::Find(shaderName)) {}
    explicit Material(const Material& other);

    static std::shared_ptr<Material> Parse(const std::string& name, std::string_view text);

    /// Values and keywords stay.
    void SetShader(Held<Shader> value);
    /// Never null.
    const Held<Shader>& GetShader() const;

    /// The shader knows this property, or a value was set.
    bool Has(PropertyId id) const;
    void SetTextureOffset(PropertyId texture, Vector2 offset);
    Vector2 GetTextureOffset(PropertyId texture) const;
    void SetTextureScale(PropertyId texture, Vector2 scale);
    Vector2 GetTextureScale(PropertyId texture) const;
    /// All values and keywords, not the shader.
    void CopyValuesFrom(const Material& other);

    /// The shader's, unless set here (-1 takes it back).
    int GetRenderQueue() const;
    void SetRenderQueue(int value) { renderQueue = value; }
    int GetPassCount() const;

protected:
    const Entry* FindDefault(PropertyId id) const override;

private:
    mutable Held<Shader> shader;
    int renderQueue = -1;
};

} // namespace Engine
