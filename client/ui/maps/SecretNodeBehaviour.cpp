/*
 * Keeps the nodes and lines of a secret area in step with the fights. Marking a node as fought
 * changes its look, sets its time and then shows its lines, and each line with both ends activates
 * the nodes there, which is how the next places appear. The node manager drives the whole area:
 * StartBattle hides the lines and all nodes but the start points, and ResetState brings them back.
 * Nodes reach their lines through ReferenceLines, which ShowNextNode refreshes before use.
 */
#include "client/ui/maps/SecretNodeBehaviour.h"
#include "engine/core/Describe.h"
#include "engine/core/Text.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/Sprite.h"

namespace TavAux
{

using Engine::Node;

void SecretNodeBehaviour::Switch(const char* part, bool isOn)
{
    // A node without the named child is left as it is, so the label and the name are optional.
    if (Node* const node = GetNode().FindChild(part))
    {
        node->SetActive(isOn);
    }
}

void SecretNodeBehaviour::SetFought(const char* sprite, SecretNodeTypes type)
{
    // Bosses keep sprite and type, yet they are marked and timed below like the others.
    if (NodeType != SecretNodeTypes::HiddenBoss && NodeType != SecretNodeTypes::FinalBoss)
    {
        if (auto* picture = Get<Engine::Sprite>())
        {
            picture->SetSpriteName(sprite);
        }
        NodeType = type;
    }
    // Must come before SetTime, which goes on to the lines; they read IsDead of both ends to
    // choose their sprite.
    IsDead = true;
    SetTime(1);
}

void SecretNodeBehaviour::SetTime(int seconds)
{
    const Node* const node = GetNode().FindChild("Label");
    if (auto* label = node != nullptr ? node->Get<Engine::Label>() : nullptr)
    {
        const std::string rest = Engine::ToText(seconds % 60);
        // Only the seconds are padded: 65 becomes 1:05, 130 becomes 2:10 and 1 becomes 0:01.
        label->SetText(Engine::Concat(seconds / 60, rest.size() < 2 ? ":0" : ":", rest));
    }
    Switch("Label", true);
    // Runs with or without a label, so a call of SetTime alone also opens the ways from here.
    ShowNextNode();
}

void SecretNodeBehaviour::ShowNextNode()
{
    RefreshLines();
    for (SecretLineBehaviour* line : ComponentsOf<SecretLineBehaviour>(ReferenceLines))
    {
        line->ShowLineAndReferenceNode();
    }
}

void SecretNodeBehaviour::ResetState()
{
    // Only these two types come from SetFought, so only they have a look and a type to undo.
    if (NodeType == SecretNodeTypes::MyBattle || NodeType == SecretNodeTypes::MateBattle)
    {
        if (auto* picture = Get<Engine::Sprite>())
        {
            picture->SetSpriteName("normal");
        }
        // The fight overwrote NodeType, so IsStartPoint is what remembers where the area begins.
        NodeType = IsStartPoint ? SecretNodeTypes::StartPoint : SecretNodeTypes::NormalMonster;
    }
    Switch("Label", false);
    IsDead = false;
}

void SecretNodeBehaviour::SetNameDisplay(bool state)
{
    // Relies on the order of the enumerators: 1 to 4 pass, while the bosses, 5 and 6, keep their
    // name as it is.
    if (NodeType >= SecretNodeTypes::StartPoint && NodeType <= SecretNodeTypes::MateBattle)
    {
        Switch("Name", state);
    }
}

void SecretNodeBehaviour::SwitchLines(bool isOn)
{
    for (const auto& line : ReferenceLines)
    {
        if (line)
        {
            line->SetActive(isOn);
        }
    }
}

// Tells the base class where a node keeps its lines; null for a node that is no
// SecretNodeBehaviour.
ObjectList* SecretLineBehaviour::GetLinesOf(const Node& point) const
{
    auto* node = point.Get<SecretNodeBehaviour>();
    return node != nullptr ? &node->ReferenceLines : nullptr;
}

void SecretLineBehaviour::ShowLineAndReferenceNode()
{
    if (!HasEnds())
    {
        return;
    }
    // An end without a SecretNodeBehaviour counts as not fought at, so its line stays on line_1.
    const auto isFought = [](const Node& point)
    {
        const auto* node = point.Get<SecretNodeBehaviour>();
        return node != nullptr && node->IsDead;
    };
    ShowSprite(isFought(*Point1) && isFought(*Point2) ? "line_2" : "line_1");
    GetNode().SetActive(true);
    Point1->SetActive(true);
    Point2->SetActive(true);
}

void SecretNodeManagerBehaviour::StartBattle()
{
    for (SecretNodeBehaviour* node : ComponentsOf<SecretNodeBehaviour>(NodeList))
    {
        // The start points lose their lines too; ShowNextNode brings them back once there was a
        // fight.
        node->HideLine();
        if (node->NodeType != SecretNodeTypes::StartPoint)
        {
            node->GetNode().SetActive(false);
        }
    }
}

void SecretNodeManagerBehaviour::ResetState()
{
    for (SecretNodeBehaviour* node : ComponentsOf<SecretNodeBehaviour>(NodeList))
    {
        node->GetNode().SetActive(true);
        node->ShowLine();
        node->ResetState();
    }
}

void SecretNodeManagerBehaviour::RefreshLineReference()
{
    for (SecretNodeBehaviour* node : ComponentsOf<SecretNodeBehaviour>(NodeList))
    {
        node->RefreshLines();
    }
}

} // namespace TavAux

DESCRIBE_ENUM(TavAux::SecretNodeTypes, StartPoint, NormalMonster, MyBattle, MateBattle, HiddenBoss, FinalBoss)

DESCRIBE(TavAux::SecretNodeBehaviour, Engine::Component)
{
    Field("NodeType", &Self::NodeType);
    Field("ReferenceLines", &Self::ReferenceLines);
    Field("IsStartPoint", &Self::IsStartPoint);
    Field("IsDead", &Self::IsDead);
    Method("RefreshLines", &Self::RefreshLines);
    Method("ShowNextNode", &Self::ShowNextNode);
    Method("SetState_P1", &Self::SetState_P1);
    Method("SetState_P2", &Self::SetState_P2);
    Method("SetTime", &Self::SetTime);
    Method("ResetState", &Self::ResetState);
    Method("SetNameDisplay", &Self::SetNameDisplay);
    Method("HideLine", &Self::HideLine);
    Method("ShowLine", &Self::ShowLine);
}

DESCRIBE(TavAux::SecretLineBehaviour, Engine::Component)
{
    Field("Point1", &Self::Point1);
    Field("Point2", &Self::Point2);
    Method("RefreshPosition", &Self::RefreshPosition);
    Method("Link", &Self::Link);
    Method("Delete", &Self::Delete);
    Method("ShowLineAndReferenceNode", &Self::ShowLineAndReferenceNode);
}

DESCRIBE(TavAux::SecretNodeManagerBehaviour, Engine::Component)
{
    Field("NodeList", &Self::NodeList);
    Method("RefreshLineReference", &Self::RefreshLineReference);
    Method("StartBattle", &Self::StartBattle);
    Method("ResetState", &Self::ResetState);
}

DESCRIBE(TavAux::SecretLineManagerBehaviour, Engine::Component)
{
    Field("LineList", &Self::LineList);
    Method("CheckReferencePoint", &Self::CheckReferencePoint);
}
