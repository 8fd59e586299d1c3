#pragma once

namespace GameOrvani
{

class OrvaniSDK;

/// Asks the player to rate the game in the store; whoever won't is asked what he misses. The menu makes room
/// for that.
class RatingPrompt
{
public:
    explicit RatingPrompt(OrvaniSDK& sdk) : sdk(sdk) {}

    void AskRating();

private:
    void AskComment();

    OrvaniSDK& sdk;
    bool bShowMenuAfterRating = false;
};

} // namespace GameOrvani
