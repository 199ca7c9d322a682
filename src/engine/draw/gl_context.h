#pragma once

#include <epoxy/gl.h>

#include <functional>
#include <memory>
#include <vector>

#include "engine/draw/device.h"

struct SDL_Window;

// For the files of this folder only: the one OpenGL context of the program, and what it has bound. The context is made
// once and lives until the program ends, so that pictures and meshes outlive every window.
namespace Engine {

struct GlContext {
    // They may name the system that windows are opened with. The second one is SDL 3's.
    static constexpr const char* VideoVariables[] = {"SDL_VIDEODRIVER", "SDL_VIDEO_DRIVER"};

    // Makes it when it isn't there.
    static GlContext& Get();
    static void StartVideo();
    // A window for the context; null is the hidden one.
    static void UseWindow(SDL_Window* window);
    static SDL_Window* CreateWindow(const char* title, int width, int height, unsigned flags);

    std::string Name;
    bool IsSoftware = false;
    int MaxSamples = 1;

    // What is bound now, so that nothing is set twice. 0 is nothing.
    GLuint Program = 0;
    GLuint Buffer = 0;  // vertex array
    GLuint Target = 0;
    PixelRect Viewport;
    std::optional<PixelRect> Clip;
    std::vector<GLuint> Textures;
    DrawState State;
    bool IsStateKnown = false;

    void BindTexture(int slot, GLenum kind, GLuint texture);
    void BindTarget(GLuint target, PixelRect viewport);
    void BindBuffer(GLuint buffer);
    void Apply(const DrawState& state);
};

// The way into what lives on the card.
struct DeviceAccess {
    static GLuint Id(const Texture& texture);
    static GLenum Kind(const Texture& texture);
    static GLuint Id(const RenderTarget& target);
    static GLuint Id(MeshBuffer& buffer);
    // Compiles it when that is due, and binds it with its textures.
    static void Use(ShaderProgram& program);
    // Takes over the layers of an array of the same width and height.
    static void CopyLayers(const Texture& from, const Texture& to);
    // The picture onto the window that is in use, stretched to the area; the rest of it gets black.
    static void Present(const RenderTarget& picture, PixelRect area, int width, int height);
};

// Names of the card to give back. Deleted by the main thread before its next drawing; dropped when there is no context.
enum class GpuKind { Texture, Framebuffer, Renderbuffer, Buffer, VertexArray, Program };
void ReleaseLater(GpuKind kind, GLuint id);

}
