#include "engine/draw/gl_context.h"

#include <SDL.h>

#include <cstdlib>
#include <mutex>

#include "engine/core/error.h"
#include "engine/core/log.h"

namespace Engine {

namespace {

struct Released {
    GpuKind Kind;
    GLuint Id;
};
// Never destroyed: statics of other files may hold textures until the very end.
struct Bin {
    std::mutex Guard;
    std::vector<Released> Waiting;
};
Bin& TheBin() {
    static Bin* const bin = new Bin;
    return *bin;
}

GlContext* theContext = nullptr;
SDL_Window* theHiddenWindow = nullptr;
SDL_GLContext theHandle = nullptr;

void SetAttributes() {
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_CORE);
    SDL_GL_SetAttribute(SDL_GL_DOUBLEBUFFER, 1);
    // Everything is drawn to pictures of our own first.
    SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 0);
    SDL_GL_SetAttribute(SDL_GL_STENCIL_SIZE, 0);
}

GLenum ToGl(Compare compare) {
    static constexpr GLenum names[] = {GL_NEVER,   GL_LESS,     GL_EQUAL,  GL_LEQUAL,
                                       GL_GREATER, GL_NOTEQUAL, GL_GEQUAL, GL_ALWAYS};
    return names[int(compare)];
}
GLenum ToGl(StencilChange change) {
    static constexpr GLenum names[] = {GL_KEEP, GL_ZERO, GL_REPLACE, GL_INCR, GL_DECR, GL_INVERT};
    return names[int(change)];
}
void Switch(GLenum what, bool isOn) {
    isOn ? glEnable(what) : glDisable(what);
}

}

void GlContext::StartVideo() {
    if (SDL_WasInit(SDL_INIT_VIDEO)) return;
    // The window listens for signals itself; a test must stay interruptible.
    SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "1");
    SDL_SetHint(SDL_HINT_VIDEO_X11_NET_WM_BYPASS_COMPOSITOR, "0");
    // Behind SDL 2's interface, SDL 3 would count in pixels on Wayland, where bars are scaled. It asks for that itself
    // when it starts: only an override outlasts it.
    SDL_SetHintWithPriority("SDL_VIDEO_WAYLAND_SCALE_TO_DISPLAY", "0", SDL_HINT_OVERRIDE);
    if (SDL_InitSubSystem(SDL_INIT_VIDEO) == 0) return;
    // They may name the system of another login.
    for (const char* variable : VideoVariables)
        unsetenv(variable);
    if (SDL_InitSubSystem(SDL_INIT_VIDEO) == 0) return;
    const std::string reason = SDL_GetError();
    // Without any display pictures can still be drawn.
    SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen");
    if (SDL_InitSubSystem(SDL_INIT_VIDEO) == 0) return;
    throw NotSupportedException("There is no display to draw to: " + reason);
}

SDL_Window* GlContext::CreateWindow(const char* title, int width, int height, unsigned flags) {
    StartVideo();
    SetAttributes();
    SDL_Window* window = SDL_CreateWindow(title, SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, width, height,
                                          flags | SDL_WINDOW_OPENGL);
    if (!window) throw NotSupportedException(std::string("No window can be opened: ") + SDL_GetError());
    return window;
}

GlContext& GlContext::Get() {
    if (theContext) return *theContext;
    theHiddenWindow = CreateWindow("", 16, 16, SDL_WINDOW_HIDDEN);
    theHandle = SDL_GL_CreateContext(theHiddenWindow);
    if (!theHandle || epoxy_gl_version() < 33) {
        const std::string reason = theHandle ? "the driver is too old" : SDL_GetError();
        SDL_DestroyWindow(std::exchange(theHiddenWindow, nullptr));
        throw NotSupportedException("OpenGL 3.3 is missing: " + reason);
    }
    theContext = new GlContext;
    theContext->Name = reinterpret_cast<const char*>(glGetString(GL_RENDERER));
    for (const char* word : {"llvmpipe", "softpipe", "SWR", "Software"})
        if (theContext->Name.find(word) != std::string::npos) theContext->IsSoftware = true;
    glGetIntegerv(GL_MAX_SAMPLES, &theContext->MaxSamples);
    theContext->Textures.resize(16);
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
    glPixelStorei(GL_PACK_ALIGNMENT, 1);
    glFrontFace(GL_CW);
    glDisable(GL_DITHER);
    Log::Debug("[Draw]: " + theContext->Name);
    return *theContext;
}

