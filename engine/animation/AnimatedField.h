#pragma once

#include "engine/core/Class.h"
#include "engine/scene/Component.h"

namespace Engine
{

/// A described field of a component that clips change: a number, a colour or a vector, as up to four numbers.
class AnimatedField
{
public:
    /// On that node; logs what is missing, and then does nothing.
    AnimatedField(Node* node, const std::string& type, const std::string& field);

    /// What it was when it was found.
    Vector4 GetRest() const { return rest; }
    void Set(Vector4 value) const;

private:
    Vector4 Get() const;

    Link<Component> component;
    const Class::Member* member = nullptr;
    Vector4 rest{0};
};

} // namespace Engine
