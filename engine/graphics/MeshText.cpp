#include "engine/graphics/MeshText.h"
#include "engine/core/Json.h"
#include "engine/core/Numbers.h"

#include <rapidjson/reader.h>

namespace Engine
{

namespace
{

class Reader : public rapidjson::BaseReaderHandler<rapidjson::UTF8<>, Reader>
{
public:
    explicit Reader(MeshText& mesh) : mesh(mesh) {}

    bool Default() { return false; } // nothing else stands in a mesh
    /// To have the reader itself make exact numbers takes longer than all the rest.
    bool RawNumber(const char* text, rapidjson::SizeType length, bool)
    {
        const auto number = numbers != nullptr ? ParseDouble({text, length}) : std::nullopt;
        if (number)
        {
            numbers->push_back(*number);
        }
        return number.has_value();
    }

    bool Key(const char* text, rapidjson::SizeType length, bool)
    {
        const std::string_view name(text, length);
        if (objects == 1)
        {
            isBones = name == "bones";
            list = isBones ? nullptr : &mesh.lists[std::string(name)];
            numbers = isBones ? nullptr : &list->numbers;
            return true;
        }
        numbers = name == "position" ? &mesh.positions : name == "rotation" ? &mesh.rotations : nullptr;
        return numbers != nullptr || name == "name";
    }
    bool String(const char* text, rapidjson::SizeType length, bool)
    {
        const bool isName = objects == 2 && numbers == nullptr;
        if (isName)
        {
            mesh.bones.back().assign(text, length);
        }
        return isName;
    }

    bool StartObject()
    {
        if (++objects == 2 && isBones)
        {
            mesh.bones.emplace_back();
            return true;
        }
        return objects == 1;
    }
    bool EndObject(rapidjson::SizeType)
    {
        if (--objects == 1)
        {
            mesh.positions.resize(mesh.bones.size() * 3); // what isn't said is 0
            mesh.rotations.resize(mesh.bones.size() * 3);
        }
        return true;
    }
    bool StartArray() { return objects > 0 && ++arrays <= 2; }
    bool EndArray(rapidjson::SizeType)
    {
        if (--arrays == 1 && list != nullptr)
        {
            list->ends.push_back(list->numbers.size());
        }
        return true;
    }

private:
    MeshText& mesh;
    MeshText::List* list = nullptr;
    std::vector<double>* numbers = nullptr;
    int objects = 0; // that are open
    int arrays = 0;
    bool isBones = false;
};

} // namespace

std::span<const double> MeshText::List::At(size_t index) const
{
    const size_t begin = index == 0 ? 0 : ends[index - 1];
    return std::span(numbers).subspan(begin, ends[index] - begin);
}

std::optional<MeshText> MeshText::Read(std::string_view text, std::string& error)
{
    MeshText mesh;
    Reader handler(mesh);
    rapidjson::MemoryStream bytes(text.data(), text.size());
    rapidjson::EncodedInputStream<rapidjson::UTF8<>, rapidjson::MemoryStream> stream(bytes);
    if (rapidjson::Reader().Parse<rapidjson::kParseNumbersAsStringsFlag>(stream, handler))
    {
        return mesh;
    }
    error.clear();
    if (Json::Parse(text, &error)) // which tells where a slip is
    {
        error = "a mesh has lists of numbers, and bones with a name, a position and a rotation";
    }
    return std::nullopt;
}

const MeshText::List& MeshText::Get(std::string_view name) const
{
    static const List none;
    const auto found = lists.find(name);
    return found != lists.end() ? found->second : none;
}

} // namespace Engine
