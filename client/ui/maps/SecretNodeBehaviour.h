#pragma once

#include "client/ui/widgets/PointLine.h"

namespace TavAux
{

enum class SecretNodeTypes
{
    StartPoint = 1,
    NormalMonster,
    MyBattle,   // the player fought here
    MateBattle, // somebody of his team did
    HiddenBoss,
    FinalBoss
};

/// A place of the secret area where somebody waits. Once it was fought at, the ways from it appear, with what
/// lies at their ends. Bosses keep their look.
class SecretNodeBehaviour : public Engine::Component
{
public:
    SecretNodeTypes NodeType = SecretNodeTypes::NormalMonster;
    ObjectList ReferenceLines; // that touch it
    bool IsStartPoint = false;
    bool IsDead = false; // fought at

    void SetState_P1() { SetFought("myPoint", SecretNodeTypes::MyBattle); }
    void SetState_P2() { SetFought("matePoint", SecretNodeTypes::MateBattle); }
    void SetTime(int seconds);
    void ResetState();
    void ShowNextNode();
    void RefreshLines() { PointLine::Refresh(ReferenceLines, GetNode()); }
    void HideLine() { SwitchLines(false); }
    void ShowLine() { SwitchLines(true); }
    void SetNameDisplay(bool state);

private:
    void SetFought(const char* sprite, SecretNodeTypes type);
    void SwitchLines(bool isOn);
    void Switch(const char* part, bool isOn);
};

class SecretLineBehaviour : public PointLine
{
public:
    /// Bright once both ends were fought at.
    void ShowLineAndReferenceNode();

private:
    ObjectList* GetLinesOf(const Engine::Node& point) const override;
};

/// On the parent of an area's nodes.
class SecretNodeManagerBehaviour : public Engine::Component
{
public:
    ObjectList NodeList;

    void StartBattle();
    void ResetState();
    void RefreshLineReference();
};

class SecretLineManagerBehaviour : public Engine::Component
{
public:
    ObjectList LineList;

    void CheckReferencePoint() const { PointLine::CheckEnds(LineList); }
};

} // namespace TavAux
