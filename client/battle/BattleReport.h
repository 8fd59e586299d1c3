#pragma once

#include "engine/core/Json.h"

namespace TavGamePlay
{

class Actor;
class Battle;

/// What happened in a battle of the device, in order, so that the server can check the result. Each record is
/// an array: its kind, the battle time in milliseconds, and what the kind says.
class BattleReport
{
public:
    explicit BattleReport(const Battle& battle) : battle(battle) {}
    static BattleReport& Of(const Battle& battle);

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

    /// The owner: of a summoned one its owner's actor id, else a code (0, or below it for helpers).
    void AddBirth(const Actor& actor, int ownerId);
    void AddAttribute(int actorId, int attribute, float value);
    template <class... Values> void Add(Kind kind, const Values&... values)
    {
        if (isOn)
        {
            Open(kind);
            (Write(values), ...);
            records += ']';
        }
    }
    /// The last record. The report is the caller's from then on.
    Engine::Json End();

private:
    void Open(Kind kind);
    void Write(int value);
    void Write(const std::string& text);
    void Write(const std::vector<int>& list);

    std::string records; // as JSON: a tree of them would take ten times the room
    bool isOn = false;
    const Battle& battle;
};

} // namespace TavGamePlay
