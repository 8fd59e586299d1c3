#pragma once

#include "engine/core/Class.h"

namespace Testing
{

/// An object of each described class, for tests that try them all: from the scenes, by its GetInstance,
/// behind the fields of others; else it is made.
class Specimens
{
public:
    explicit Specimens(const std::vector<const Engine::Class*>& types);

    /// Nothing where there is none.
    Engine::Value Find(const Engine::Class* type) const;

private:
    void Keep(const Engine::Value& value);
    void KeepFieldsOf(const Engine::Class& type);

    std::map<const Engine::Class*, Engine::Value> objects;
};

} // namespace Testing
