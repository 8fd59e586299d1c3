/*
 * Holds the drawing state that all callers share, namely target, viewport, clip, view and selected
 * pass, and turns it into OpenGL calls. Between StartFrame and EndFrame a caller sets target and
 * view, selects a pass and draws; PrepareDraw comes before the draw call itself and uploads a
 * changed view. State is cached and sent only when it differs, so code that alters it directly has
 * to reset the matching flag or `selection.pass`. The display's own target is kept as null, and
 * both its clearing and its depths are put off until something needs them.
 */
#include "engine/graphics/Graphics.h"
#include "engine/graphics/Display.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/Mesh.h"
#include "engine/graphics/QuadBuffer.h"
#include "engine/graphics/RenderSettings.h"
#include "engine/graphics/RenderTexture.h"
#include "engine/graphics/SceneFences.h"
#include "engine/graphics/ShaderProgram.h"
#include "engine/scene/Time.h"

#include <GLES3/gl32.h>
#include <glm/gtc/matrix_inverse.hpp>

namespace Engine
{

const std::array<Vector2, 4> Graphics::UnitSquareCorners = {Vector2(0, 0), Vector2(0, 1), Vector2(1, 1),
                                                            Vector2(1, 0)};

namespace
{

/// As the shaders' block "View" lays it out.
struct ViewBlock
{
    // Only matrices and vectors of four, which need no padding between them in a uniform block. A
    // smaller type here could shift what follows against the shader.
    Matrix4 worldToView;
    Matrix4 viewToClip;
    Matrix4 worldToClip;
    Vector4 cameraPosition;
    Vector4 clipRange;
    Vector4 targetSize;
    Vector4 time;
    Vector4 ambientLight;
    Vector4 fogColor;
    Vector4 fogRange;
};

// Takes the mesh's positions as clip coordinates, so the current view doesn't matter, and neither
// tests nor writes depths.
constexpr const char* CopyShader = R"(
@property texture _MainTex black
@pass copy
@cull off
@depthtest always
@depthwrite off
@vertex
out vec2 place;
void main() { place = uv; gl_Position = vec4(position, 1); }
@fragment
uniform sampler2D _MainTex;
in vec2 place;
void main() { result = texture(_MainTex, place); }
)";

// What the device was last set up with. Values are compared by version, not by content. No program
// means that nothing can be drawn; a null pass alone makes the next SelectPass apply all state
// again.
struct Selection
{
    ShaderProgram* program = nullptr;
    const Shader::Pass* pass = nullptr;
    uint64_t values = 0;
    uint64_t globals = 0;
    uint32_t textures = 0;
};

Ref<RenderTexture> currentTarget; // null: the display's
// Whether the device still has the current target bound. False makes EnsureTarget bind it before
// the next use.
bool isTargetKnown = false;
bool isTargetDrawn = false; // something was, since it is the target
Rect viewport;
Graphics::View view;
bool isViewChanged = true;
// Mirrors the scissor test, so that clears of the whole target can lift it and put it back.
bool isClipped = false;
bool isLastFrameShown = false; // on the display, which waits to be cleared: most frames clear it themselves
int framesWithoutDepths = 0;   // drawn on the display since something needed them
bool isCullingInverted = false;
Selection selection;
Graphics::Counters counters;
Graphics::Counters lastCounters;

GLenum ToTest(Shader::State::Test test)
{
    return GL_NEVER + static_cast<GLenum>(test); // GL counts them in this order
}

void Switch(GLenum what, bool on)
{
    if (on)
    {
        glEnable(what);
    }
    else
    {
        glDisable(what);
    }
}

GLenum ToFactor(const Shader::BlendFactor& factor, const ShaderValues& values, const Shader& shader)
{
    constexpr GLenum factors[] = {GL_ZERO,
                                  GL_ONE,
                                  GL_DST_COLOR,
                                  GL_SRC_COLOR,
                                  GL_ONE_MINUS_DST_COLOR,
                                  GL_SRC_ALPHA,
                                  GL_ONE_MINUS_SRC_COLOR,
                                  GL_DST_ALPHA,
                                  GL_ONE_MINUS_DST_ALPHA,
                                  GL_SRC_ALPHA_SATURATE,
                                  GL_ONE_MINUS_SRC_ALPHA};
    int number = factor.number;
    // A property goes before the fixed number: first the caller's own value, then the shader's
    // default. Clamping keeps the index inside the table's 11 entries, and fractions are cut off:
    // 5.9 gives 5, GL_SRC_ALPHA, and 12 gives 10, GL_ONE_MINUS_SRC_ALPHA.
    if (factor.property != PropertyId())
    {
        const auto* entry = values.FindOwn(factor.property);
        entry = entry != nullptr ? entry : shader.FindDefault(factor.property);
        number = entry != nullptr ? static_cast<int>(std::clamp(entry->vector.x, 0.0f, 10.0f)) : number;
    }
    return factors[number];
}

void ApplyMasks(const Shader::State& state)
{
    glDepthMask(state.writesDepth ? GL_TRUE : GL_FALSE);
    // Bits from the lowest: red, green, blue, alpha. A mask of 7 leaves alpha alone.
    glColorMask((state.colorMask & 1) != 0, (state.colorMask & 2) != 0, (state.colorMask & 4) != 0,
                (state.colorMask & 8) != 0);
}

void Apply(const Shader::State& state, const ShaderValues& values, const Shader& shader)
{
    using State = Shader::State;
    Switch(GL_CULL_FACE, state.cull != State::Cull::Off);
    glCullFace(state.cull == State::Cull::Front ? GL_FRONT : GL_BACK);
    // OpenGL writes no depths while the test is off, so a pass that tests nothing but writes them
    // keeps it on. Stencils below work the same way.
    Switch(GL_DEPTH_TEST, state.depthTest != State::Test::Always || state.writesDepth);
    glDepthFunc(ToTest(state.depthTest));
    ApplyMasks(state);
    Switch(GL_BLEND, state.blends);
    if (state.blends)
    {
        // The first two factors are for colour, the last two for alpha.
        glBlendFuncSeparate(
            ToFactor(state.blend[0], values, shader), ToFactor(state.blend[1], values, shader),
            ToFactor(state.blend[2], values, shader), ToFactor(state.blend[3], values, shader));
    }
    Switch(GL_POLYGON_OFFSET_FILL, state.depthOffset != 0);
    glPolygonOffset(state.depthOffset, state.depthOffset);
    Switch(GL_STENCIL_TEST, state.writesStencil || state.stencilTest != State::Test::Always);
    glStencilFunc(ToTest(state.stencilTest), state.stencil, 0xff);
    glStencilOp(GL_KEEP, GL_KEEP, state.writesStencil ? GL_REPLACE : GL_KEEP);
}

/// Where nothing has written depths or stencils yet, all is nearer than what is there.
bool NeedsDepths(const Shader::State& state)
{
    using Test = Shader::State::Test;
    // A pass that tests LessEqual and writes nothing gives the same picture without a depth buffer
    // as with a freshly cleared one. Greater or Equal would not, so they ask for it.
    const bool isPassedByAll = state.depthTest == Test::Always || state.depthTest == Test::LessEqual ||
                               state.depthTest == Test::Less;
    return !isPassedByAll || state.writesDepth || state.writesStencil || state.stencilTest != Test::Always;
}

void SetObject(const Matrix4& objectToWorld)
{
    // A mirrored object turns its faces round, a mirrored view all of them.
    const bool isMirrored = glm::determinant(glm::mat3(objectToWorld)) < 0;
    // Two mirrorings cancel out: a scale of (-1, 1, 1) has determinant -1 and turns the faces to
    // GL_CCW, but under an inverted view it is GL_CW again.
    glFrontFace(isMirrored != isCullingInverted ? GL_CCW : GL_CW);
    selection.program->SetObjectToWorld(objectToWorld);
}

void UploadView()
{
    static GLuint buffer = 0;
    static uint32_t device = 0;
    // The buffer went with its device. A new device needs a new one, which is empty, so the view
    // has to be uploaded whether it changed or not.
    if (std::exchange(device, Display::GetGeneration()) != Display::GetGeneration())
    {
        glGenBuffers(1, &buffer);
        isViewChanged = true;
    }
    // Time, ambient light and fog are read only below here. A change to them in the middle of a
    // frame is seen after the next SetView or SetViewport, or in the next frame.
    if (!std::exchange(isViewChanged, false))
    {
        return;
    }
    ViewBlock block;
    block.worldToView = view.worldToView;
    block.viewToClip = view.viewToClip;
    block.worldToClip = view.viewToClip * view.worldToView;
    // The last column of the inverse is where the view's origin lies in the world.
    block.cameraPosition = glm::inverse(view.worldToView)[3];
    block.clipRange = {view.nearClipPlane, view.farClipPlane, 0, 0};
    // The divisions rely on SetViewport, which keeps both sides at 1 or more.
    block.targetSize = {viewport.width, viewport.height, 1 / viewport.width, 1 / viewport.height};
    // At 3700 seconds the first value is 100. The sine is wrapped by whole turns instead, so it
    // runs on smoothly where the first value jumps back to 0.
    const double seconds = Time::Now();
    // Wrapped, or single precision would make waves jerk after hours.
    block.time = {std::fmod(seconds, 3600.0), std::sin(std::fmod(seconds, 2 * glm::pi<double>())),
                  Time::Delta(), 0};
    const auto toVector = [](const Color& color) { return Vector4(color.r, color.g, color.b, color.a); };
    block.ambientLight = toVector(RenderSettings::ambientLight);
    block.fogColor = toVector(RenderSettings::fogColor);
    // Fog from 10 to 60 gives 1 / 50 = 0.02. The lower bound avoids dividing by zero when both
    // ends are the same.
    const float fogLength = std::max(RenderSettings::fogEnd - RenderSettings::fogStart, 0.01f);
    block.fogRange = {RenderSettings::fogStart, RenderSettings::fogEnd, 1 / fogLength,
                      RenderSettings::hasFog ? 1 : 0};
    glBindBuffer(GL_UNIFORM_BUFFER, buffer);
    // New storage each time, so draws already queued keep the view that they were given.
    glBufferData(GL_UNIFORM_BUFFER, sizeof(block), &block, GL_STREAM_DRAW);
    glBindBufferBase(GL_UNIFORM_BUFFER, 0, buffer);
}

} // namespace

