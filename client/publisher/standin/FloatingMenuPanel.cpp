/*
 * Shows the floating menu as a panel of the game: a ball that opens and closes a list of entries.
 * Toggle creates the panel once, then fills it anew each time it is turned on. A tap on an entry
 * closes the list and passes the entry's target to the `answer` given to Toggle. OnFrame closes
 * the list when the player turns to something else.
 */
#include "client/publisher/standin/FloatingMenuPanel.h"
#include "client/publisher/standin/StandInPanel.h"
#include "engine/core/Describe.h"
#include "engine/input/Input.h"
#include "engine/widgets/EventListener.h"
#include "engine/widgets/Gui.h"
#include "engine/widgets/InterfaceCamera.h"
#include "engine/widgets/KeyFocus.h"
#include "engine/widgets/Label.h"

namespace GameOrvani
{

using Engine::Node;

void FloatingMenuPanel::Toggle(bool isOn, const Engine::Json& entries, Answer answer)
{
    // All calls share this one panel. It is first made when there are entries to show, so turning
    // the menu off before that does nothing.
    static Engine::Ref<Node> panel;
    if (!panel && isOn && entries.Size() > 0)
    {
        panel = StandInPanel::Add("UI/PublisherMenu");
    }
    if (!panel)
    {
        return;
    }
    panel->SetActive(isOn);
    if (isOn)
    {
        auto& menu = *panel->Get<FloatingMenuPanel>();
        menu.answer = std::move(answer);
        menu.Fill(entries);
    }
}

/// The list goes with the back key, and with a touch of anything else.
void FloatingMenuPanel::OnFrame()
{
    if (!List->IsActive())
    {
        return;
    }
    const bool isLeft = Engine::Input::WentKeyDown(Engine::KeyCode::Escape) && !Engine::Gui::isCovered &&
                        !Engine::KeyFocus::IsCovered(*Ball); // else the key is for what lies over it
    if (isLeft)
    {
        // The press is used up here, so that closing the list doesn't count as the back key
        // elsewhere too.
        Engine::Input::TakeKey(Engine::KeyCode::Escape);
    }
    const auto isBeside = [this](const Engine::Input::Happening& happening)
    {
        if (happening.kind != Engine::Input::Happening::Kind::TouchDown)
        {
            return false;
        }
        // Touches on the ball or the list are left to their own listeners. Closing the list here
        // as well would make the ball's tap open it again.
        const Node* const touched = Engine::InterfaceCamera::FindTopmost(happening.position);
        return touched == nullptr || !touched->IsInside(GetNode());
    };
    if (isLeft || std::ranges::any_of(Engine::Input::GetHappenings(), isBeside))
    {
        List->SetActive(false);
    }
}

void FloatingMenuPanel::Fill(const Engine::Json& entries)
{
    List->SetActive(false);
    Entry->SetActive(false);
    // Fill runs at every turning on, so the copies from the last time have to go. Entry stays,
    // being what the new ones are cloned from.
    for (Node* const old : List->GetChildren())
    {
        if (old != Entry.Get())
        {
            old->Destroy();
        }
    }
    StandInPanel::Listen(Engine::EventListener::Get(*Ball).onClick,
                         [this] { List->SetActive(!List->IsActive()); });
    int place = 0;
    for (const Engine::Json& entry : entries.Items())
    {
        // The target is copied into the function, which is called long after `entries` may be
        // gone.
        const auto choose = [this, target = entry["target"].ToText()] { answer("OnMenuResult", target); };
        AddEntry(entry["name"].ToText(), place++, choose);
    }
    // The entry that hides the menu comes last: after three entries with places 0 to 2 it gets
    // place 3.
    AddEntry(StandInPanel::Say("phone_hideMenu"), place,
             [this]
             {
                 answer("OnMenuUserHide", "");
                 GetNode().SetActive(false);
             });
}

void FloatingMenuPanel::AddEntry(const std::string& name, int place, std::function<void()> chosen)
{
    constexpr float step = 124;
    Node& node = Entry->Clone(List.Get());
    // Places count downwards from Entry's own position, so place 2 lies 2 * 124 = 248 below it.
    node.SetLocalPosition(Entry->GetLocalPosition() -
                          Engine::Vector3(0, step * static_cast<float>(place), 0));
    node.GetInChildren<Engine::Label>(true)->SetText(name);
    const auto choose = [this, chosen = std::move(chosen)]
    {
        List->SetActive(false);
        chosen();
    };
    StandInPanel::Listen(Engine::EventListener::Get(node).onClick, choose);
}

} // namespace GameOrvani

DESCRIBE(GameOrvani::FloatingMenuPanel, Engine::Component)
{
    Field("Ball", &Self::Ball);
    Field("List", &Self::List);
    Field("Entry", &Self::Entry);
}
