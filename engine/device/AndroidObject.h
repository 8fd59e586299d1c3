#pragma once

namespace Engine
{

/// An object of the Android side, as a call gave it. Only the bridge that gave it knows more.
class AndroidObject
{
public:
    explicit AndroidObject(std::string className) : className(std::move(className)) {}
    virtual ~AndroidObject() = default;

    const std::string& GetClassName() const { return className; }

private:
    std::string className;
};

} // namespace Engine
