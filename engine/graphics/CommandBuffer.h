#pragma once

#include "engine/core/Asset.h"
#include "engine/core/Ref.h"

namespace Engine
{

class Material;
class Mesh;
class Renderer;

/// Draws that are recorded once and run at a named point of each camera that it is attached to.
class CommandBuffer
{
public:
    explicit CommandBuffer(std::string name) : name(std::move(name)) {}

    const std::string& GetName() const { return name; }
    void Clear();
    bool IsEmpty() const { return commands.empty(); }

    static constexpr int AllPasses = -1;

    /// Of the current target, not its depth.
    void DrawMesh(Held<Mesh> mesh, const Matrix4& objectToWorld, Held<Material> material, int subMesh = 0,
                  int pass = AllPasses);
    /// At its place and in its pose at the time of drawing. Skipped once it is gone or off.
    void DrawRenderer(Renderer& renderer, Held<Material> material, int subMesh = 0, int pass = AllPasses);

    void Run() const;

private:
    enum class Kind
    {
        Mesh,
        Renderer
    };
    struct Command
    {
        Kind kind = Kind::Mesh;
        Held<Engine::Mesh> mesh;
        Ref<Engine::Renderer> renderer;
        Held<Material> material;
        Matrix4 matrix{1};
        int subMesh = 0;
        int pass = AllPasses;
    };

    std::string name;
    std::vector<Command> commands;
};

} // namespace Engine