void GlContext::UseWindow(SDL_Window* window) {
    Get();
    if (SDL_GL_MakeCurrent(window ? window : theHiddenWindow, theHandle) != 0)
        throw NotSupportedException(std::string("The window can't be drawn to: ") + SDL_GetError());
}

void GlContext::BindTexture(int slot, GLenum kind, GLuint texture) {
    GLuint& bound = Textures.at(std::size_t(slot));
    if (bound == texture) return;
    glActiveTexture(GL_TEXTURE0 + GLenum(slot));
    glBindTexture(kind, texture);
    bound = texture;
}

void GlContext::BindTarget(GLuint target, PixelRect viewport) {
    if (Target != target) {
        glBindFramebuffer(GL_FRAMEBUFFER, target);
        Target = target;
    }
    if (viewport == Viewport) return;
    glViewport(viewport.X, viewport.Y, viewport.Width, viewport.Height);
    Viewport = viewport;
}

void GlContext::BindBuffer(GLuint buffer) {
    if (Buffer == buffer) return;
    glBindVertexArray(buffer);
    Buffer = buffer;
}

void GlContext::Apply(const DrawState& state) {
    const bool all = !IsStateKnown;
    if (!all && state == State) return;
    if (all || state.Blend != State.Blend) {
        Switch(GL_BLEND, state.Blend != Blend::None);
        if (state.Blend == Blend::Over) glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
        if (state.Blend == Blend::Add) glBlendFunc(GL_ONE, GL_ONE);
        if (state.Blend == Blend::Multiply) glBlendFunc(GL_DST_COLOR, GL_ZERO);
    }
    if (all || state.DepthTest != State.DepthTest || state.WritesDepth != State.WritesDepth) {
        // Depth is only written while the test is on.
        Switch(GL_DEPTH_TEST, state.DepthTest != Compare::Always || state.WritesDepth);
        glDepthFunc(ToGl(state.DepthTest));
        glDepthMask(state.WritesDepth);
    }
    if (all || state.WritesColor != State.WritesColor) {
        const GLboolean writes = state.WritesColor;
        glColorMask(writes, writes, writes, writes);
    }
    if (all || state.Cull != State.Cull) {
        Switch(GL_CULL_FACE, state.Cull != Cull::None);
        glCullFace(state.Cull == Cull::Front ? GL_FRONT : GL_BACK);
    }
    if (all || state.DepthOffset != State.DepthOffset) {
        Switch(GL_POLYGON_OFFSET_FILL, state.DepthOffset != 0.0f);
        glPolygonOffset(state.DepthOffset, state.DepthOffset);
    }
    if (all || state.Stencil != State.Stencil) {
        Switch(GL_STENCIL_TEST, state.Stencil.has_value());
        const StencilState stencil = state.Stencil.value_or(StencilState{});
        glStencilFunc(ToGl(stencil.Test), stencil.Value, GLuint(stencil.ReadMask));
        glStencilMask(GLuint(stencil.WriteMask));
        glStencilOp(ToGl(stencil.OnFail), ToGl(stencil.OnHidden), ToGl(stencil.OnPass));
    }
    if (all || state.Scissor != State.Scissor) {
        Switch(GL_SCISSOR_TEST, state.Scissor.has_value());
        const PixelRect area = state.Scissor.value_or(PixelRect{});
        glScissor(area.X, area.Y, std::max(area.Width, 0), std::max(area.Height, 0));
    }
    State = state;
    IsStateKnown = true;
}

