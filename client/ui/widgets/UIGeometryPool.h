#pragma once

namespace Client
{

/// Buffers of a widget's mesh.
struct UIGeometry
{
    explicit UIGeometry(int capacity);
    /// Keeps the room.
    void Clear();

    std::vector<Engine::Vector3> verts; // in the widget's space
    std::vector<Engine::Vector2> uvs;
    std::vector<Engine::Color> cols;
    std::vector<Engine::Vector3> mRtpVerts; // in the panel's
    int poolID = 0;                         // the capacity that it was made with
    bool isFree = false;
};

/// Keeps such buffers for the next widget. They live as long as their pool.
class UIGeometryPool
{
public:
    UIGeometryPool(int uiGeometryInitialCapacity, int uiGeometryVerticesCapacity);

    UIGeometry& Get();
    /// Empties it. A second release is an error in the log and changes nothing.
    void Release(UIGeometry& element);

    int GetCountAll() const { return static_cast<int>(all.size()); }
    int GetCountInactive() const { return static_cast<int>(m_Stack.size()); }
    int GetCountActive() const { return GetCountAll() - GetCountInactive(); }

private:
    UIGeometry& Make();

    std::vector<std::unique_ptr<UIGeometry>> all;
    std::vector<UIGeometry*> m_Stack; // the free ones
    int uiGeometryVerticesCapacity;
};

} // namespace Client