// Made on the first call, so it can be used while other statics are still being initialised.
ShaderValues& Graphics::Globals()
{
    struct Shared final : ShaderValues
    {
    };
    static Shared globals;
    return globals;
}

void Graphics::SetTarget(RenderTexture* target)
{
    if (Display::IsOpen() && std::exchange(isTargetDrawn, false))
    {
        SceneFences::Hold();
    }
    // The display's target and null mean the same here. Stored as null, it still holds after
    // Display has made a new texture for another size.
    currentTarget = target == Display::GetTarget() ? nullptr : target;
    isTargetKnown = Display::IsOpen();
    RenderTexture* const drawn = currentTarget ? currentTarget.Get() : Display::GetTarget();
    if (!isTargetKnown || drawn == nullptr)
    {
        // Without a device only the viewport is kept, so that code which asks for it gets the size
        // it would have.
        viewport = {0, 0, static_cast<float>(target != nullptr ? target->GetWidth() : Display::GetWidth()),
                    static_cast<float>(target != nullptr ? target->GetHeight() : Display::GetHeight())};
        return;
    }
    drawn->MakeCurrent();
    isTargetKnown = true; // making it may have forgotten it
    ClearClip();
    // A new target starts unclipped and with its whole area, so clip and viewport have to be set
    // after it.
    SetViewport({0, 0, static_cast<float>(drawn->GetWidth()), static_cast<float>(drawn->GetHeight())});
}

