/*
 * Draws the scene through the cameras that are on and converts points between world, viewport and
 * screen. DrawFrame() takes the cameras by depth; for each, Draw() raises the callbacks, has a
 * Sight collect and sort the renderer parts inside the frustum, and draws opaque parts, sky and
 * transparent parts. Sights nest and the current view is put back at the end, so a callback can
 * draw another camera in the middle. The matrix getters serve both the drawing and the point
 * conversions.
 */
#include "engine/graphics/Camera.h"
#include "engine/core/Describe.h"
#include "engine/graphics/CommandBuffer.h"
#include "engine/graphics/Display.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/Mesh.h"
#include "engine/graphics/Renderer.h"
#include "engine/graphics/RenderSettings.h"
#include "engine/graphics/ShaderProgram.h"
#include "engine/graphics/Texture2D.h"
#include "engine/scene/Hooks.h"
#include "engine/scene/Node.h"
#include "engine/scene/World.h"

#include <glm/geometric.hpp>
#include <glm/matrix.hpp>

namespace Engine
{

namespace
{

// Queues up to 2500 are drawn before the sky, 2501 and above after it.
constexpr int LastOpaqueQueue = 2500;

std::vector<Camera*>& GetCameras()
{
    // Made at the first call, so a camera can register whatever the order in which static objects
    // of different files are initialised.
    static std::vector<Camera*> cameras;
    return cameras;
}

/// In their order of drawing.
void AddThoseOn(std::vector<Camera*>& cameras)
{
    for (Camera* camera : GetCameras())
    {
        if (camera->IsOn())
        {
            // upper_bound places a camera behind those of equal depth, so ties draw in the order
            // of their making: depths 0, 1, 0 give the first, the third, then the second.
            const auto place =
                std::upper_bound(cameras.begin(), cameras.end(), camera->depth,
                                 [](float depth, const Camera* other) { return depth < other->depth; });
            cameras.insert(place, camera);
        }
    }
}

const World::System cameraTurn(World::Turn::Cameras, "cameras",
                               [](float)
                               {
                                   if (Camera::IsDrawingFrames())
                                   {
                                       Camera::DrawFrame();
                                   }
                               });

/// One part of a renderer that a camera has in sight.
struct Item
{
    // A Ref, because a callback between finding and drawing may destroy the renderer.
    Ref<Renderer> renderer;
    // IsThere() compares this pointer with the part's present material without following it, so an
    // item whose material was replaced is skipped.
    Material* material;
    size_t part;
    int queue;
    int order;
    float distance;
    uint64_t serial;