void ReleaseLater(GpuKind kind, GLuint id) {
    if (id == 0) return;
    Bin& bin = TheBin();
    const std::lock_guard lock(bin.Guard);
    bin.Waiting.push_back({kind, id});
}

static void EmptyBin(GlContext& context) {
    Bin& bin = TheBin();
    std::vector<Released> released;
    {
        const std::lock_guard lock(bin.Guard);
        released.swap(bin.Waiting);
    }
    for (const Released& item : released) {
        // The card gives the same number to the next one: what is remembered as bound must not be taken for it.
        switch (item.Kind) {
            case GpuKind::Texture:
                std::ranges::replace(context.Textures, item.Id, 0u);
                glDeleteTextures(1, &item.Id);
                break;
            case GpuKind::Framebuffer:
                if (context.Target == item.Id) context.BindTarget(0, context.Viewport);
                glDeleteFramebuffers(1, &item.Id);
                break;
            case GpuKind::Renderbuffer:
                glDeleteRenderbuffers(1, &item.Id);
                break;
            case GpuKind::Buffer:
                glDeleteBuffers(1, &item.Id);
                break;
            case GpuKind::VertexArray:
                if (context.Buffer == item.Id) context.BindBuffer(0);
                glDeleteVertexArrays(1, &item.Id);
                break;
            case GpuKind::Program:
                if (context.Program == item.Id) context.Program = 0;
                glDeleteProgram(item.Id);
                break;
        }
    }
}

void Device::Start() {
    GlContext::Get();
}

const std::string& Device::Name() {
    return GlContext::Get().Name;
}

bool Device::IsSoftware() {
    return GlContext::Get().IsSoftware;
}

void Device::SetTarget(const RenderTarget& target, PixelRect viewport) {
    GlContext& context = GlContext::Get();
    EmptyBin(context);
    context.Clip.reset();
    context.BindTarget(DeviceAccess::Id(target), viewport);
}

void Device::SetClip(PixelRect area) {
    GlContext::Get().Clip = area;
}

PixelRect Overlap(const PixelRect& a, const PixelRect& b) {
    const int left = std::max(a.X, b.X);
    const int bottom = std::max(a.Y, b.Y);
    return {left, bottom, std::max(std::min(a.X + a.Width, b.X + b.Width) - left, 0),
            std::max(std::min(a.Y + a.Height, b.Y + b.Height) - bottom, 0)};
}

void Device::Clear(std::optional<Color> color, std::optional<float> depth, std::optional<int> stencil) {
    GlContext& context = GlContext::Get();
    DrawState state;
    state.WritesDepth = true;
    state.Scissor = context.Clip ? Overlap(context.Viewport, *context.Clip) : context.Viewport;
    state.Stencil = StencilState{};
    context.Apply(state);
    GLbitfield parts = 0;
    if (color) {
        glClearColor(color->R * color->A, color->G * color->A, color->B * color->A, color->A);
        parts |= GL_COLOR_BUFFER_BIT;
    }
    if (depth) {
        glClearDepth(*depth);
        parts |= GL_DEPTH_BUFFER_BIT;
    }
    if (stencil) {
        glClearStencil(*stencil);
        parts |= GL_STENCIL_BUFFER_BIT;
    }
    glClear(parts);
}