void Graphics::ForgetTarget()
{
    isTargetKnown = false;
}

RenderTexture* Graphics::GetTarget()
{
    return currentTarget.Get();
}

Graphics::KeptTarget::KeptTarget() : target(currentTarget), viewport(GetViewport()) {}

// The viewport comes second because SetTarget resets it. A clip isn't brought back.
Graphics::KeptTarget::~KeptTarget()
{
    SetTarget(target.Get());
    SetViewport(viewport);
}

void Graphics::SetViewport(const Rect& pixels)
{
    viewport = pixels;
    viewport.width = std::max(pixels.width, 1.0f);
    viewport.height = std::max(pixels.height, 1.0f);
    // The shaders get the viewport's size with the view.
    isViewChanged = true;
    if (Display::IsOpen())
    {
        glViewport(static_cast<GLint>(std::lround(viewport.x)), static_cast<GLint>(std::lround(viewport.y)),
                   static_cast<GLsizei>(std::lround(viewport.width)),
                   static_cast<GLsizei>(std::lround(viewport.height)));
    }
}

Rect Graphics::GetViewport()
{
    return viewport;
}

void Graphics::EnsureTarget()
{
    if (!isTargetKnown)
    {
        const Rect kept = viewport;
        SetTarget(currentTarget.Get());
        // SetTarget has just reset the viewport, so the caller's is put back. A width of 0 means
        // that none was ever set, since SetViewport stores at least 1.
        if (kept.width > 0)
        {
            SetViewport(kept);
        }
    }
}