    /// A callback may have changed it since it was found.
    bool IsThere() const
    {
        return renderer && renderer->IsOn() && renderer->GetPartMaterial(part) == material;
    }
};

// Queue decides first, then sorting order, then distance: opaque parts go near to far, so that
// near ones can hide far ones early, transparent ones far to near, so that they blend over what
// lies behind. At queue 3000, distance 9 comes before 5. Serial and part settle ties, which
// std::sort would otherwise leave in no fixed order.
bool IsBefore(const Item& a, const Item& b)
{
    const bool isTransparent = a.queue > LastOpaqueQueue;
    if (a.queue != b.queue)
    {
        return a.queue < b.queue;
    }
    if (a.order != b.order)
    {
        return a.order < b.order;
    }
    if (a.distance != b.distance)
    {
        return isTransparent ? a.distance > b.distance : a.distance < b.distance;
    }
    return a.serial != b.serial ? a.serial < b.serial : a.part < b.part;
}

/// The planes of what a camera has in sight, in the world.
class Frustum
{
public:
    // A point is inside when x, y and z each lie between -w and w, so each plane is row 3 plus or
    // minus one of the rows 0 to 2. The transpose is there because glm's index gives columns. For
    // i = 3 the plane is row 3 - row 1, the upper edge.
    explicit Frustum(const Matrix4& worldToClip)
    {
        const Matrix4 rows = glm::transpose(worldToClip);
        for (int i = 0; i < 6; ++i)
        {
            planes[static_cast<size_t>(i)] = i % 2 == 0 ? rows[3] + rows[i / 2] : rows[3] - rows[i / 2];
        }
    }
    // Compares the centre's distance from each plane with the box's reach along the normal; lying
    // wholly outside one plane drops it. The planes aren't normalised, which does no harm as
    // distance and reach scale alike. A box outside near a corner of the frustum may still pass.
    bool Sees(const Mesh::Bounds& bounds, const Matrix4& objectToWorld) const
    {
        const Vector3 center = TransformPoint(objectToWorld, bounds.center);
        return std::all_of(planes.begin(), planes.end(),
                           [&](const Vector4& plane)
                           {
                               const Vector3 normal(plane);
                               float reach = 0;
                               for (int i = 0; i < 3; ++i)
                               {
                                   reach += std::abs(glm::dot(normal, Vector3(objectToWorld[i]))) *
                                            bounds.extents[i];
                               }
                               return glm::dot(normal, center) + plane.w + reach >= 0;
                           });
    }

private:
    std::array<Vector4, 6> planes;
};

/// Lists of what is in sight, one for each camera that draws inside another's callbacks; their memory stays.
class Sight
{
public:
    // Takes the list at the current depth and adds one when the nesting is deeper than before. The
    // lists are in a deque because emplace_back leaves its elements where they are, while outer
    // Sights still point to theirs.
    Sight()
    {
        if (depth == lists.size())
        {
            lists.emplace_back();
        }
        items = &lists[depth++];
        items->clear();
    }
    // A copy would lower the depth twice for one list taken.
    Sight(const Sight&) = delete;
    ~Sight() { --depth; }

    void Find(const Camera& camera, const Graphics::View& view)
    {
        const Frustum frustum(view.viewToClip * view.worldToView);
        for (Renderer* renderer : Renderer::All())
        {
            // Layer 3 is seen when bit 3 is set: a mask of 8 shifted right by 3 ends in 1.
            if (!renderer->IsOn() || (camera.cullingMask >> renderer->GetNode().GetLayer() & 1) == 0)
            {
                continue;
            }
            const Matrix4 matrix = renderer->GetMatrix();
            const auto bounds = renderer->GetBounds();
            // Without bounds a renderer can't be culled, and its origin serves as the centre for
            // sorting.
            if (bounds && !frustum.Sees(*bounds, matrix))
            {
                continue;
            }
            const Vector3 center = TransformPoint(matrix, bounds ? bounds->center : Vector3(0));
            // Depth along the view, not the straight distance to the camera.
            const float distance = TransformPoint(view.worldToView, center).z;
            for (size_t part = 0; part < renderer->GetPartCount(); ++part)
            {
                if (Material* material = renderer->GetPartMaterial(part))
                {
                    items->push_back({renderer, material, part, material->GetRenderQueue(),
                                      renderer->GetSortingOrder(), distance, renderer->GetSerial()});
                }
            }
        }
        std::sort(items->begin(), items->end(), &IsBefore);
    }

    /// Of the camera whose callbacks run.
    static bool HasReaderOf(PropertyId value)
    {
        // The innermost Sight belongs to the camera whose callback runs; with none alive the
        // answer is no. Sub-shader 0 is the one that drawing without a replacement uses.
        return depth > 0 &&
               std::ranges::any_of(lists[depth - 1],
                                   [value](const Item& item)
                                   {
                                       if (!item.IsThere())
                                       {
                                           return false;
                                       }
                                       Shader& shader = *item.material->GetShader();
                                       return std::ranges::any_of(
                                           shader.GetSubShaders()[0].passes, [&](Shader::Pass& pass)
                                           { return shader.GetProgram(pass, *item.material).Reads(value); });
                                   });
    }

