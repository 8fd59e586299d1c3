#pragma once

#include "engine/scene/Component.h"

namespace Engine
{
class Label;
} // namespace Engine

namespace TavAux
{

class TalentLineBehaviour;
class TalentNodeManagerBehaviour;

enum class TalentNodeType
{
    Start = 1, // offered from the outset
    Normal,
    Middle,
    High
};

enum class TalentNodeState
{
    Lock = 1,
    Unlock, // taken, with levels left
    Full,
    Active, // offered
    Disable // no longer offered
};

/// A talent in a tree: taken once a neighbour has reached its top level, and then raised.
class TalentNodeBehaviour : public Engine::Component
{
public:
    Engine::Link<Engine::Label> NameLabel; // the scripts'
    std::string ItemId;                    // the scripts'
    TalentNodeType NodeType = TalentNodeType::Normal;
    TalentNodeState NodeState = TalentNodeState::Lock;
    std::vector<Engine::Link<Engine::Node>> ReferenceLines; // that touch it
    int MaxLevel = 1;
    int CurrLevel = 0;

    void SetState(TalentNodeState state);
    void UpLevel();
    /// Finds the state that belongs to the level.
    void CheckState();
    void ResetData();
    /// Offers its neighbours.
    void UnlockRelativeTalent();
    /// Forgets lines that no longer touch it.
    void RefreshLines();

private:
    void OnCreated() override;

    void ShowLevel(bool isFull);
    bool IsReachable() const;
    std::vector<TalentLineBehaviour*> GetLines() const;
};

/// On the parent of a tree's nodes.
class TalentNodeManagerBehaviour : public Engine::Component
{
public:
    std::vector<Engine::Link<Engine::Node>> NodeList;

    void ResetState();
    void RefreshLineReference();
    /// Whether one is taken and not at its top level.
    bool CheckUnlockNode() const;
    /// While there is such a node, no other can be begun.
    void SetOtherActiveNodeDisable();

private:
    std::vector<TalentNodeBehaviour*> GetNodes() const;
};

} // namespace TavAux