// Only for the display's target, and with that one bound: SelectPass calls EnsureTarget first.
void Graphics::EnsureDepths()
{
    framesWithoutDepths = 0;
    if (Display::GetTarget()->GetDepthBits() == 0)
    {
        Display::GetTarget()->SetDepthBits(24);
        isTargetKnown = true; // the new depths leave it bound
        // Clip and depth mask both limit a clear, and the new buffer has to be cleared all over.
        glDisable(GL_SCISSOR_TEST);
        glDepthMask(GL_TRUE);
        glClear(GL_DEPTH_BUFFER_BIT | GL_STENCIL_BUFFER_BIT);
        Switch(GL_SCISSOR_TEST, isClipped);
        // The depth mask is no longer what the selected pass asked for.
        selection.pass = nullptr;
    }
}

void Graphics::Clear(bool depth, bool color, const Color& background)
{
    if (!Display::IsOpen() || (!depth && !color))
    {
        return;
    }
    EnsureTarget();
    // A clear of everything on the display makes the one that is still due needless. A clear of
    // only a part or within a clip doesn't, and ClearLastFrame then goes first.
    if (depth && color && !isClipped && !currentTarget)
    {
        isLastFrameShown = false;
    }
    ClearLastFrame();
    // Masks limit clears as well, so they are opened. They aren't put back: a pass has to be
    // selected again before the next draw.
    glColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_TRUE);
    glDepthMask(GL_TRUE);
    selection.pass = nullptr;
    isTargetDrawn = true;
    glClearColor(background.r, background.g, background.b, background.a);
    glClear((color ? GL_COLOR_BUFFER_BIT : 0u) | (depth ? GL_DEPTH_BUFFER_BIT | GL_STENCIL_BUFFER_BIT : 0u));
}

void Graphics::Discard(bool color, bool depth)
{
    if (Display::IsOpen())
    {
        EnsureTarget();
        const GLenum parts[] = {GL_COLOR_ATTACHMENT0, GL_DEPTH_ATTACHMENT, GL_STENCIL_ATTACHMENT};
        // Colour alone takes one entry from the start, depth alone two from the second on, both
        // take all three. What was there is undefined afterwards.
        glInvalidateFramebuffer(GL_FRAMEBUFFER, (color ? 1 : 0) + (depth ? 2 : 0), parts + (color ? 0 : 1));
    }
}