    // Draws one half of the sorted list, opaque or transparent. Presence and matrix are read again
    // here, since callbacks may have switched off, moved or destroyed objects after Find().
    void Draw(bool transparent, Shader* replacement, std::string_view tag) const
    {
        for (const Item& item : *items)
        {
            if ((item.queue > LastOpaqueQueue) != transparent || !item.IsThere())
            {
                continue;
            }
            Shader& shader = replacement != nullptr ? *replacement : *item.material->GetShader();
            const int subShader =
                replacement != nullptr ? Choose(shader, *item.material->GetShader(), tag) : 0;
            if (subShader < 0)
            {
                continue;
            }
            const Matrix4 matrix = item.renderer->GetMatrix();
            const auto passes = shader.GetSubShaders()[static_cast<size_t>(subShader)].passes.size();
            for (size_t pass = 0; pass < passes; ++pass)
            {
                if (Graphics::SelectPass(*item.material, shader, subShader, static_cast<int>(pass), matrix))
                {
                    item.renderer->DrawPart(item.part);
                }
            }
        }
    }

private:
    /// The replacement's sub-shader for an object with this shader; -1: it isn't drawn.
    static int Choose(Shader& replacement, Shader& own, std::string_view tag)
    {
        if (tag.empty())
        {
            return 0;
        }
        // The first replacement sub-shader with the same tag value wins: if the object's shader
        // says "A" and the replacement has "B" and "A", the result is 1. An object whose shader
        // lacks the tag gets -1.
        const std::string* wanted = own.GetSubShaders()[0].FindTag(tag);
        const auto& subShaders = replacement.GetSubShaders();
        for (size_t i = 0; wanted != nullptr && i < subShaders.size(); ++i)
        {
            const std::string* value = subShaders[i].FindTag(tag);
            if (value != nullptr && *value == *wanted)
            {
                return static_cast<int>(i);
            }
        }
        return -1;
    }

