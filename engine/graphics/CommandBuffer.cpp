/*
 * Records draws of meshes and renderers and plays them back in the order of recording. Run()
 * leaves the list as it is, so a buffer can run again and again until Clear() empties it.
 */
#include "engine/graphics/CommandBuffer.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/Renderer.h"

namespace Engine
{

void CommandBuffer::Clear()
{
    commands.clear();
}

void CommandBuffer::DrawMesh(Held<Mesh> mesh, const Matrix4& objectToWorld, Held<Material> material,
                             int subMesh, int pass)
{
    Command command;
    command.kind = Kind::Mesh;
    command.mesh = std::move(mesh);
    command.material = std::move(material);
    command.matrix = objectToWorld;
    command.subMesh = subMesh;
    command.pass = pass;
    commands.push_back(std::move(command));
}

void CommandBuffer::DrawRenderer(Renderer& renderer, Held<Material> material, int subMesh, int pass)
{
    Command command;
    command.kind = Kind::Renderer;
    command.renderer = renderer;
    command.material = std::move(material);
    command.subMesh = subMesh;
    command.pass = pass;
    commands.push_back(std::move(command));
}

void CommandBuffer::Run() const
{
    for (const Command& command : commands)
    {
        Engine::Renderer* renderer = command.renderer.Get();
        // A command recorded for a renderer has no mesh, so it is skipped once the renderer is
        // gone.
        const bool isThere = renderer != nullptr ? renderer->IsOn() : static_cast<bool>(command.mesh);
        if (!isThere || !command.material)
        {
            continue;
        }
        // A renderer's matrix is read at each run and follows the object; a mesh keeps the one
        // recorded with it.
        const Matrix4 matrix = renderer != nullptr ? renderer->GetMatrix() : command.matrix;
        // A single pass 2 gives first 2 and end 3, thus one round.
        const int first = command.pass == AllPasses ? 0 : command.pass;
        const int end = command.pass == AllPasses ? command.material->GetPassCount() : command.pass + 1;
        for (int pass = first; pass < end; ++pass)
        {
            if (!Graphics::SelectPass(*command.material, pass, matrix))
            {
                continue;
            }
            if (renderer != nullptr)
            {
                // A negative subMesh becomes part 0, since the cast would turn it into a huge
                // index.
                renderer->DrawPart(static_cast<size_t>(std::max(command.subMesh, 0)));
            }
            else
            {
                command.mesh->Draw(command.subMesh);
            }
        }
    }
}

} // namespace Engine
