#pragma once

#include "engine/core/Ref.h"
#include "engine/scene/Node.h"

namespace TavAux
{

using ObjectList = std::vector<Engine::Link<Engine::Node>>;

/// The components of one kind on these objects, without those that lack one.
template <class T> std::vector<T*> ComponentsOf(const ObjectList& objects)
{
    std::vector<T*> found;
    for (const auto& object : objects)
    {
        if (T* component = object ? object->Get<T>() : nullptr)
        {
            found.push_back(component);
        }
    }
    return found;
}

/// A line between two points of a map or a tree. It carries a sprite; the three share a parent. Each point
/// knows the lines that touch it.
class PointLine : public Engine::Component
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

    /// Forgets those that do not touch the point.
    static void Refresh(ObjectList& lines, const Engine::Node& point);
    /// Names those that lack an end in the log.
    static void CheckEnds(const ObjectList& lines);

protected:
    /// False, with an error in the log, without two different ends.
    bool HasEnds() const;
    void ShowSprite(const char* name);
    /// Null for what is no point.
    virtual ObjectList* GetLinesOf(const Engine::Node& point) const = 0;
};

} // namespace TavAux
