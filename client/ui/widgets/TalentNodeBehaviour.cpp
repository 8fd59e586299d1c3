/*
 * Runs a talent tree as a set of nodes that change state and pass the change on along their lines.
 * SetState is where the changes meet: it stores the state, shows the matching parts and, when a
 * node is full, offers the locked neighbours and refreshes the lines. UpLevel and CheckState
 * arrive there from the level, ResetData from the node's type. The manager, found on the parent
 * node, steps in when a talent is begun and withdraws the other offers.
 */
#include "client/ui/widgets/TalentNodeBehaviour.h"
#include "client/base/lmDebug.h"
#include "client/ui/widgets/TalentLineBehaviour.h"
#include "engine/core/Describe.h"
#include "engine/core/Text.h"
#include "engine/widgets/Label.h"

namespace TavAux
{

using Client::lmDebug;
using Engine::Node;

void TalentNodeBehaviour::OnCreated()
{
    if (Node* name = GetNode().FindChild("Name"))
    {
        name->SetActive(false);
    }
}

std::vector<TalentLineBehaviour*> TalentNodeBehaviour::GetLines() const
{
    return ComponentsOf<TalentLineBehaviour>(ReferenceLines);
}

void TalentNodeBehaviour::ShowLevel(bool isFull)
{
    if (const Node* level = GetNode().FindChild("LevelPanel/Level"))
    {
        level->Get<Engine::Label>()->SetText(
            Engine::Concat(isFull ? "[17ff00]" : "[ffffff]", CurrLevel, "/", MaxLevel));
    }
}

// Reaching the last level needs no separate call: Unlock at level 3 of 3 is stored as Full. Values
// outside the enumeration, which scripts could pass, are ignored.
void TalentNodeBehaviour::SetState(TalentNodeState state)
{
    if (state < TalentNodeState::Lock || state > TalentNodeState::Disable)
    {
        return;
    }
    const bool isTaken = state == TalentNodeState::Unlock || state == TalentNodeState::Full;
    const bool isFull = isTaken && (state == TalentNodeState::Full || CurrLevel == MaxLevel);
    // Must be stored before the neighbours are unlocked, because the lines read this node's state
    // to decide whether they are lit.
    NodeState = isFull ? TalentNodeState::Full : state;
    const auto show = [this](const char* part, bool isShown)
    {
        if (Node* node = GetNode().FindChild(part))
        {
            node->SetActive(isShown);
        }
    };
    show("Mask", state == TalentNodeState::Lock || state == TalentNodeState::Disable);
    show("LevelPanel/Level", isTaken);
    show("Active", state == TalentNodeState::Active);
    if (isTaken)
    {
        ShowLevel(isFull);
    }
    if (isFull)
    {
        UnlockRelativeTalent();
    }
}

// The first level needs the Active state, further ones Unlock and room below MaxLevel. With 3
// levels, the first makes the node Unlock at 1 of 3, and the manager disables the other offers.
// With a single level the node is Full at once, offers its neighbours, and by itself causes no
// disabling.
void TalentNodeBehaviour::UpLevel()
{
    const bool isBegun = NodeState == TalentNodeState::Active;
    if (!isBegun && (NodeState != TalentNodeState::Unlock || CurrLevel >= MaxLevel))
    {
        return;
    }
    ++CurrLevel;
    SetState(TalentNodeState::Unlock);
    const Node* tree = GetNode().GetParent();
    auto* manager = tree != nullptr ? tree->Get<TalentNodeManagerBehaviour>() : nullptr;
    if (isBegun && manager != nullptr)
    {
        // Comes after SetState, as the manager looks for a node that is already Unlock.
        manager->SetOtherActiveNodeDisable();
    }
}

bool TalentNodeBehaviour::IsReachable() const
{
    const auto lines = GetLines();
    return NodeType == TalentNodeType::Start ||
           std::any_of(lines.begin(), lines.end(), [](auto* line) { return line->IsLit(); });
}

void TalentNodeBehaviour::CheckState()
{
    if (CurrLevel == MaxLevel)
    {
        SetState(TalentNodeState::Full);
    }
    else if (CurrLevel > 0 && CurrLevel < MaxLevel)
    {
        lmDebug::Log(Engine::Concat(CurrLevel, " : ", MaxLevel));
        SetState(TalentNodeState::Unlock);
    }
    else
    {
        ShowLevel(false);
        // Neighbours may be checked in either order: after a full one, the lit line makes this
        // node Active; before it, this node is Lock until the neighbour's SetState raises it.
        SetState(IsReachable() ? TalentNodeState::Active : TalentNodeState::Lock);
    }
}

void TalentNodeBehaviour::ResetData()
{
    CurrLevel = 0;
    SetState(NodeType == TalentNodeType::Start ? TalentNodeState::Active : TalentNodeState::Lock);
    for (TalentLineBehaviour* line : GetLines())
    {
        line->ResetData();
    }
}

void TalentNodeBehaviour::UnlockRelativeTalent()
{
    RefreshLines();
    for (TalentLineBehaviour* line : GetLines())
    {
        Node* other = line->GetAnotherPoint(GetNode());
        auto* neighbour = other != nullptr ? other->Get<TalentNodeBehaviour>() : nullptr;
        // Only locked neighbours are offered, so taken ones keep their progress and disabled ones
        // stay so.
        if (neighbour != nullptr && neighbour->NodeState == TalentNodeState::Lock)
        {
            neighbour->SetState(TalentNodeState::Active);
        }
        // Comes after the neighbour has been raised, or it would still count as locked and the
        // line would stay dim.
        line->ShowLineAndReferenceNode();
    }
}

void TalentNodeBehaviour::RefreshLines()
{
    PointLine::Refresh(ReferenceLines, GetNode());
}

std::vector<TalentNodeBehaviour*> TalentNodeManagerBehaviour::GetNodes() const
{
    return ComponentsOf<TalentNodeBehaviour>(NodeList);
}

void TalentNodeManagerBehaviour::ResetState()
{
    for (TalentNodeBehaviour* node : GetNodes())
    {
        node->ResetData();
    }
}

void TalentNodeManagerBehaviour::RefreshLineReference()
{
    for (TalentNodeBehaviour* node : GetNodes())
    {
        node->RefreshLines();
    }
}

bool TalentNodeManagerBehaviour::CheckUnlockNode() const
{
    const auto nodes = GetNodes();
    // Full does not count, so a finished talent gives no cause to disable the others.
    return std::any_of(nodes.begin(), nodes.end(),
                       [](auto* node) { return node->NodeState == TalentNodeState::Unlock; });
}

void TalentNodeManagerBehaviour::SetOtherActiveNodeDisable()
{
    const bool isTaken = CheckUnlockNode();
    lmDebug::Log(Engine::ToText(isTaken));
    for (TalentNodeBehaviour* node : GetNodes())
    {
        if (isTaken && node->NodeState == TalentNodeState::Active)
        {
            node->SetState(TalentNodeState::Disable);
        }
    }
}

} // namespace TavAux