void Graphics::SetClip(const Rect& pixels)
{
    if (Display::IsOpen())
    {
        // Rounded outwards, so pixels that are partly inside stay: x 10.4 with width 5.2 goes from
        // 10 to 16. A negative size would be an error in OpenGL and becomes 0, which lets nothing
        // through.
        const auto left = static_cast<GLint>(std::floor(pixels.x));
        const auto bottom = static_cast<GLint>(std::floor(pixels.y));
        isClipped = true;
        glEnable(GL_SCISSOR_TEST);
        glScissor(left, bottom, std::max(static_cast<GLint>(std::ceil(pixels.x + pixels.width)) - left, 0),
                  std::max(static_cast<GLint>(std::ceil(pixels.y + pixels.height)) - bottom, 0));
    }
}

void Graphics::ClearClip()
{
    if (Display::IsOpen())
    {
        isClipped = false;
        glDisable(GL_SCISSOR_TEST);
    }
}

void Graphics::Blit(const Held<Texture>& source, RenderTexture* destination, Material& material, int pass)
{
    static const PropertyId mainTexture("_MainTex");
    // The texture stays in the material afterwards, and `destination` stays the target, also when
    // there is no such pass and nothing is drawn.
    material.SetTexture(mainTexture, source);
    SetTarget(destination);
    if (SelectPass(material, pass))
    {
        DrawMesh(*Mesh::FullScreen(), Matrix4(1));
    }
}

void Graphics::Blit(const Held<Texture>& source, RenderTexture* destination)
{
    static Material copy(Shader::Parse("Copy", CopyShader));
    Blit(source, destination, copy);
    // The material lives until the program ends and would hold on to the source until the next
    // copy.
    copy.SetTexture("_MainTex", nullptr);
}

bool Graphics::SelectPass(Material& material, int pass, const Matrix4& objectToWorld)
{
    return SelectPass(material, *material.GetShader(), 0, pass, objectToWorld);
}

bool Graphics::SelectPass(const ShaderValues& values, Shader& shader, int subShader, int pass,
                          const Matrix4& objectToWorld)
{
    auto& subShaders = shader.GetSubShaders();
    if (subShader < 0 || static_cast<size_t>(subShader) >= subShaders.size() || pass < 0 ||
        static_cast<size_t>(pass) >= subShaders[static_cast<size_t>(subShader)].passes.size())
    {
        // Forgets the earlier pass, or the caller's next draw would come out with that one.
        selection = {};
        return false;
    }
    if (!Display::IsOpen())
    {
        // The pass exists, which is all that can be said without a device; PrepareDraw refuses the
        // draws later.
        return true;
    }
    EnsureTarget();
    Shader::Pass& chosen = subShaders[static_cast<size_t>(subShader)].passes[static_cast<size_t>(pass)];
    // Before the comparison below, because new depths reset `selection.pass`.
    if (!currentTarget && NeedsDepths(chosen.state))
    {
        EnsureDepths();
    }
    const Selection now{&shader.GetProgram(chosen, values), &chosen, values.GetValueVersion(),
                        Globals().GetValueVersion(), Texture::GetChangeCount()};
    if (now.program != selection.program)
    {
        now.program->Use();
    }
    // A second object with the same pass and unchanged values skips all this and costs only its
    // matrix.
    if (now.program != selection.program || now.pass != selection.pass || now.values != selection.values ||
        now.globals != selection.globals || now.textures != selection.textures)
    {
        ++counters.passChanges;
        now.program->SetValues(values, shader, chosen.state.halvesTextures);
        Apply(chosen.state, values, shader);
        selection = now;
        // Read again, since setting the values may have raised the count itself, and the next
        // selection would then look changed.
        selection.textures = Texture::GetChangeCount();
    }
    SetObject(objectToWorld);
    return true;
}

void Graphics::DrawMesh(Mesh& mesh, const Matrix4& objectToWorld, int subMesh)
{
    if (Display::IsOpen() && selection.program != nullptr)
    {
        // The matrix given to SelectPass is replaced, so one selection serves many objects.
        SetObject(objectToWorld);
        mesh.Draw(subMesh);
    }
}

