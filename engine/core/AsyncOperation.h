#pragma once

#include "engine/core/Object.h"

namespace Engine
{

/// Something that ends on a later frame. Routines wait for it with `co_await operation`.
class AsyncOperation : public Object
{
public:
    virtual bool IsDone() const { return isDone; }
    virtual float GetProgress() const { return isDone ? 1.0f : progress; }

    /// A scene that is loaded waits at 90 % until it may take over.
    bool allowActivation = true;

    void SetProgress(float value) { progress = value; }
    void Finish() { isDone = true; }

private:
    bool isDone = false;
    float progress = 0;
};

} // namespace Engine