DESCRIBE_ENUM(TavAux::TalentNodeType, Start, Normal, Middle, High)
DESCRIBE_ENUM(TavAux::TalentNodeState, Lock, Unlock, Full, Active, Disable)

DESCRIBE(TavAux::TalentNodeBehaviour, Engine::Component)
{
    Field("NameLabel", &Self::NameLabel);
    Field("ItemId", &Self::ItemId);
    Field("NodeType", &Self::NodeType);
    Field("NodeState", &Self::NodeState);
    Field("ReferenceLines", &Self::ReferenceLines);
    Field("MaxLevel", &Self::MaxLevel);
    Field("CurrLevel", &Self::CurrLevel);
    Method("SetState", &Self::SetState);
    Method("UpLevel", &Self::UpLevel);
    Method("CheckState", &Self::CheckState);
    Method("ResetData", &Self::ResetData);
    Method("UnlockRelativeTalent", &Self::UnlockRelativeTalent);
    Method("RefreshLines", &Self::RefreshLines);
}

DESCRIBE(TavAux::TalentNodeManagerBehaviour, Engine::Component)
{
    Field("NodeList", &Self::NodeList);
    Method("ResetState", &Self::ResetState);
    Method("RefreshLineReference", &Self::RefreshLineReference);
    Method("CheckUnlockNode", &Self::CheckUnlockNode);
    Method("SetOtherActiveNodeDisable", &Self::SetOtherActiveNodeDisable);
}
