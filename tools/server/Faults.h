#pragma once

namespace Tools
{

/// What a game server does wrong on purpose. Chances are for each package that it sends.
struct Faults
{
    double delay = 0;                // seconds before each answer
    bool isHolding = false;          // answers wait until this ends
    bool isSilent = false;           // it takes everything and says nothing, not even a heartbeat
    bool isByteWise = false;         // a byte at a time
    double speed = 0;                // bytes a second on each connection; 0: as fast as can be
    int batch = 1;                   // so many packages go out in one piece
    double cutChance = 0;            // the connection ends in the middle of the package
    double damageChance = 0;         // its text is garbage
    double lossChance = 0;           // it never goes out
    bool isRefusing = false;         // new connections end at once
    int codeOfReplies = 200;         // for every request after the entry into the game
    double datagramLossChance = 0;   // on the way to and from a battle's room, like the next two
    double datagramRepeatChance = 0; // it comes twice
    double datagramDelayChance = 0;  // it comes late, after others
    double fileCutChance = 0;        // of a file that is fetched: its body ends somewhere
    double fileDamageChance = 0;     // one of its bytes is another
    double fileSpeed = 0;            // bytes a second; 0: as fast as can be
    std::string redirect = {};       // the host that the version check sends the client to
};

} // namespace Tools
