#pragma once

#include <cstddef>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/math.h"

// The graphics card, as far as this game needs it. Main thread only, but for destructors: what lives on the card can be
// released at any time and from any thread, also when nothing draws any more.
//
// Textures, targets and buffers can be made before there is a device, or without ever having one: they reach the card
// when they are first drawn.
namespace Engine {

// In pixels, from the bottom left corner.
struct PixelRect {
    int X = 0;
    int Y = 0;
    int Width = 0;
    int Height = 0;

    bool operator==(const PixelRect&) const = default;
};
PixelRect Overlap(const PixelRect& a, const PixelRect& b);  // empty where they have nothing in common

enum class PixelFormat {
    Rgba,       // one byte each
    Alpha,      // one byte, read as the alpha of white
    HalfFloat,  // four half floats: light above 1
    Depth
};
enum class TextureFilter { Nearest, Linear, Mipmaps };
enum class TextureEdge { Clamp, Repeat, Mirror };

struct TextureSettings {
    int Width = 1;
    int Height = 1;
    int Layers = 0;  // 0 is a plain texture, anything else an array of so many
    PixelFormat Format = PixelFormat::Rgba;
    TextureFilter Filter = TextureFilter::Linear;
    TextureEdge Edge = TextureEdge::Clamp;
    bool ComparesDepth = false;  // for shadow maps: read through sampler2DShadow
};

// Coordinates go from (0, 0) at the bottom left to (1, 1), for files and render targets alike. Colours are multiplied
// with their alpha.
class Texture {
public:
    // Pixels come row after row from the bottom; none means black and clear.
    explicit Texture(TextureSettings settings, std::vector<std::byte> pixels = {});
    ~Texture();
    Texture(const Texture&) = delete;
    Texture& operator=(const Texture&) = delete;

    int Width() const { return _settings.Width; }
    int Height() const { return _settings.Height; }
    const TextureSettings& Settings() const { return _settings; }
    // Replaces a part. The stride is the length of a row in pixels; 0 means that of the part.
    void Write(PixelRect where, const void* pixels, int layer = 0, int stride = 0);

private:
    friend struct DeviceAccess;
    void Prepare() const;
    TextureSettings _settings;
    mutable std::vector<std::byte> _pixels;  // until they are on the card
    mutable unsigned _id = 0;
    mutable bool _needsMipmaps = false;
};

struct RenderTargetSettings {
    int Width = 1;
    int Height = 1;
    PixelFormat Format = PixelFormat::Rgba;
    bool HasColor = true;
    bool HasDepth = true;     // with a stencil of 8 bits
    bool ReadsDepth = false;  // the depth is a texture, for shadow maps
    int Samples = 1;          // more than one can only be copied from; the device lowers what it can't do
    TextureFilter Filter = TextureFilter::Linear;
};

// A picture that is drawn to.
class RenderTarget {
public:
    explicit RenderTarget(RenderTargetSettings settings);
    ~RenderTarget();
    RenderTarget(const RenderTarget&) = delete;
    RenderTarget& operator=(const RenderTarget&) = delete;

    int Width() const { return _settings.Width; }
    int Height() const { return _settings.Height; }
    PixelRect Area() const { return {0, 0, Width(), Height()}; }
    const RenderTargetSettings& Settings() const { return _settings; }
    // What was drawn, for use in other pictures. Null when it has none, or several samples.
    const std::shared_ptr<Texture>& Color() const { return _color; }
    const std::shared_ptr<Texture>& Depth() const { return _depth; }

private:
    friend struct DeviceAccess;
    void Prepare() const;
    RenderTargetSettings _settings;
    std::shared_ptr<Texture> _color;
    std::shared_ptr<Texture> _depth;
    mutable unsigned _id = 0;
    mutable unsigned _colorBuffer = 0;
    mutable unsigned _depthBuffer = 0;
};

enum class AttributeType {
    Float,
    Half,
    UnitByte,   // 0..255 read as 0..1
    UnitShort,  // -32767..32767 read as -1..1
    WholeByte,  // read as int or uint
    WholeInt
};
struct VertexAttribute {
    int Location = 0;
    AttributeType Type = AttributeType::Float;
    int Components = 1;
    int Offset = 0;
};
struct VertexLayout {
    int Stride = 0;  // bytes from one vertex, or instance, to the next
    std::vector<VertexAttribute> Attributes;
};

// Corners, triangles and, where wanted, one record for each instance.
class MeshBuffer {
public:
    explicit MeshBuffer(VertexLayout vertices, VertexLayout instances = {});
    ~MeshBuffer();
    MeshBuffer(const MeshBuffer&) = delete;
    MeshBuffer& operator=(const MeshBuffer&) = delete;

