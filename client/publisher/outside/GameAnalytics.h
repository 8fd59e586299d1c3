#pragma once

#include "client/publisher/outside/Outside.h"

namespace GameOrvani
{

/// The service of that name.
class GameAnalytics
{
public:
    struct Setup
    {
        std::string build;
        std::string gameKey;
        std::string secretKey;
        std::vector<std::string> currencies;
        std::vector<std::string> itemTypes;
    };
    enum class Status
    {
        Start,
        Complete,
        Fail
    };
    enum class Flow
    {
        Source, // earned
        Sink    // spent
    };

    virtual ~GameAnalytics() = default;
    virtual void Start(const Setup& setup) = 0;
    /// One to three parts.
    virtual void LogProgression(Status status, const std::vector<std::string>& parts,
                                std::optional<int> score) = 0;
    virtual void LogResource(Flow flow, const std::string& currency, int amount, const std::string& itemType,
                             const std::string& itemId) = 0;
};

template <> GameAnalytics& Outside<GameAnalytics>::GetStandIn();

} // namespace GameOrvani
