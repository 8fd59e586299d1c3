#pragma once

#include "client/ui/widgets/PointLine.h"

namespace TavAux
{

/// A line between two talents of a tree, lit once both are within reach.
class TalentLineBehaviour : public PointLine
{
public:
    void ShowLineAndReferenceNode();
    void ResetData() { Show(false); }
    bool IsLit() const;

private:
    ObjectList* GetLinesOf(const Engine::Node& point) const override;
    void Show(bool isLit);
};

/// Finds lines of a tree that lack an end.
class TalentLineManagerBehaviour : public Engine::Component
{
public:
    ObjectList LineList;

    void CheckReferencePoint() const { PointLine::CheckEnds(LineList); }
};

} // namespace TavAux
