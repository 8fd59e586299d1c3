#pragma once

#include "engine/core/Describe.h"
#include "engine/graphics/ShaderValues.h"

namespace Engine
{

/// Scripts give a shader property by its name or its number.
template <> struct Conversion<PropertyId>
{
    static Type GetType() { return {Type::Kind::Any}; }
    static Value To(PropertyId id) { return Value::OfInt(id.GetNumber()); }
    static PropertyId From(const Value& value)
    {
        return value.GetKind() == Type::Kind::Text ? PropertyId(value.AsText()) : PropertyId(value.AsInt());
    }
};

} // namespace Engine
