/*
 * Describes isDone and progress without setters, but allowActivation as a plain field.
 */
#include "engine/core/AsyncOperation.h"
#include "engine/core/Describe.h"

DESCRIBE(Engine::AsyncOperation, Engine::Object)
{
    Property("isDone", &Self::IsDone);
    Property("progress", &Self::GetProgress);
    Field("allowActivation", &Self::allowActivation);
}
