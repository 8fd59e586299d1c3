#pragma once

#include "engine/scene/Component.h"

namespace TavAux
{

/// A line between two talents of a tree, lit once both are within reach. It carries a sprite; the three
/// share a parent.
class TalentLineBehaviour : public Engine::Component
{
public:
    Engine::Link<Engine::Node> Point1;
    Engine::Link<Engine::Node> Point2;

    /// Lies down between its ends and makes itself known to them.
    void Link();
    void Delete();
    void RefreshPosition();

    bool CheckPointReference(const Engine::Node& point) const;
    Engine::Node* GetAnotherPoint(const Engine::Node& point) const;
    void ShowLineAndReferenceNode();
    void ResetData() { Show(false); }
    bool IsLit() const;

private:
    /// False, with an error in the log, without two different ends.
    bool HasEnds() const;
    void Show(bool isLit);
};

/// Finds lines of a tree that lack an end.
class TalentLineManagerBehaviour : public Engine::Component
{
public:
    std::vector<Engine::Link<Engine::Node>> LineList;

    void CheckReferencePoint() const;
};

} // namespace TavAux
