#pragma once

#include "engine/core/Json.h"

namespace TavGamePlay
{

class Actor;

/// What happened in a battle of the device, in order, so that the server can check the result. Each record is
/// an array: its kind, the battle time in milliseconds, and what the kind says.
class BattleReport
{
public:
    enum class Kind
    {
        Birth = 1,
        HP,
        BuffAdded,
        BuffRemoved,
        Attribute,
        Death,
        End
    };

    /// Nothing is written before.
    void Begin() { isOn = true; }
    bool IsOn() const { return isOn; }

    void AddBirth(const Actor& actor, int ownerId);
    void Add(Kind kind, std::initializer_list<Engine::Json> values);
    /// The last record. The report is the caller's from then on.
    Engine::Json End();

private:
    Engine::Json records = Engine::Json::Array();
    bool isOn = false;
};

} // namespace TavGamePlay