void Graphics::DrawQuad(std::span<const Vector3, 4> corners, std::span<const Vector2, 4> uvs)
{
    // One buffer for all calls, emptied first so that it holds this quad alone.
    static QuadBuffer quad;
    quad.Clear();
    QuadBuffer::Corner* corner = quad.Add();
    for (size_t i = 0; i < 4; ++i)
    {
        corner[i].position = corners[i];
        corner[i].uv = uvs[i];
    }
    quad.Draw();
}

const Graphics::View& Graphics::GetView()
{
    return view;
}

void Graphics::SetView(const View& value)
{
    view = value;
    isViewChanged = true;
}

Graphics::UnitSquare::UnitSquare() : saved(view)
{
    View square;
    // Written by columns: each axis becomes 2v - 1, so 0 goes to -1, 0.5 to 0 and 1 to 1. The
    // destructor puts back the view from before, so nested ones have to end in reverse order.
    square.viewToClip = {{2, 0, 0, 0}, {0, 2, 0, 0}, {0, 0, 2, 0}, {-1, -1, -1, 1}};
    square.nearClipPlane = 0;
    square.farClipPlane = 1;
    SetView(square);
}

Graphics::UnitSquare::~UnitSquare()
{
    SetView(saved);
}

void Graphics::SetCullingInverted(bool inverted)
{
    // Reaches the device with the next SelectPass or DrawMesh, which set the winding.
    isCullingInverted = inverted;
}

bool Graphics::IsCullingInverted()
{
    return isCullingInverted;
}

// For whoever is about to issue a draw call, right before it; on false there must be none. Each
// call counts as one draw.
bool Graphics::PrepareDraw(int triangles)
{
    if (!Display::IsOpen() || selection.program == nullptr)
    {
        return false;
    }
    ClearLastFrame();
    UploadView();
    isTargetDrawn = true;
    ++counters.drawCalls;
    counters.triangles += triangles;
    return true;
}

void Graphics::Finish()
{
    // Blocks until the device has done all that it was given.
    if (Display::IsOpen())
    {
        glFinish();
    }
}

const Graphics::Counters& Graphics::GetCounters()
{
    return counters;
}

const Graphics::Counters& Graphics::GetLastCounters()
{
    return lastCounters;
}

void Graphics::StartFrame()
{
    lastCounters = std::exchange(counters, {});
    selection = {};
    // Makes the first draw upload the view again, which is how shaders get the new frame's time.
    isViewChanged = true;
    isLastFrameShown = true;
    constexpr int few = 30;
    // Counts up in every frame, and EnsureDepths sets it back to 0. So the depths are given up at
    // the 31st start in a row without a pass on the display that needs them.
    if (++framesWithoutDepths > few && Display::IsOpen())
    {
        Display::GetTarget()->SetDepthBits(0);
    }
}

void Graphics::EndFrame()
{
    // Still set when nothing drew on the display or cleared it; without this the previous picture
    // would be shown again.
    if (isLastFrameShown)
    {
        SetTarget(nullptr);
        Clear(true, true, {0, 0, 0, 1});
    }
}

void Graphics::ClearLastFrame()
{
    // The order matters: while another target is current the flag isn't touched, and the clear
    // stays due for the display.
    if (currentTarget || !std::exchange(isLastFrameShown, false))
    {
        return;
    }
    glDisable(GL_SCISSOR_TEST);
    glColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_TRUE);
    glDepthMask(GL_TRUE);
    glClearColor(0, 0, 0, 1);
    glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT | GL_STENCIL_BUFFER_BIT);
    Switch(GL_SCISSOR_TEST, isClipped);
    // This can run between SelectPass and its draw, so the masks of the selected pass have to be
    // put back.
    if (selection.pass != nullptr)
    {
        ApplyMasks(selection.pass->state);
    }
}

} // namespace Engine
