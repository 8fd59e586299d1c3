#pragma once

namespace GameOrvani
{

/// The one way to a service that is no part of the program. A phone's build sets its own; anywhere else a
/// stand-in answers, and keeps what it was asked.
template <class Service> class Outside
{
public:
    static Service& Get() { return own != nullptr ? *own : GetStandIn(); }
    /// Null brings the stand-in back.
    static void Set(Service* service) { own = service; }

private:
    static Service& GetStandIn(); // stands beside the stand-in

    static inline Service* own = nullptr;
};

} // namespace GameOrvani
