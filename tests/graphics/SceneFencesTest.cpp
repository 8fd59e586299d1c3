#include "engine/graphics/Graphics.h"
#include "engine/graphics/RenderTexture.h"
#include "engine/graphics/Texture2D.h"
#include "tests/support/DrawnWorld.h"

#include <dlfcn.h>
#include <pthread.h>
#include <unistd.h>

namespace
{

std::atomic<bool> isMachineBusy = false;
std::atomic<int> signals = 0;
std::atomic<int> lostLocks = 0;

/// The driver's fence has its lock in front of the condition.
bool IsLocked(const pthread_cond_t* condition)
{
    const int state = (reinterpret_cast<const pthread_mutex_t*>(condition) - 1)->__data.__lock;
    return state == 1 || state == 2;
}

} // namespace

/// Found before the library's own. Here the driver's threads tell that a scene is done, and still hold its
/// lock: a busy machine may stop them now.
extern "C" int pthread_cond_broadcast(pthread_cond_t* condition) noexcept
{
    using Broadcast = int (*)(pthread_cond_t*);
    static const auto real = reinterpret_cast<Broadcast>(dlsym(RTLD_NEXT, "pthread_cond_broadcast"));
    const int result = real(condition);
    if (isMachineBusy && gettid() != getpid() && IsLocked(condition) && ++signals % 5 == 0)
    {
        usleep(2000);
        lostLocks += IsLocked(condition) ? 0 : 1;
    }
    return result;
}

namespace
{

using Engine::Graphics;
using Engine::RenderTexture;
using Engine::Texture2D;

class SceneFences : public Testing::DrawnWorld
{
};

TEST_F(SceneFences, OutliveTheThreadsThatSignalThem)
{
    const std::array targets{Engine::MakeAsset<RenderTexture>("a", 64, 64, 0),
                             Engine::MakeAsset<RenderTexture>("b", 64, 64, 0)};
    isMachineBusy = true;
    for (size_t i = 0; i < 500; ++i)
    {
        Graphics::SetTarget(targets[i % 2].Get());
        Graphics::Clear(false, true);
    }
    for (int i = 0; i < 50; ++i) // the smaller pictures of a texture may be scenes, too
    {
        Graphics::Blit(Engine::MakeAsset<Texture2D>("c", 64, 64, Texture2D::Format::Rgba, true),
                       targets[0].Get());
    }
    Graphics::Finish();
    isMachineBusy = false;
    if (signals == 0)
    {
        GTEST_SKIP() << "this driver has no such fences";
    }
    EXPECT_EQ(lostLocks, 0) << "of " << signals;
}

} // namespace