    static inline std::deque<std::vector<Item>> lists;
    static inline size_t depth = 0;
    std::vector<Item>* items;
};

// Divides by the resulting w, as a perspective matrix requires: (4, 2, 6, 2) becomes (2, 1, 3). A
// w of 0 is left undivided.
Vector3 ThroughMatrix(const Matrix4& matrix, Vector3 point)
{
    const Vector4 result = matrix * Vector4(point, 1);
    return Vector3(result) / (result.w != 0 ? result.w : 1);
}

} // namespace

void Camera::DrawFrame()
{
    Graphics::StartFrame();
    RenderTexture::TidyPool();
    Texture2D::TidyUnseen();
    Graphics::SetTarget(nullptr);
    static std::vector<Camera*> cameras; // kept for its memory
    // The walk goes over a separate list because callbacks may make or destroy cameras. The list
    // is static, so a callback must not call DrawFrame() itself: it would clear the list being
    // walked.
    cameras.clear();
    AddThoseOn(cameras);
    for (Camera* camera : cameras)
    {
        if (camera->IsOn()) // another's callback may have ended it; its memory goes after the frame
        {
            camera->Render();
        }
    }
    // Cameras may have left another target behind; the GUI callbacks are to draw onto the display,
    // over the cameras' picture.
    Graphics::SetTarget(nullptr);
    Hooks::RaiseGui();
    Graphics::EndFrame();
}

Camera::Camera()
{
    GetCameras().push_back(this);
}

Camera::~Camera()
{
    // std::erase keeps the others in order, on which the drawing order of equal depths rests.
    std::erase(GetCameras(), this);
}

Camera* Camera::GetMain()
{
    // In drawing order, so of several tagged cameras the one with the lowest depth wins.
    for (Camera* camera : GetAll())
    {
        if (camera->GetNode().GetTag() == "MainCamera")
        {
            return camera;
        }
    }
    return nullptr;
}

std::vector<Camera*> Camera::GetAll()
{
    std::vector<Camera*> cameras;
    AddThoseOn(cameras);
    return cameras;
}

bool Camera::SeesReaderOf(PropertyId value)
{
    return Sight::HasReaderOf(value);
}

void Camera::Render()
{
    Draw(nullptr, {});
}

void Camera::RenderWithShader(const Held<Shader>& replacement, std::string_view tag)
{
    Draw(replacement.Get(), tag);
}

void Camera::Draw(Shader* replacement, std::string_view tag)
{
    const Ref<Camera> self(this); // a callback may destroy it
    const Graphics::KeptTarget keptTarget;
    // Graphics has one current view; if it weren't put back, a camera drawn inside a callback
    // would leave the outer one drawing from the wrong place.
    const Graphics::View keptView = Graphics::GetView();
    {
        Hooks::Raise(GetNode(), Hooks::Camera::BeforeCull);
        // Made after "before cull" and alive through the later callbacks, so that SeesReaderOf()
        // finds this camera's list during "before render".
        Sight sight;
        Graphics::View view;
        if (self)
        {
            view = {GetWorldToView(), GetProjection(), nearClipPlane, farClipPlane};
            // Without an open display the list stays empty, but the callbacks are raised all the
            // same.
            if (Display::IsOpen())
            {
                sight.Find(*this, view);
            }
            Hooks::Raise(GetNode(), Hooks::Camera::BeforeRender);
        }
        // Asked again because "before render" may have destroyed the camera, whose members are
        // read from here on.
        if (self)
        {
            Graphics::SetTarget(target.Get());
            Graphics::SetView(view);
            ClearTarget();
            const auto run = [this](Moment moment)
            {
                for (const auto& buffer : buffers[static_cast<size_t>(moment)])
                {
                    buffer->Run();
                }
            };
            run(Moment::BeforeOpaque);
            sight.Draw(false, replacement, tag);
            run(Moment::AfterOpaque);
            // The sky follows the opaque parts, whose depth can hide it, and precedes the
            // transparent ones, which blend over it. ClearTarget() has filled in the background
            // colour by now, so that shows where no sky is drawn.
            if (clear == Clear::Skybox && replacement == nullptr && RenderSettings::skybox &&
                Graphics::SelectPass(*RenderSettings::skybox))
            {
                const float size = farClipPlane; // its shader puts it at the far end anyway
                // The last column of the inverse view matrix is the camera's place, so the cube
                // surrounds it wherever it goes.
                Graphics::DrawMesh(*Mesh::Cube(), Compose(Vector3(glm::inverse(view.worldToView)[3]),
                                                          {1, 0, 0, 0}, Vector3(size)));
            }
            sight.Draw(true, replacement, tag);
            run(Moment::AfterTransparent);
            // The callback may destroy the camera, so nothing after it reads a member.
            Hooks::Raise(GetNode(), Hooks::Camera::AfterRender);
        }
    }
    Graphics::SetView(keptView);
}

void Camera::ClearTarget()
{
    const Rect pixels = GetPixels();
    // Comes before the early return, since drawing needs the viewport even when nothing is
    // cleared.
    Graphics::SetViewport(pixels);
    if (clear == Clear::Nothing)
    {
        return;
    }
    const bool isPart = viewport != Rect{0, 0, 1, 1};
    if (isPart)
    {
        Graphics::SetClip(pixels); // the rest of the target is another's
    }
    Graphics::Clear(true, clear != Clear::Depth, background);
    Graphics::ClearClip();
}

void Camera::CopyFrom(const Camera& other)
{
    // Copies the base class alone: a field added to CameraSettings is taken along, while the
    // command buffers stay as they are.
    static_cast<CameraSettings&>(*this) = other;
    // A view matrix set by hand would outrank the node's new place.
    worldToView.reset();
    GetNode().SetPosition(other.GetNode().GetPosition());
    GetNode().SetRotation(other.GetNode().GetRotation());
}

void Camera::SetTarget(Held<RenderTexture> texture)
{
    target = std::move(texture);
}

void Camera::Attach(Moment moment, std::shared_ptr<const CommandBuffer> buffer)
{
    buffers[static_cast<size_t>(moment)].push_back(std::move(buffer));
}

void Camera::Detach(Moment moment, const CommandBuffer& buffer)
{
    // Removes each attachment of the buffer at that moment, so one call also undoes a double
    // attach.
    std::erase_if(buffers[static_cast<size_t>(moment)],
                  [&buffer](const auto& attached) { return attached.get() == &buffer; });
}

Rect Camera::GetPixels() const
{
    const RenderTexture* texture = target.Get();
    const auto width = static_cast<float>(texture != nullptr ? texture->GetWidth() : Display::GetWidth());
    const auto height = static_cast<float>(texture != nullptr ? texture->GetHeight() : Display::GetHeight());
    // What lies outside of the target is cut off.
    const float left = Clamp01(viewport.x);
    const float bottom = Clamp01(viewport.y);
    const float right = Clamp01(viewport.x + viewport.width);
    const float top = Clamp01(viewport.y + viewport.height);
    // The size follows from the clamped edges: x = -0.25 and width 0.75 on a target 800 wide give
    // left 0, right 0.5 and 400 pixels.
    return {left * width, bottom * height, (right - left) * width, (top - bottom) * height};
}

float Camera::GetAspect() const
{
    if (aspect > 0)
    {
        return aspect;
    }
    const Rect pixels = GetPixels();
    return pixels.height > 0 ? pixels.width / pixels.height : 1;
}

Matrix4 Camera::GetWorldToView() const
{
    // Composed with scale 1, so a scaled node doesn't stretch the picture.
    return worldToView ? *worldToView
                       : glm::inverse(Compose(GetNode().GetPosition(), GetNode().GetRotation(), Vector3(1)));
}

Matrix4 Camera::GetProjection() const
{
    if (projection)
    {
        return *projection;
    }
    const float near = nearClipPlane;
    // Planes set alike would make far - near zero, by which the lines below divide.
    const float far = std::max(farClipPlane, near + 0.001f);
    Matrix4 matrix(0);
    if (isOrthographic)
    {
        // Size 5 with aspect 2 shows x from -10 to 10 and y from -5 to 5. The sign is dropped, and
        // 0 is raised to avoid dividing by it.
        const float halfHeight = std::max(std::abs(orthographicSize), 1e-5f);
        matrix[0][0] = 1 / (halfHeight * GetAspect());
        matrix[1][1] = 1 / halfHeight;
        matrix[2][2] = 2 / (far - near);
        // Near goes to -1 and far to 1: with planes at 1 and 3, z becomes z - 2.
        matrix[3][2] = -(far + near) / (far - near);
        matrix[3][3] = 1;
        return matrix;
    }
    // The limits keep the tangent off 0 and off its pole at a half angle of 90 degrees; a field of
    // 90 gives slope 1.
    const float slope = std::tan(std::clamp(fieldOfView, 0.01f, 179.0f) * Radians / 2);
    matrix[0][0] = 1 / (slope * GetAspect());
    matrix[1][1] = 1 / slope;
    // After the division by w, which is the view z, depth again runs from -1 to 1. With planes at
    // 1 and 3 the terms are 2 and -3: z = 1 gives -1 / 1, z = 3 gives 3 / 3.
    matrix[2][2] = (far + near) / (far - near);
    matrix[2][3] = 1;
    matrix[3][2] = -2 * far * near / (far - near);
    return matrix;
}

Matrix4 Camera::GetObliqueProjection(const Vector4& plane) const
{
    // The third row becomes the plane, scaled so that the far plane still holds the frustum's far corner.
    Matrix4 matrix = GetProjection();
    const auto sign = [](float value) { return value > 0 ? 1.0f : value < 0 ? -1.0f : 0.0f; };
    // The far corner on the side to which the plane's normal points, brought back into view space.
    // Its product with the plane must not be 0, as the next line divides by it.
    const Vector4 corner = glm::inverse(matrix) * Vector4(sign(plane.x), sign(plane.y), 1, 1);
    const Vector4 scaled = plane * (2 / glm::dot(plane, corner));
    for (int column = 0; column < 4; ++column)
    {
        // On the plane the scaled product is 0, so z = -w, the near limit. At the corner it is 2
        // and w is 1, so z = 2 - 1 = w, the far limit.
        matrix[column][2] = scaled[column] - matrix[column][3];
    }
    return matrix;
}

Vector3 Camera::WorldToViewport(Vector3 point) const
{
    const Matrix4 toView = GetWorldToView();
    const Vector3 clip = ThroughMatrix(GetProjection() * toView, point);
    // Clip 0 becomes 0.5, the middle. z is the view depth, as ViewportToWorld() takes it, and is
    // negative behind the camera.
    return {clip.x * 0.5f + 0.5f, clip.y * 0.5f + 0.5f, TransformPoint(toView, point).z};
}

Vector3 Camera::ViewportToWorld(Vector3 point) const
{
    // The point's z is a distance along the view, while the inverse matrix needs a clip depth, so
    // it goes through the projection first.
    const Matrix4 toClip = GetProjection();
    // Any point of that depth gives the clip depth.
    const float depthInClip = ThroughMatrix(toClip, {0, 0, point.z}).z;
    const Matrix4 toWorld = glm::inverse(toClip * GetWorldToView());
    return ThroughMatrix(toWorld, {point.x * 2 - 1, point.y * 2 - 1, depthInClip});
}

Vector3 Camera::WorldToScreen(Vector3 point) const
{
    const Vector3 share = WorldToViewport(point);
    const Rect pixels = GetPixels();
    return {pixels.x + share.x * pixels.width, pixels.y + share.y * pixels.height, share.z};
}

Vector3 Camera::ScreenToWorld(Vector3 point) const
{
    const Rect pixels = GetPixels();
    // Pixel 300 in a viewport that starts at 200 and is 400 wide gives 0.25. The lower limit of 1
    // avoids dividing by an empty viewport's size.
    return ViewportToWorld({(point.x - pixels.x) / std::max(pixels.width, 1.0f),
                            (point.y - pixels.y) / std::max(pixels.height, 1.0f), point.z});
}

Ray Camera::ScreenToRay(Vector3 point) const
{
    // The ray starts on the near plane, not at the camera. Taking its direction from two points
    // serves both kinds of projection, as orthographic rays don't meet at the camera.
    const Vector3 start = ScreenToWorld({point.x, point.y, nearClipPlane});
    const Vector3 end = ScreenToWorld({point.x, point.y, farClipPlane});
    return {start, Normalized(end - start)};
}

} // namespace Engine