    template <class V>
    void SetVertices(std::span<const V> vertices) {
        Set(0, std::as_bytes(vertices));
    }
    void SetIndices(std::span<const std::uint32_t> indices) { Set(1, std::as_bytes(indices)); }
    template <class I>
    void SetInstances(std::span<const I> instances) {
        Set(2, std::as_bytes(instances));
    }
    // Replaces a part of what was set; offset in bytes.
    void WriteVertices(std::size_t offset, std::span<const std::byte> bytes) { Write(0, offset, bytes); }
    std::size_t VertexCount() const;
    std::size_t IndexCount() const { return _parts[1].Size / sizeof(std::uint32_t); }

private:
    friend struct DeviceAccess;
    struct Part {
        unsigned Id = 0;
        std::size_t Size = 0;
        std::size_t Room = 0;
        std::vector<std::byte> Waiting;  // until it is on the card
        bool IsWaiting = false;
    };
    void Set(int part, std::span<const std::byte> bytes);
    void Write(int part, std::size_t offset, std::span<const std::byte> bytes);
    void Prepare();
    VertexLayout _vertices;
    VertexLayout _instances;
    Part _parts[3];
    unsigned _id = 0;
};

// A vertex and a fragment program. Values keep until they are set again; names that the program doesn't use are
// ignored.
class ShaderProgram {
public:
    // From assets/shaders/NAME.glsl, once for each set of switches. One text holds both programs, without a version
    // line; they see VERTEX or FRAGMENT defined, and the switches. A broken one raises a format error that names the
    // file and the line, when it is first used.
    static std::shared_ptr<ShaderProgram> Load(std::string_view name, const std::vector<std::string>& switches = {});
    ShaderProgram(std::string name, std::string code, const std::vector<std::string>& switches = {});
    ~ShaderProgram();
    ShaderProgram(const ShaderProgram&) = delete;
    ShaderProgram& operator=(const ShaderProgram&) = delete;

    const std::string& Name() const { return _name; }
    void Set(std::string_view uniform, float value) { SetFloats(uniform, 1, {&value, 1}); }
    void Set(std::string_view uniform, int value);
    void Set(std::string_view uniform, Vector2 value) { SetFloats(uniform, 2, {&value.X, 2}); }
    void Set(std::string_view uniform, Vector3 value) { SetFloats(uniform, 3, {&value.X, 3}); }
    void Set(std::string_view uniform, Color value) { SetFloats(uniform, 4, {&value.R, 4}); }
    void Set(std::string_view uniform, const Matrix4& value) { SetFloats(uniform, 16, value.M); }
    void Set(std::string_view uniform, std::span<const Vector3> values);
    void Set(std::string_view uniform, std::span<const Color> values);
    void Set(std::string_view uniform, std::span<const Matrix4> values);
    // Held until another one takes its place.
    void Set(std::string_view sampler, std::shared_ptr<const Texture> texture);

private:
    friend struct DeviceAccess;
    struct Data;
    void SetFloats(std::string_view uniform, int components, std::span<const float> values);
    std::string _name;
    std::unique_ptr<Data> _data;
};

// Colours are multiplied with their alpha, so Over with an alpha of 0 adds light.
enum class Blend { None, Over, Add, Multiply };
enum class Compare { Never, Less, Equal, LessOrEqual, Greater, NotEqual, GreaterOrEqual, Always };
enum class Cull { None, Back, Front };  // the front is the side from which the corners go clockwise
enum class StencilChange { Keep, Zero, Replace, Increase, Decrease, Invert };

struct StencilState {
    Compare Test = Compare::Always;
    int Value = 0;
    int ReadMask = 255;
    int WriteMask = 255;
    StencilChange OnPass = StencilChange::Keep;
    StencilChange OnHidden = StencilChange::Keep;  // the depth test failed
    StencilChange OnFail = StencilChange::Keep;

    bool operator==(const StencilState&) const = default;
};

// All of it belongs to each draw: nothing is left over from the one before.
struct DrawState {
    Engine::Blend Blend = Engine::Blend::None;
    Compare DepthTest = Compare::Always;
    bool WritesDepth = false;
    bool WritesColor = true;
    Engine::Cull Cull = Engine::Cull::None;
    float DepthOffset = 0.0f;  // away from the viewer, growing with the slope; for shadow maps and decals
    std::optional<StencilState> Stencil = {};
    std::optional<PixelRect> Scissor = {};

    bool operator==(const DrawState&) const = default;
};

enum class Shape3 { Triangles, Lines };

class Device {
public:
    // Makes the context when there is none yet, without any window. Raises a not-supported error where nothing can
    // draw.
    static void Start();
    static const std::string& Name();
    // The processor does the work of a card: leave out what is only nice.
    static bool IsSoftware();

    static void SetTarget(const RenderTarget& target) { SetTarget(target, target.Area()); }
    static void SetTarget(const RenderTarget& target, PixelRect viewport);
    // Until the next SetTarget nothing is drawn outside of it, whatever the states say.
    static void SetClip(PixelRect area);
    // Clears what is given, inside the viewport.
    static void Clear(std::optional<Color> color, std::optional<float> depth = 1.0f, std::optional<int> stencil = 0);
    // Indices when the buffer has them, else corners. Count 0 means all that follow.
    static void Draw(ShaderProgram& program, MeshBuffer& buffer, const DrawState& state, std::size_t first = 0,
                     std::size_t count = 0, int instances = 1, Shape3 shape = Shape3::Triangles);
    // Colour only, stretched smoothly where the sizes differ. Joins the samples of a smooth target: sizes must be
    // equal.
    static void Copy(const RenderTarget& from, PixelRect fromArea, const RenderTarget& to, PixelRect toArea);
};

}
