/*
 * Turns the names of shader properties and keywords into small numbers and keeps what is set under
 * them in vectors sorted by number, so that each lookup is a binary search. The setters go through
 * Make, which finds or inserts the entry and takes a new version; the getters go through Find,
 * which asks FindDefault when nothing was set here. The two name tables and the version counter
 * are shared by the whole process, and nothing here locks them.
 */
#include "engine/graphics/ShaderValues.h"
#include "engine/graphics/Texture.h"

namespace Engine
{

namespace
{

/// Texts with the numbers that they got in this run, from 1 on.
struct Names
{
    struct Hash
    {
        using is_transparent = void;
        size_t operator()(std::string_view text) const { return std::hash<std::string_view>()(text); }
    };
    // The transparent hash and comparison let find take a string_view without building a string.
    std::unordered_map<std::string, int, Hash, std::equal_to<>> numbers;
    // The first text fills place 0, so that a number is also the index of its text. A deque keeps
    // references to its elements when it grows at the end, and GetName hands such references out.
    std::deque<std::string> texts{""};

    int Get(std::string_view text)
    {
        const auto place = numbers.find(text); // each frame: no text is made for it
        if (place != numbers.end())
        {
            return place->second;
        }
        texts.emplace_back(text);
        // The first new text makes the size 2 and so gets number 1.
        return numbers[texts.back()] = static_cast<int>(texts.size()) - 1;
    }
};

Names& GetProperties()
{
    static Names names;
    return names;
}

Names& GetKeywordNames()
{
    static Names names;
    return names;
}

} // namespace

PropertyId::PropertyId(std::string_view name) : number(GetProperties().Get(name)) {}

const std::string& PropertyId::GetName() const
{
    const auto& texts = GetProperties().texts;
    // A number that was never given out, negative ones included, reads as text 0.
    return texts[number > 0 && static_cast<size_t>(number) < texts.size() ? static_cast<size_t>(number) : 0];
}

int ShaderValues::GetKeywordNumber(std::string_view keyword)
{
    return GetKeywordNames().Get(keyword);
}

ShaderValues::Entry& ShaderValues::Make(PropertyId id)
{
    // The version moves even if the caller then writes the value that was there already.
    valueVersion = ++lastVersion;
    const int number = id.GetNumber();
    auto place = std::lower_bound(entries.begin(), entries.end(), number,
                                  [](const Entry& entry, int wanted) { return entry.id < wanted; });
    if (place == entries.end() || place->id != number)
    {
        // The new entry has a zero vector and no texture. Inserting may move the others, so the
        // returned reference holds only until the next Make.
        place = entries.insert(place, Entry{number, {}, {}});
    }
    return *place;
}

const ShaderValues::Entry* ShaderValues::Find(PropertyId id) const
{
    const Entry* own = FindOwn(id);
    // An entry is taken whole: one made here hides the default's vector and texture together.
    return own != nullptr ? own : FindDefault(id);
}

const ShaderValues::Entry* ShaderValues::FindOwn(PropertyId id) const
{
    const auto place = std::lower_bound(entries.begin(), entries.end(), id.GetNumber(),
                                        [](const Entry& entry, int wanted) { return entry.id < wanted; });
    return place != entries.end() && place->id == id.GetNumber() ? &*place : nullptr;
}

void ShaderValues::SetFloat(PropertyId id, float value)
{
    // A float is the x of a vector, which is where GetFloat reads it; y, z and w become zero.
    Make(id).vector = {value, 0, 0, 0};
}

void ShaderValues::SetVector(PropertyId id, const Vector4& value)
{
    Make(id).vector = value;
}

void ShaderValues::SetColor(PropertyId id, const Color& value)
{
    Make(id).vector = {value.r, value.g, value.b, value.a};
}

void ShaderValues::SetTexture(PropertyId id, const Held<Texture>& value)
{
    Make(id).texture = value;
}

float ShaderValues::GetFloat(PropertyId id) const
{
    return GetVector(id).x;
}

Vector4 ShaderValues::GetVector(PropertyId id) const
{
    const Entry* entry = Find(id);
    return entry != nullptr ? entry->vector : Vector4(0);
}

Color ShaderValues::GetColor(PropertyId id) const
{
    const Vector4 value = GetVector(id);
    return {value.x, value.y, value.z, value.w};
}

Held<Texture> ShaderValues::GetTexture(PropertyId id) const
{
    const Entry* entry = Find(id);
    return entry != nullptr ? entry->texture : nullptr;
}

void ShaderValues::SwitchKeyword(std::string_view keyword, bool on)
{
    const int number = GetKeywordNumber(keyword);
    const auto place = std::lower_bound(keywords.begin(), keywords.end(), number);
    const bool isOn = place != keywords.end() && *place == number;
    // Unlike the value setters, a switch that changes nothing keeps the version.
    if (isOn == on)
    {
        return;
    }
    if (on)
    {
        keywords.insert(place, number);
    }
    else
    {
        keywords.erase(place);
    }
    valueVersion = ++lastVersion;
}

bool ShaderValues::IsKeywordOn(std::string_view keyword) const
{
    // Asking about an unknown keyword gives it a number too.
    return std::binary_search(keywords.begin(), keywords.end(), GetKeywordNumber(keyword));
}

std::vector<std::string> ShaderValues::GetKeywords() const
{
    std::vector<std::string> names;
    for (const int number : keywords)
    {
        // The order is that in which the keywords were first numbered, not the alphabet's.
        names.push_back(GetKeywordNames().texts[static_cast<size_t>(number)]);
    }
    return names;
}

void ShaderValues::SetKeywords(std::span<const std::string> names)
{
    keywords.clear();
    // Clearing goes past SwitchKeyword, so the version must move here, or an empty list would go
    // unnoticed. Clear relies on this for its values as well.
    valueVersion = ++lastVersion;
    for (const std::string& name : names)
    {
        SwitchKeyword(name, true);
    }
}

void ShaderValues::Clear()
{
    entries.clear();
    SetKeywords({});
}

} // namespace Engine
