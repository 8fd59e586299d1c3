/*
 * Lends out mesh buffers and takes them back emptied, so that their memory is used again; the pool
 * owns its buffers through all, while m_Stack merely points at the free ones.
 */
#include "client/ui/widgets/UIGeometryPool.h"
#include "engine/core/Log.h"

namespace Client
{

UIGeometry::UIGeometry(int capacity) : poolID(capacity)
{
    const auto room = static_cast<size_t>(std::max(capacity, 0));
    verts.reserve(room);
    uvs.reserve(room);
    cols.reserve(room);
    mRtpVerts.reserve(room);
}

void UIGeometry::Clear()
{
    verts.clear();
    uvs.clear();
    cols.clear();
    mRtpVerts.clear();
}

UIGeometryPool::UIGeometryPool(int uiGeometryInitialCapacity, int uiGeometryVerticesCapacity)
    : uiGeometryVerticesCapacity(uiGeometryVerticesCapacity)
{
    for (int i = 0; i < uiGeometryInitialCapacity; ++i)
    {
        // New buffers start as not free, so Release accepts them and puts them on the stack.
        Release(Make());
    }
}

UIGeometry& UIGeometryPool::Make()
{
    return *all.emplace_back(std::make_unique<UIGeometry>(uiGeometryVerticesCapacity));
}

UIGeometry& UIGeometryPool::Get()
{
    if (m_Stack.empty())
    {
        return Make();
    }
    UIGeometry& top = *m_Stack.back();
    m_Stack.pop_back();
    top.isFree = false;
    return top;
}

void UIGeometryPool::Release(UIGeometry& element)
{
    // Pushing a buffer twice would let Get hand it to two widgets at once.
    if (std::exchange(element.isFree, true))
    {
        Engine::Log::Error("Internal error. Trying to destroy object that is already released to pool.");
        return;
    }
    element.Clear();
    m_Stack.push_back(&element);
}

} // namespace Client
