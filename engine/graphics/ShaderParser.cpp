/*
 * Fills a Shader from its text, line by line. Lines that begin with @ are instructions that change
 * the shader's settings or choose which of its three code strings is open; the rest is appended to
 * the open one. An include runs the same loop on another file in the midst of the current one, so
 * file, line and the open string are shared state, not locals. Any mistake is thrown as an
 * exception that gathers line numbers on its way out.
 */
#include "engine/graphics/ShaderParser.h"
#include "engine/core/Text.h"
#include "engine/graphics/Texture2D.h"

namespace Engine
{

namespace
{

using Words = std::span<const std::string>;

// Compares whole words with regard to case; a word that is not in the list throws.
template <class T>
T Choose(const std::string& word, std::initializer_list<std::pair<std::string_view, T>> names)
{
    for (const auto& [name, value] : names)
    {
        if (name == word)
        {
            return value;
        }
    }
    throw std::runtime_error("unknown word \"" + word + "\"");
}

float ReadNumber(const std::string& word)
{
    const auto value = ParseFloat(word);
    return value ? *value : throw std::runtime_error("a number is wanted, not \"" + word + "\"");
}

const std::string& Get(Words words, size_t index)
{
    return index < words.size() ? words[index] : throw std::runtime_error("a word is missing");
}

Shader::State::Test ReadTest(const std::string& word)
{
    using Test = Shader::State::Test;
    return Choose<Test>(word, {{"never", Test::Never},
                               {"less", Test::Less},
                               {"equal", Test::Equal},
                               {"lessequal", Test::LessEqual},
                               {"greater", Test::Greater},
                               {"notequal", Test::NotEqual},
                               {"greaterequal", Test::GreaterEqual},
                               {"always", Test::Always}});
}

bool ReadSwitch(const std::string& word)
{
    return Choose<bool>(word, {{"on", true}, {"off", false}});
}

// A name in brackets leaves the choice to the material: "[_Src]" gives the property _Src, with 1
// as the number. Any other word gives its index in the list, which therefore must keep its order:
// "srcalpha" is 5.
Shader::BlendFactor ReadFactor(const std::string& word)
{
    if (word.size() > 2 && word.front() == '[' && word.back() == ']')
    {
        return {1, PropertyId(std::string_view(word).substr(1, word.size() - 2))};
    }
    constexpr std::string_view names[] = {"zero",       "one",         "dstcolor",   "srccolor",
                                          "1-dstcolor", "srcalpha",    "1-srccolor", "dstalpha",
                                          "1-dstalpha", "srcsaturate", "1-srcalpha"};
    const auto found = std::find(std::begin(names), std::end(names), word);
    if (found == std::end(names))
    {
        throw std::runtime_error("unknown blend factor \"" + word + "\"");
    }
    return {static_cast<int>(found - std::begin(names)), {}};
}

} // namespace

void ShaderParser::Parse(std::string_view text, const Shader::Source& source)
{
    line = 0;
    while (!text.empty())
    {
        ++line;
        // Without a line break the rest of the text is the last line; a break at the very end does
        // not give a further empty one.
        const size_t end = text.find('\n');
        const std::string_view next = text.substr(0, end);
        text = end == std::string_view::npos ? std::string_view() : text.substr(end + 1);
        try
        {
            ReadLine(next, source);
        }
        catch (const std::exception& error)
        {
            throw std::runtime_error(Concat("line ", line, ": ", error.what()));
        }
    }
}

void ShaderParser::ReadLine(std::string_view text, const Shader::Source& source)
{
    if (text.empty() || text.front() != '@')
    {
        // Empty lines are taken too, so that the numbers counted on from the last #line stay
        // right.
        if (code != nullptr)
        {
            // The compiler then names the line as it is in the file.
            *code += isNextLine ? ""
                                : Concat("#line ", file * LinesOfFile + line, " // ",
                                         files[static_cast<size_t>(file)], "\n");
            isNextLine = true;
            code->append(text);
            code->push_back('\n');
        }
        return; // before the code: a remark
    }
    // An instruction leaves no line in the code, so the next line of code needs a #line of its
    // own.
    isNextLine = false;
    std::vector<std::string> words;
    for (const std::string& word : Split(Trim(text.substr(1)), ' '))
    {
        // Several spaces in a row give empty words, which would shift the arguments.
        if (!word.empty())
        {
            words.push_back(word);
        }
    }
    const std::string name = Get(words, 0);
    const Words rest = Words(words).subspan(1);
    if (name != "include")
    {
        Read(name, rest);
        return;
    }
    const std::string& included = Get(rest, 0);
    const auto content = source ? source(included) : std::nullopt;
    if (!content)
    {
        throw std::runtime_error("there is no " + included);
    }
    // The count is never lowered, so it limits a shader to 20 includes in all, and a file that
    // includes itself ends here as well.
    if (++includes > 20)
    {
        throw std::runtime_error("files that include each other");
    }
    // The index that the new file is about to get in files. The open code string is not saved:
    // included code goes on in it, and a section that the included file opens stays open
    // afterwards.
    const int outerFile = std::exchange(file, static_cast<int>(files.size()));
    const int outerLine = line;
    files.push_back(included);
    try
    {
        Parse(*content, source);
    }
    catch (const std::exception& error)
    {
        line = outerLine;
        throw std::runtime_error(Concat(included, ", ", error.what()));
    }
    file = outerFile;
    line = outerLine;
    // The included file has left its own numbering in the code, so the outer file has to state its
    // line again.
    isNextLine = false;
}

Shader::SubShader& ShaderParser::GetSubShader()
{
    if (shader.subShaders.empty())
    {
        shader.subShaders.emplace_back();
    }
    return shader.subShaders.back();
}

// Before the first pass of a sub-shader, settings go to firstState, which each of its passes
// starts from; after that they change the latest pass alone. Asking for the state also creates the
// first sub-shader if there is none yet.
Shader::State& ShaderParser::GetState()
{
    auto& passes = GetSubShader().passes;
    return passes.empty() ? firstState : passes.back().state;
}

void ShaderParser::Read(const std::string& word, Words words)
{
    Shader::State& state = GetState();
    if (word == "common" || word == "vertex" || word == "fragment")
    {
        code = word == "common" ? &shader.common : word == "vertex" ? &shader.vertex : &shader.fragment;
    }
    else if (word == "queue")
    {
        shader.renderQueue = static_cast<int>(ReadNumber(Get(words, 0)));
    }
    else if (word == "property")
    {
        ReadProperty(words);
    }
    else if (word == "keywords")
    {
        for (const std::string& keyword : words)
        {
            // Both lists grow together, since GetProgram uses one index for the name, the number
            // and the bit of its 64-bit key.
            shader.keywords.push_back(keyword);
            shader.keywordNumbers.push_back(ShaderValues::GetKeywordNumber(keyword));
        }
        if (shader.keywords.size() > 64)
        {
            throw std::runtime_error("more than 64 keywords");
        }
    }
    else if (word == "subshader")
    {
        // The first one may be announced or not.
        if (!shader.subShaders.empty() && !shader.subShaders.back().passes.empty())
        {
            shader.subShaders.emplace_back();
            firstState = {};
        }
    }
    else if (word == "tag")
    {
        GetSubShader().tags.emplace_back(Get(words, 0), Get(words, 1));
    }
    else if (word == "pass")
    {
        Shader::Pass pass;
        pass.state = firstState;
        for (size_t i = 0; i < words.size(); ++i)
        {
            if (i == 0)
            {
                pass.name = words[0];
                continue;
            }
            // "@pass lit SHADOWS LIGHTS=4" names the pass lit and gives "#define SHADOWS 1" and
            // "#define LIGHTS 4".
            pass.defines += "#define " + Replace(words[i], "=", " ") +
                            (words[i].find('=') == std::string::npos ? " 1\n" : "\n");
        }
        GetSubShader().passes.push_back(std::move(pass));
    }
    else if (word == "cull")
    {
        using Cull = Shader::State::Cull;
        state.cull =
            Choose<Cull>(Get(words, 0), {{"off", Cull::Off}, {"front", Cull::Front}, {"back", Cull::Back}});
    }
    else if (word == "depthtest")
    {
        state.depthTest = ReadTest(Get(words, 0));
    }
    else if (word == "depthwrite")
    {
        state.writesDepth = ReadSwitch(Get(words, 0));
    }
    else if (word == "halvings")
    {
        state.halvesTextures = ReadSwitch(Get(words, 0));
    }
    else if (word == "depthoffset")
    {
        state.depthOffset = ReadNumber(Get(words, 0));
    }
    else if (word == "blend")
    {
        ReadBlend(words);
    }
    else if (word == "colormask")
    {
        const std::string& channels = Get(words, 0);
        state.colorMask = 0;
        // Each letter sets the bit of its place in "rgba": "rgb" gives 1 + 2 + 4 = 7, "none"
        // leaves 0.
        for (size_t i = 0; i < 4 && channels != "none"; ++i)
        {
            if (channels.find("rgba"[i]) != std::string::npos)
            {
                state.colorMask = static_cast<uint8_t>(state.colorMask | 1 << i);
            }
        }
    }
    else if (word == "stencil") // "stencil 1 equal", "stencil 1 write"
    {
        state.stencil = static_cast<uint8_t>(ReadNumber(Get(words, 0)));
        state.writesStencil = Get(words, 1) == "write";
        // Writing happens whatever value is there, so it goes with the test that always passes;
        // any other second word has to name a test.
        state.stencilTest = state.writesStencil ? Shader::State::Test::Always : ReadTest(words[1]);
    }
    else
    {
        throw std::runtime_error("unknown instruction \"@" + word + "\"");
    }
}

void ShaderParser::ReadProperty(Words words)
{
    const std::string& kind = Get(words, 0);
    ShaderValues::Entry entry;
    entry.id = PropertyId(Get(words, 1)).GetNumber();
    if (kind == "texture")
    {
        const std::string color = words.size() > 2 ? words[2] : "white";
        entry.texture = Choose<Held<Texture>>(color, {{"white", Texture2D::White()},
                                                      {"black", Texture2D::Black()},
                                                      {"flat", Texture2D::Flat()},
                                                      {"none", nullptr}});
        // The shader's default for a texture's place leaves it unscaled and unmoved, for materials
        // that set none. It is added under the texture's name with _ST, so files need not declare
        // it.
        ShaderValues::Entry place; // where in the texture: scale, then offset
        place.id = PropertyId(words[1] + "_ST").GetNumber();
        place.vector = {1, 1, 0, 0};
        shader.defaults.push_back(place);
    }
    else
    {
        // A float fills x alone; vectors and colors need all four numbers, and a missing one
        // throws.
        const size_t count = Choose<size_t>(kind, {{"float", 1}, {"vector", 4}, {"color", 4}});
        for (size_t i = 0; i < count; ++i)
        {
            entry.vector[static_cast<int>(i)] = ReadNumber(Get(words, i + 2));
        }
    }
    shader.defaults.push_back(entry);
}

void ShaderParser::ReadBlend(Words words)
{
    Shader::State& state = GetState();
    state.blends = Get(words, 0) != "off";
    if (state.blends)
    {
        for (size_t i = 0; i < 4; ++i)
        {
            // Two factors serve for color and alpha alike: "one 1-srcalpha" is read as 1, 10, 1,
            // 10. With more than two words all four are needed, so three throw.
            state.blend[i] = ReadFactor(Get(words, words.size() > 2 ? i : i % 2));
        }
    }
}

} // namespace Engine
