#pragma once

#include "client/publisher/standin/WebViewStandIn.h"

namespace Testing
{

/// A phone on which the publisher's layer was never started, whose dialogs answer themselves.
class FreshPhone
{
public:
    FreshPhone();
    ~FreshPhone();
    FreshPhone(const FreshPhone&) = delete;

    static GameOrvani::WebViewStandIn& GetView();
    /// The page is there, and nothing is on its way.
    static bool Shows(const std::string& address);
    /// Calls of its Android side that begin so, since the start.
    static std::vector<std::string> GetCalls(const std::string& start);

    std::vector<std::string> questions;
    std::deque<bool> answers; // to them; yes when there is none
};

} // namespace Testing