DESCRIBE_ENUM(Engine::CameraSettings::Clear, Skybox, SolidColor, Depth, Nothing)

DESCRIBE(Engine::Camera, Engine::Component)
{
    Field("fieldOfView", &Self::fieldOfView);
    Field("nearClipPlane", &Self::nearClipPlane);
    Field("farClipPlane", &Self::farClipPlane);
    Field("orthographic", &Self::isOrthographic);
    Field("orthographicSize", &Self::orthographicSize);
    Field("rect", &Self::viewport);
    Field("cullingMask", &Self::cullingMask);
    Field("clearFlags", &Self::clear);
    Field("backgroundColor", &Self::background);
    Field("depth", &Self::depth);
    Field("allowHDR", &Self::allowsHdr);
    Field("allowMSAA", &Self::allowsMultiSample);
    // Reading gives the aspect in effect, writing stores the raw field. Writing back a value just
    // read therefore fixes the aspect, which then no longer follows the viewport; writing 0 frees
    // it.
    Property(
        "aspect", &Self::GetAspect, +[](Self& self, float value) { self.aspect = value; });
    Property(
        "targetTexture", +[](Self& self) { return self.target; },
        +[](Self& self, const Engine::Held<Engine::RenderTexture>& value) { self.SetTarget(value); });
    StaticProperty("main", &Self::GetMain);
    Method("Render", &Self::Render);
    Method("CopyFrom", &Self::CopyFrom);
    Method("WorldToScreenPoint", &Self::WorldToScreen);
    Method("ScreenToWorldPoint", &Self::ScreenToWorld);
    Method("WorldToViewportPoint", &Self::WorldToViewport);
    Method("ViewportToWorldPoint", &Self::ViewportToWorld);
}
