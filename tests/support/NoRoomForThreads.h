#pragma once

#include <pthread.h>

namespace Testing
{

/// While it lives no thread can be begun, as on a machine that has too many.
class NoRoomForThreads
{
public:
    NoRoomForThreads()
    {
        pthread_getattr_default_np(&usual);
        pthread_attr_t huge = usual;
        pthread_attr_setstacksize(&huge, size_t{1} << 47); // more than there are addresses
        pthread_setattr_default_np(&huge);
    }
    ~NoRoomForThreads()
    {
        pthread_setattr_default_np(&usual);
        pthread_attr_destroy(&usual);
    }
    NoRoomForThreads(const NoRoomForThreads&) = delete;

private:
    pthread_attr_t usual{};
};

} // namespace Testing
