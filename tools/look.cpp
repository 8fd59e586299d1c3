/*
 * Shows one scene from a content folder, in a window or without one, and can save what it looks
 * like. Read turns the arguments into Options; Show opens the display, loads the scene and then
 * runs a loop of input, one world step of 1/50 s and drawing. The scene is there only after the
 * first step, so AddPicture and the skill preview are set up at that point. Exit codes are 0 for
 * success, 1 when nothing could be shown or saved, and 2 for wrong arguments.
 */
#include "client/render/looks/LumoMaterialConsole.h"
#include "client/render/pipeline/LumoplayRenderMasterControlAgent.h"
#include "client/render/pipeline/LumoplayV6LightingControl_ART.h"
#include "client/render/pipeline/SceneRenderParams.h"
#include "engine/core/Class.h"
#include "engine/core/Clock.h"
#include "engine/core/Log.h"
#include "engine/core/Numbers.h"
#include "engine/core/Text.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Desktop.h"
#include "engine/graphics/Display.h"
#include "engine/input/Input.h"
#include "engine/input/WindowInput.h"
#include "engine/scene/Node.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/World.h"
#include "tools/look/SkillPreview.h"
#include "tools/look/SourceContent.h"

#include <SDL.h>

#include <cstdio>

using namespace Engine;

