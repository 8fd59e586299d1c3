/*
 * Watches the running game look by look and tells the course only what has changed since. Look
 * passes on to the interface, the effects, the cameras and the other animated figures, and each of
 * these compares with what it remembers from before. For the interface, Collect walks the nodes
 * and Find gives each a lasting place in shown; the number of the look, kept in every widget, then
 * tells new ones from old and gone ones. GetFace, GetWords, DescribePlace and ExpectHonestTouch
 * need no such memory and serve other tests as well.
 */
#include "tests/courses/ScreenWatch.h"
#include "client/actors/Actor.h"
#include "client/assets/ObjectProperties.h"
#include "client/ui/widgets/UIPlaySound.h"
#include "engine/animation/Animator.h"
#include "engine/core/Class.h"
#include "engine/core/Text.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/ParticleSystem.h"
#include "engine/scene/Node.h"
#include "engine/widgets/Button.h"
#include "engine/widgets/DragScrollView.h"
#include "engine/widgets/EventListener.h"
#include "engine/widgets/InterfaceRoot.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/Picture.h"
#include "engine/widgets/ProgressBar.h"
#include "engine/widgets/Sprite.h"
#include "engine/widgets/TextInput.h"
#include "engine/widgets/Toggle.h"
#include "engine/widgets/TouchBox.h"

#include <gtest/gtest.h>

