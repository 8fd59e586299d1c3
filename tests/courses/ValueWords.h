#pragma once

#include "engine/core/Class.h"

namespace Testing
{

/// Nothing when it can't be read now.
Engine::Value TryRead(const Engine::Class::Member& member, void* self);
/// An object, with members of its own.
bool IsReference(const Engine::Value& value);
/// A number, or all those of a struct; none for anything else.
std::vector<double> GetNumbers(const Engine::Value& value);
/// In a few words, without an address: an object by its name.
std::string Describe(const Engine::Value& value);

} // namespace Testing
