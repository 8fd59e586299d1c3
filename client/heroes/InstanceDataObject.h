#pragma once

#include "engine/core/Object.h"

namespace Client
{

/// Base of the objects that stand for one thing of the player's or of a battle: heroes, skills, inventory
/// entries. They are made with Make(), which runs the class's load step once the object is complete:
///
///     auto hero = InstanceDataObject::Make<Hero>(cid);
class InstanceDataObject : public Engine::Object
{
public:
    /// Only Make() has one, so nobody gets an object that was not loaded.
    class Key
    {
        friend class InstanceDataObject;
        explicit Key() = default;
    };

    template <class T> static std::shared_ptr<T> Make(int id)
    {
        auto made = std::make_shared<T>(Key(), id);
        static_cast<InstanceDataObject&>(*made).LoadData();
        return made;
    }

    int InstanceID;
    int ItemID = 0; // of its configuration, once loaded

protected:
    explicit InstanceDataObject(int id) : InstanceID(id) {}
    virtual void LoadData() {}
};

} // namespace Client