namespace Testing
{

using namespace Engine;

// In tens of the interface's units, like " at 120 -40". The space in front lets callers hang it
// directly on a name or face.
std::string DescribePlace(const Node& node)
{
    const Vector3 place = InterfaceRoot::Get()->GetNode().ToLocal(node.GetPosition());
    return Concat(" at ", Course::Round(place.x, -1), " ", Course::Round(place.y, -1));
}

namespace
{

/// Its own face, all words on it, and where it is.
std::string DescribeNew(const Node& node, const std::string& face)
{
    const std::string place = DescribePlace(node);
    // A follower's face ends in its place already; that is cut off here and comes back once, after
    // the words. If the face is just the words, as for a lone label, they are said once.
    const std::string own = face.ends_with(place) ? face.substr(0, face.size() - place.size()) : face;
    const std::string words = GetWords(node);
    return own + (own.empty() || words.empty() || own == words ? "" : ", ") + (own == words ? "" : words) +
           place;
}

/// Without what stands before all places.
std::string Shorten(std::string path)
{
    // Each part is tried once, in this order, on what is left:
    // "/CanBeDestroyed/BattleMainUI/Skills/Skill_Grid/1" loses four of them and ends as "1".
    for (const char* const part :
         {"/", "CanBeDestroyed/", "BattleMainUI/", "Skills/Skill_Grid/", "TeamSkills/Skill_Grid/"})
    {
        if (path.starts_with(part))
        {
            path.erase(0, std::string_view(part).size());
        }
    }
    return path;
}

std::string ParentOf(const std::string& place)
{
    return place.substr(0, place.rfind('/'));
}

/// And does something then, more than to look or sound so.
bool HearsTaps(const Component& component)
{
    if (const auto* const listener = dynamic_cast<const EventListener*>(&component))
    {
        return !listener->onClick.IsEmpty();
    }
    if (const auto* const button = dynamic_cast<const Button*>(&component))
    {
        return !button->onClick.IsEmpty();
    }
    if (dynamic_cast<const PointerTarget*>(&component) != nullptr)
    {
        return dynamic_cast<const ButtonColor*>(&component) == nullptr &&
               dynamic_cast<const DragScrollView*>(&component) == nullptr &&
               dynamic_cast<const Client::UIPlaySound*>(&component) == nullptr;
    }
    // What is no pointer target may still have an OnClick without arguments, which is found by
    // name through its class.
    const Class* const type = FindClass(typeid(component));
    return type != nullptr && !type->FindFunctions("OnClick", 0).empty();
}

bool HearsClicks(const Component& component)
{
    // Narrower than HearsTaps: only a listener with something in onClick counts, for the last
    // check in ExpectHonestTouch.
    const auto* const listener = dynamic_cast<const EventListener*>(&component);
    return listener != nullptr && !listener->onClick.IsEmpty();
}

/// Beside a window, or on the whole screen, where a key of its own does the same.
bool IsBackground(const Node& node)
{
    return node.GetName() == "Veil" || node.GetName() == "Mask";
}

} // namespace

std::string GetFace(const Node& node)
{
    const auto* const widget = node.Get<Widget>();
    // Looks at the node itself, not at its parents. Callers compare with this very word, so it has
    // to change everywhere together.
    if ((widget != nullptr && widget->GetColor().a < 0.05f) || node.GetLocalScale().x == 0)
    {
        return "unseen";
    }
    std::string text;
    // The quotes stay around an empty text, so an empty label still has a face; ScreenParts knows
    // it by them.
    if (const auto* label = node.Get<Label>())
    {
        text += "\"" + label->GetText() + "\"";
    }
    if (const auto* sprite = node.Get<Sprite>())
    {
        text += sprite->GetSpriteName();
        if (sprite->GetType() == Sprite::Type::Filled)
        {
            text += " " + Course::Round(sprite->GetFillAmount());
        }
    }
    if (const auto* bar = node.Get<ProgressBar>())
    {
        text += " " + Course::Round(bar->GetValue());
    }
    if (const auto* picture = node.Get<Picture>(); picture != nullptr && picture->GetPictureTexture())
    {
        text += picture->GetPictureTexture()->GetName();
    }
    return text;
}

void ExpectHonestTouch(const std::string& place, const Node& node)
{
    // Components that are off do not count as hearing. The checks below are EXPECTs, so one look
    // can report several nodes and still goes on.
    const bool hears = std::ranges::any_of(node.GetComponents(), [](const Component* one)
                                           { return one->IsOn() && HearsTaps(*one); });
    const bool feels = node.Get<TouchBox>() != nullptr;
    EXPECT_TRUE(feels || !hears) << place << " waits for taps and has no touch box";
    // A touch box with ButtonColor promises an answer, so something has to hear. A box without it
    // may stand there silently.
    EXPECT_TRUE(hears || !feels || node.Get<ButtonColor>() == nullptr)
        << place << " darkens under a finger and does nothing";
    const bool isClicked = std::ranges::any_of(node.GetComponents(), [](const Component* one)
                                               { return one->IsOn() && HearsClicks(*one); });
    // A node clicked through a listener needs a ButtonColor, Toggle or TextInput beside it; only
    // the backgrounds are let off.
    EXPECT_TRUE(!isClicked || IsBackground(node) || node.Get<ButtonColor>() != nullptr ||
                node.Get<Toggle>() != nullptr || node.Get<TextInput>() != nullptr)
        << place << " waits for taps, and no key reaches it";
}

std::string GetWords(const Node& node)
{
    std::string text;
    for (const auto* label : node.GetAllInChildren<Label>())
    {
        // Empty labels add neither quotes nor a comma.
        text +=
            label->GetText().empty() ? "" : Concat(text.empty() ? "" : ", ", "\"", label->GetText(), "\"");
    }
    return text;
}

std::string ScreenWatch::Describe(const std::string& place, const Widget& widget) const
{
    const Node& node = *widget.node;
    // What follows somebody hangs there.
    const bool isFollower = !isClose && ParentOf(place) == "/CanBeDestroyed" && !place.ends_with("UI");
    std::string face = GetFace(node);
    // An unseen node has to keep the bare word as its face, and so gets no size.
    if (const auto* sprite = node.Get<Sprite>(); isClose && sprite != nullptr &&
                                                 sprite->GetType() == Sprite::Type::Sliced &&
                                                 node.Get<ProgressBar>() == nullptr && face != "unseen")
    {
        face +=
            Concat(" ", Course::Round(sprite->GetWidth(), -1), "×", Course::Round(sprite->GetHeight(), -1));
    }
    return face + (isFollower ? DescribePlace(node) : "");
}

/// Each keeps its place as long as it is seen, also when another one of its name goes.
ScreenWatch::Widgets::value_type& ScreenWatch::Find(const Node& node, const Widgets::value_type& parent)
{
    const auto known = places.find(&node);
    // An address alone proves nothing, for a new node may lie where an old one was. So the entry
    // must still have its node, and the parent must be the same.
    if (known != places.end() && known->second->second.node && known->second->second.parent == &parent.second)
    {
        return *known->second;
    }
    const std::string name = parent.first + "/" + node.GetName();
    std::string place = name;
    // A second Bar under the same parent becomes Bar#2, a third Bar#3. The place of one that has
    // gone is free only after the look, when it is erased.
    for (int i = 2; shown.contains(place); ++i)
    {
        place = Concat(name, "#", i);
    }
    // places and the parent of each widget point into shown, so its entries must not move when
    // others come or go.
    auto& widget = *shown.emplace(place, Widget{&node, &parent.second, "", looksAtInterface}).first;
    places[&node] = &widget;
    return widget;
}

void ScreenWatch::Collect(Widgets::value_type& parent)
{
    // Only what is reached here carries the number of this look. Nodes that are inactive or gone
    // keep an older one, and by that LookAtInterface knows them.
    parent.second.lastLook = looksAtInterface;
    for (const Node* child : parent.second.node->GetChildren())
    {
        if (child->IsActive() && child->GetName() != "Ping") // that goes by the machine's time
        {
            Collect(Find(*child, parent));
        }
    }
}

void ScreenWatch::Look(const std::string& time, bool isMoment)
{
    // What comes and goes on the interface is told at each look, but changed faces, effects and
    // other figures only at a moment. With a subject set, effects are left out.
    LookAtInterface(time, isMoment);
    if (subject.empty())
    {
        LookAtEffects(time, isMoment);
    }
    LookAtCamera(time);
    if (isMoment)
    {
        LookAtOthers(time);
    }
}

void ScreenWatch::LookAtInterface(const std::string& time, bool isMoment)
{
    const int look = ++looksAtInterface;
    if (const InterfaceRoot* const root = InterfaceRoot::Get())
    {
        auto& whole = *shown.try_emplace("", Widget{{}, nullptr, "", look}).first;
        // Set anew each time, as the entry for the root outlives a single look.
        whole.second.node = &root->GetNode();
        Collect(whole);
    }
    std::map<std::string, std::string> changes; // by the part that has changed
    for (auto& [place, widget] : shown)
    {
        if (widget.firstLook == look)
        {
            widget.face = Describe(place, widget);
            ExpectHonestTouch(place, *widget.node);
            // Only the top of what is new gets a line: the parent of everything below it is new in
            // this look too, and DescribeNew has the words of the whole already.
            if (widget.parent != nullptr && widget.parent->firstLook < look)
            {
                course.Tell(In("Interface"), time, "+ " + Shorten(place),
                            DescribeNew(*widget.node, widget.face));
            }
        }
        else if (widget.lastLook == look && isMoment)
        {
            // Between moments the old face stays, so a number that runs from 1 to 9 in the
            // meantime is told once, as 9; one that has come back to 1 is not told.
            std::string face = Describe(place, widget);
            if (face == widget.face)
            {
                continue;
            }
            widget.face = std::move(face);
            const std::string name = Shorten(place);
            // A change at Top/Gold/Count joins the line of Top, as "Gold/Count" and its face. A
            // path without a slash is the part itself.
            const size_t end = name.find('/');
            std::string& line = changes[name.substr(0, end)];
            line += Concat(line.empty() ? "" : ", ",
                           end != std::string::npos ? name.substr(end + 1) + " " : "", widget.face);
        }
    }
    for (const auto& [part, line] : changes)
    {
        course.Tell(In("Interface"), time, part, line);
    }
    for (const auto& [place, widget] : shown)
    {
        // Again only the top of what has gone, which is the one whose parent was still reached in
        // this look.
        if (widget.lastLook != look && widget.parent != nullptr && widget.parent->lastLook == look)
        {
            course.Tell(In("Interface"), time, "- " + Shorten(place), "");
        }
    }
    // places goes first, for its test reads through pointers into shown. No widget that stays
    // loses its parent, since Collect marks a parent before it goes on to the children.
    std::erase_if(places, [look](const auto& one) { return one.second->second.lastLook != look; });
    std::erase_if(shown, [look](const auto& one) { return one.second.lastLook != look; });
}

void ScreenWatch::LookAtCamera(const std::string& time)
{
    // Looks 0, 10, 20 and so on pass.
    if (looks++ % 10 != 0)
    {
        return; // once a second is enough
    }
    for (const Camera* camera : Camera::GetAll())
    {
        const Node& node = camera->GetNode();
        const Vector3 place = node.GetPosition();
        const Vector3 turn = node.GetEuler();
        const std::string view =
            Concat(Course::Round(place.x), " ", Course::Round(place.y), " ", Course::Round(place.z), ", ",
                   Course::Round(turn.x, 0), " ", Course::Round(turn.y, 0), ", ",
                   Course::Round(camera->fieldOfView, 0));
        // A camera seen for the first time has an empty view here, and so it is told.
        std::string& last = views[node.GetName()];
        if (std::exchange(last, view) != view)
        {
            course.Tell(In("Cameras (place, angles, field of view)"), time, node.GetName(), view);
        }
    }
}

/// People of stories, and what the scene moves.
void ScreenWatch::LookAtOthers(const std::string& time)
{
    std::map<std::string, std::string> now;
    for (const auto* animator : Node::FindComponents<Animator>())
    {
        const Node& node = animator->GetNode();
        const auto* const pooled = node.GetInParents<Client::ObjectProperties>();
        if (node.GetInParents<TavGamePlay::Actor>() != nullptr || (pooled != nullptr && pooled->isParked))
        {
            continue;
        }
        const Vector3 place = node.GetPosition();
        std::string name = node.GetName();
        for (int i = 2; now.contains(name); ++i)
        {
            name = Concat(node.GetName(), "#", i);
        }
        // The remainder folds the angle into -180 to 180: 350 is told as -10, and a small turn
        // about zero makes no leap.
        now[name] = Concat(Course::Round(place.x), " ", Course::Round(place.z), ", ",
                           Course::Round(std::remainder(node.GetEuler().y, 360), -1), "°, ",
                           animator->GetCurrentState().name);
    }
    for (const auto& [name, text] : now)
    {
        // A new name finds an empty text and is told. One that has gone gets no line, but is told
        // again if it returns, since others keeps only what this look has found.
        if (others[name] != text)
        {
            course.Tell(In("Others (x z, direction, what they do)"), time, name, text);
        }
    }
    others = std::move(now);
}

void ScreenWatch::LookAtEffects(const std::string& time, bool isMoment)
{
    std::map<const Component*, Running> now;
    const auto note = [&](const Component* one, const std::string& name)
    {
        const auto old = running.find(one);
        // A known address can still be a new start: what was there before may be gone, or the same
        // object may run under another key now.
        const bool isNew = old == running.end() || !old->second.one || old->second.name != name;
        // Counts the looks in a row at which it was found running, with 1 for a fresh start.
        now[one] = {one, name, isNew ? 1 : old->second.looks + 1};
        lives[name].begun += isNew ? 1 : 0;
    };
    for (const auto* effect : Node::FindComponents<Client::ObjectProperties>())
    {
        if (!effect->isParked)
        {
            note(effect, effect->GetKey());
        }
    }
    for (const auto* particles : Node::FindComponents<ParticleSystem>())
    {
        // Particles below an ObjectProperties belong to an effect noted above and would be counted
        // twice.
        if (particles->GetNode().GetInParents<Client::ObjectProperties>() == nullptr)
        {
            note(particles, particles->GetNode().GetRoot().GetName());
        }
    }
    // Sounds are only counted as they begin; no end is noted for them.
    for (const std::string& sound : sounds.Listen())
    {
        ++lives["sound " + sound].begun;
    }
    for (const auto& [pointer, life] : running)
    {
        // What runs on has one look more than before. If it is absent, or back at 1, the old life
        // is over and its looks go into the sum.
        if (const auto found = now.find(pointer); found == now.end() || found->second.looks <= life.looks)
        {
            ++lives[life.name].ended;
            lives[life.name].looks += life.looks;
        }
    }
    running = std::move(now);
    if (isMoment)
    {
        for (const auto& [name, one] : lives)
        {
            // note makes an entry even for what merely runs on; with nothing begun or ended it
            // gets no line.
            if (one.begun + one.ended > 0)
            {
                // Gives the mean life of those that ended: two with 10 looks each, at an Interval
                // of 5, make 20 * 5 * 0.02 / 2 = 1 second.
                course.Tell(In("Effects and sounds"), time, name,
                            Concat(one.begun > 0 ? Concat(one.begun, " new") : "",
                                   one.begun * one.ended > 0 ? ", " : "",
                                   one.ended > 0
                                       ? Concat(one.ended, " over after ",
                                                Course::Round(one.looks * Interval * 0.02 / one.ended), " s")
                                       : ""));
            }
        }
        // running stays, so an effect that ends after this moment is still told with its whole
        // life.
        lives.clear();
    }
}

} // namespace Testing