void Device::Draw(ShaderProgram& program, MeshBuffer& buffer, const DrawState& state, std::size_t first,
                  std::size_t count, int instances, Shape3 shape) {
    GlContext& context = GlContext::Get();
    DeviceAccess::Use(program);
    context.BindBuffer(DeviceAccess::Id(buffer));
    if (context.Clip) {
        DrawState clipped = state;
        clipped.Scissor = state.Scissor ? Overlap(*state.Scissor, *context.Clip) : *context.Clip;
        context.Apply(clipped);
    } else {
        context.Apply(state);
    }
    const bool hasIndices = buffer.IndexCount() > 0;
    const std::size_t all = hasIndices ? buffer.IndexCount() : buffer.VertexCount();
    if (count == 0) count = all > first ? all - first : 0;
    if (count == 0 || instances <= 0) return;
    const GLenum mode = shape == Shape3::Lines ? GL_LINES : GL_TRIANGLES;
    const void* offset = reinterpret_cast<const void*>(first * sizeof(std::uint32_t));
    if (hasIndices && instances == 1)
        glDrawElements(mode, GLsizei(count), GL_UNSIGNED_INT, offset);
    else if (hasIndices)
        glDrawElementsInstanced(mode, GLsizei(count), GL_UNSIGNED_INT, offset, instances);
    else
        glDrawArraysInstanced(mode, GLint(first), GLsizei(count), instances);
}

void Device::Copy(const RenderTarget& from, PixelRect fromArea, const RenderTarget& to, PixelRect toArea) {
    GlContext& context = GlContext::Get();
    const GLuint source = DeviceAccess::Id(from);
    context.BindTarget(DeviceAccess::Id(to), context.Viewport);
    context.Apply({});  // a scissor would cut the copy
    glBindFramebuffer(GL_READ_FRAMEBUFFER, source);
    const bool isStretched = fromArea.Width != toArea.Width || fromArea.Height != toArea.Height;
    glBlitFramebuffer(fromArea.X, fromArea.Y, fromArea.X + fromArea.Width, fromArea.Y + fromArea.Height, toArea.X,
                      toArea.Y, toArea.X + toArea.Width, toArea.Y + toArea.Height, GL_COLOR_BUFFER_BIT,
                      isStretched ? GL_LINEAR : GL_NEAREST);
    glBindFramebuffer(GL_READ_FRAMEBUFFER, context.Target);
}

void DeviceAccess::CopyLayers(const Texture& from, const Texture& to) {
    GlContext& context = GlContext::Get();
    const GLuint source = Id(from);
    const GLuint destination = Id(to);
    GLuint reader = 0;
    glGenFramebuffers(1, &reader);
    glBindFramebuffer(GL_READ_FRAMEBUFFER, reader);
    context.BindTexture(15, GL_TEXTURE_2D_ARRAY, destination);
    glActiveTexture(GL_TEXTURE15);
    for (int layer = 0; layer < std::min(from.Settings().Layers, to.Settings().Layers); ++layer) {
        glFramebufferTextureLayer(GL_READ_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, source, 0, layer);
        glCopyTexSubImage3D(GL_TEXTURE_2D_ARRAY, 0, 0, 0, layer, 0, 0, from.Width(), from.Height());
    }
    glBindFramebuffer(GL_READ_FRAMEBUFFER, context.Target);
    glDeleteFramebuffers(1, &reader);
}

void DeviceAccess::Present(const RenderTarget& picture, PixelRect area, int width, int height) {
    GlContext& context = GlContext::Get();
    const GLuint source = Id(picture);
    context.Clip.reset();
    context.BindTarget(0, {0, 0, width, height});
    context.Apply({});
    if (area != PixelRect{0, 0, width, height}) {
        glClearColor(0.0f, 0.0f, 0.0f, 1.0f);
        glClear(GL_COLOR_BUFFER_BIT);
    }
    glBindFramebuffer(GL_READ_FRAMEBUFFER, source);
    const bool isStretched = area.Width != picture.Width() || area.Height != picture.Height();
    glBlitFramebuffer(0, 0, picture.Width(), picture.Height(), area.X, area.Y, area.X + area.Width,
                      area.Y + area.Height, GL_COLOR_BUFFER_BIT, isStretched ? GL_LINEAR : GL_NEAREST);
    glBindFramebuffer(GL_READ_FRAMEBUFFER, 0);
    glFlush();  // the card draws while the picture waits for its turn
}

}
