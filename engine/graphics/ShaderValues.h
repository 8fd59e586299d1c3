#pragma once

#include "engine/core/Asset.h"

namespace Engine
{

class Texture;

/// The number of a shader property's name: the same for the whole run, from 1 on. 0 names nothing.
/// Everything that takes one takes the name too; keep the number where it happens each frame.
class PropertyId
{
public:
    constexpr PropertyId() = default;
    constexpr PropertyId(int number) : number(number) {}
    PropertyId(std::string_view name);
    PropertyId(const char* name) : PropertyId(std::string_view(name)) {}
    PropertyId(const std::string& name) : PropertyId(std::string_view(name)) {}

    int GetNumber() const { return number; }
    const std::string& GetName() const;
    friend bool operator==(PropertyId, PropertyId) = default;

private:
    int number = 0;
};

/// Values and keywords that shaders read: those of a material, or the ones that all shaders share
/// (Graphics::Globals()). All values can be read back.
class ShaderValues
{
public:
    void SetFloat(PropertyId id, float value);
    void SetVector(PropertyId id, const Vector4& value);
    void SetColor(PropertyId id, const Color& value);
    void SetTexture(PropertyId id, const Held<Texture>& value);

    // What was never set reads as zero or none.
    float GetFloat(PropertyId id) const;
    Vector4 GetVector(PropertyId id) const;
    Color GetColor(PropertyId id) const;
    Held<Texture> GetTexture(PropertyId id) const;

    void SwitchKeyword(std::string_view keyword, bool on);
    bool IsKeywordOn(std::string_view keyword) const;
    std::vector<std::string> GetKeywords() const;
    void SetKeywords(std::span<const std::string> names);
    void Clear(); // values and keywords

    struct Entry
    {
        int id = 0;
        Vector4 vector;
        Held<Texture> texture;
    };
    /// Null when it was never set here.
    const Entry* FindOwn(PropertyId id) const;
    /// What was set here, else the shader's default.
    const Entry* Find(PropertyId id) const;
    const std::vector<int>& GetKeywordNumbers() const { return keywords; } // sorted
    /// Another one, in the whole run, after each change of a value or keyword.
    uint64_t GetValueVersion() const { return valueVersion; }
    static int GetKeywordNumber(std::string_view keyword);

protected:
    ~ShaderValues() = default;
    virtual const Entry* FindDefault(PropertyId) const { return nullptr; }
    Entry& Make(PropertyId id);

    std::vector<Entry> entries; // by id
    std::vector<int> keywords;
    uint64_t valueVersion = ++lastVersion;
    static inline uint64_t lastVersion = 0;
};

} // namespace Engine