namespace
{

constexpr const char* usage =
    "usage: look CONTENT SCENE [options]: shows a scene as it is in the content folder\n"
    "  --window              until it is closed, or for the frames asked for\n"
    "  --size WIDTHxHEIGHT   (1280x720)\n"
    "  --frames N            of 1/50 s (60)\n"
    "  --picture FILE        the last frame as PNG\n"
    "  --light PART          one part of the light alone: DiffuseColor, DirectLight, ... "
    "(LumoShadingDebugMode)\n"
    "  --grab FILE           a frame in the size that the scene's camera names, as PNG\n"
    "  --skill ID            a hero who has it performs it, every three seconds, at another one\n"
    "  --finger X,Y[,X,Y]    taps there, or drags from there to there; pixels from the\n"
    "                        lower left, any number of times, one after the other\n";

struct Options
{
    std::string content;
    std::string scene;
    std::string picture;
    std::string light;
    std::string grab;
    // Two or four numbers each; Read lets no other count in, and MoveFingers relies on that.
    std::vector<std::vector<float>> fingers;
    // 0 means none, which is also what an unreadable number gives.
    int skill = 0;
    int width = 1280;
    int height = 720;
    // 0 means not asked for: 60 frames without a window, no end with one.
    int frames = 0;
    bool isWindow = false;
};

// A part that is no number stays as 0 instead of being dropped, so the count still fits:
// "1280xabc" gives 1280 and 0, and Read raises the height to 16.
std::vector<float> ReadNumbers(const std::string& text, char separator)
{
    std::vector<float> numbers;
    for (const std::string& part : Split(text, separator))
    {
        numbers.push_back(ParseFloat(part).value_or(0));
    }
    return numbers;
}

bool Read(int argc, char** argv, Options& options)
{
    if (argc < 3)
    {
        return false;
    }
    options.content = argv[1];
    options.scene = argv[2];
    for (int i = 3; i < argc; ++i)
    {
        const std::string_view name = argv[i];
        if (name == "--window")
        {
            options.isWindow = true;
            continue;
        }
        // All options from here on need a value, so one that stands last without it is an error.
        // So is a size or finger with the wrong count of numbers, which falls through to the last
        // branch.
        if (++i == argc)
        {
            return false;
        }
        const std::string value = argv[i];
        const auto numbers = ReadNumbers(value, name == "--size" ? 'x' : ',');
        if (name == "--size" && numbers.size() == 2)
        {
            options.width = std::clamp(static_cast<int>(numbers[0]), 16, 8192);
            options.height = std::clamp(static_cast<int>(numbers[1]), 16, 8192);
        }
        else if (name == "--frames")
        {
            // At least 1, because 0 has its own meaning in Options.
            options.frames = std::max(ParseInt(value).value_or(1), 1);
        }
        else if (name == "--skill")
        {
            options.skill = ParseInt(value).value_or(0);
        }
        else if (name == "--picture")
        {
            options.picture = value;
        }
        else if (name == "--light" || name == "--grab")
        {
            (name == "--light" ? options.light : options.grab) = value;
        }
        else if (name == "--finger" && (numbers.size() == 2 || numbers.size() == 4))
        {
            options.fingers.push_back(numbers);
        }
        else
        {
            return false;
        }
    }
    return true;
}

/// In the game the first scene's camera draws all others. Here the scene's own does, or one at the place
/// where the game's would stand.
void AddPicture(const Options& options)
{
    Camera* camera = Camera::GetMain();
    if (camera == nullptr)
    {
        Node& eye = Node::Create("camera_main");
        if (const Node* place = Node::Find("camera_cutscenes"))
        {
            eye.SetPosition(place->GetPosition());
            eye.SetRotation(place->GetRotation());
        }
        camera = &eye.Add<Camera>();
    }
    Node& eye = camera->GetNode();
    // The node is off while both components are added, so that they wake together and neither
    // starts without the other.
    eye.SetActive(false);
    auto& master = eye.Add<TavRender::LumoplayV6LightingControl_ART>();
    eye.Add<TavRender::LumoplayRenderMasterControlAgent>();
    eye.SetActive(true);
    // A name that is given but unknown ends the program through the handler in main; no name at
    // all selects value 0.
    const auto part = FindClass<TavRender::LumoShadingDebugMode>()->FindEnumerator(options.light);
    if (!part && !options.light.empty())
    {
        throw std::invalid_argument("no part of the light is called " + options.light);
    }
    master.shadingDebugMode = static_cast<TavRender::LumoShadingDebugMode>(part.value_or(0));
    master.ExecuteScreenGrab(options.grab);
    // The scene has already run a step without this master, so it has to be told to connect again.
    if (auto* scene = Node::FindComponent<TavRender::SceneRenderParams>())
    {
        scene->TriggerRenderMasterControllerReConnect(true);
    }
    for (auto* looks : Node::FindComponents<TavRender::LumoMaterialConsole>())
    {
        looks->SetEnabled(false); // glows and outlines are the master's, who has only come now
        looks->SetEnabled(true);
    }
}

/// Each finger takes 20 frames: down, on its way, at rest, up.
void MoveFingers(const Options& options, int frame)
{
    // The first finger starts at frame 10, the second at 30. Frame 35 is step 5 of the second,
    // half of its way. Frames before the tenth need their own check, since the division gives 0
    // for them too. A third finger is lifted at frame 66, which takes more than the 60 frames of a
    // run without a window.
    constexpr int first = 10;
    constexpr int length = 20;
    const int number = (frame - first) / length;
    if (frame < first || number >= static_cast<int>(options.fingers.size()))
    {
        return;
    }
    const auto& finger = options.fingers[static_cast<size_t>(number)];
    const Vector2 from(finger[0], finger[1]);
    // With two numbers these are the same two as above, so from equals to and the finger taps
    // without moving.
    const Vector2 to(finger[finger.size() - 2], finger[finger.size() - 1]);
    const int step = (frame - first) % length;
    if (step == 0)
    {
        Input::PressTouch(0, from);
    }
    else if (step <= 10 && from != to)
    {
        Input::MoveTouch(0, from + (to - from) * (static_cast<float>(step) / 10));
    }
    else if (step == 16)
    {
        Input::ReleaseTouch(0, to);
    }
}

int Show(const Options& options)
{
    // Declared before the world and the preview, so that it outlives both.
    const Tools::SourceContent content(options.content);
    const bool isOpen = options.isWindow ? Display::OpenWindow(options.width, options.height, "Look")
                                         : Display::OpenHeadless(options.width, options.height);
    if (!isOpen)
    {
        return 1;
    }
    bool isSaved = true;
    {
        // The block ends the world before the display is closed.
        World world;
        Scenes::Load(options.scene);
        std::optional<Tools::SkillPreview> skill;
        const int frames = options.frames > 0 ? options.frames : options.isWindow ? 0 : 60;
        for (int frame = 0; !World::IsQuitting() && !Desktop::HasGone() && (frames == 0 || frame < frames);
             ++frame)
        {
            SDL_Event event;
            while (options.isWindow && SDL_PollEvent(&event) != 0)
            {
                WindowInput::Feed(event, Display::GetWidth(), Display::GetHeight(),
                                  Display::GetPixelsPerUnit());
                if (event.type == SDL_QUIT)
                {
                    World::Quit();
                }
            }
            if (options.isWindow)
            {
                WindowInput::UpdateKeyboard(Display::GetHeight(), Display::GetPixelsPerUnit());
            }
            Display::FollowWindow();
            // Input has to be in before the step that is to see it. The clock moves by the same
            // 0.02 as the world, so the two stay together.
            MoveFingers(options, frame);
            Clock::Advance(0.02);
            world.Step(0.02f);
            if (frame == 0)
            {
                // Can be checked only now, as the load takes effect with the first step.
                if (Scenes::GetActiveName() != options.scene) // the log has said why
                {
                    throw std::invalid_argument("there is nothing to show");
                }
                if (options.skill != 0)
                {
                    // Made before AddPicture, so that its switching of the consoles also reaches
                    // any that the preview brings.
                    skill.emplace(content, options.skill);
                }
                AddPicture(options);
            }
            else if (skill)
            {
                skill->Step();
            }
            Display::Present();
            if (options.isWindow)
            {
                // Just leaves the processor some rest: a frame is 0.02 s for the scene, however
                // long it really takes.
                SDL_Delay(10);
            }
        }
        isSaved = options.picture.empty() || Display::SavePicture(options.picture);
    }
    Display::Close();
    return isSaved ? 0 : 1;
}

} // namespace

int main(int argc, char** argv)
{
    Options options;
    if (!Read(argc, argv, options))
    {
        std::fprintf(stderr, "%s", usage);
        return 2;
    }
    Log::OnLine(
        [](const Log::Line& line)
        {
            if (line.severity != Log::Severity::Info)
            {
                std::fprintf(stderr, "%s\n", line.message.c_str());
            }
        });
    Log::KeepOn(true);
    // From here on the time is moved by Show alone, which makes a run independent of the speed of
    // the machine.
    Clock::Hold(Clock::Wall());
    try
    {
        return Show(options);
    }
    catch (const std::invalid_argument& error)
    {
        // Gets the messages about an unknown part of the light and a scene that did not load.
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}
