#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "engine/core/math.h"

// Triangles: made by code, by the road builder or by model files, and drawn by MeshRenderers.
namespace Engine {

struct GpuMesh;

// An upright box. The default one is empty and grows with what is put in.
struct Bounds {
    Vector3 Min{1e30f, 1e30f, 1e30f};
    Vector3 Max{-1e30f, -1e30f, -1e30f};

    bool operator==(const Bounds&) const = default;
    bool IsEmpty() const { return Min.X > Max.X; }
    Vector3 Center() const { return IsEmpty() ? Vector3{} : (Min + Max) * 0.5f; }
    Vector3 Size() const { return IsEmpty() ? Vector3{} : Max - Min; }
    void Add(Vector3 point);
    void Add(const Bounds& other);
    Bounds Transformed(const Matrix4& matrix) const;  // the box around the turned box
    // Where the ray enters, as a multiple of its direction; negative when it misses.
    float Hit(const Ray& ray) const;
};

// Which of a material's colours a face takes, so that one model can wear many skins. Own keeps the vertex colour.
enum class Paint : std::uint8_t { Own, Main, Second, Third, Accent, Trim, Metal, Glass };

struct Vertex {
    Vector3 Position;
    Vector3 Normal{0.0f, 1.0f, 0.0f};
    Vector2 Uv;
    std::uint32_t Color = 0xFFFFFFFF;  // red in the lowest byte; multiplied with the paint
    Engine::Paint Paint = Engine::Paint::Own;
    std::uint8_t Gloss = 0;  // strength of the highlight
    std::uint8_t Glow = 0;   // 255 shines by itself, whatever the light
    std::uint8_t Shade = 0;  // how much of the sky is hidden here

    bool operator==(const Vertex&) const = default;
};
std::uint32_t PackColor(Color color);
Color UnpackColor(std::uint32_t packed);

// The plain form, for building, bending and joining. A triangle is seen from the side where its corners go clockwise,
// which is the side that Cross(b - a, c - a) points to.
struct MeshData {
    // Drawn with one material each, in the order of the renderer's material list.
    struct Part {
        std::uint32_t FirstIndex = 0;
        std::uint32_t IndexCount = 0;
        std::string Material;  // by name, for renderers that don't bring their own

        bool operator==(const Part&) const = default;
    };

    std::vector<Vertex> Vertices;
    std::vector<std::uint32_t> Indices;
    std::vector<Part> Parts;  // empty means one part with everything

    bool operator==(const MeshData&) const = default;
    bool IsEmpty() const { return Indices.empty(); }
    std::size_t TriangleCount() const { return Indices.size() / 3; }
    Bounds Box() const;
    // Normals too. A mirroring matrix turns the triangles round, so that they stay visible.
    void Transform(const Matrix4& matrix);
    // Parts of the same material become one.
    void Add(const MeshData& other, const Matrix4& matrix = {});
    void AddTriangle(const Vertex& a, const Vertex& b, const Vertex& c);  // with corners of its own
    // Corners that share a position get one normal; flat ones need corners of their own.
    void RecalculateNormals();
    void MakeFlat();  // gives each triangle its own corners and normal
    // The nearest triangle along the ray, as a multiple of its direction; negative when it misses.
    float Hit(const Ray& ray) const;
};

// What renderers share. Uploaded when it is first drawn, and again after a change.
class Mesh {
public:
    explicit Mesh(MeshData data = {}, std::string name = {});
    ~Mesh();
    Mesh(const Mesh&) = delete;
    Mesh& operator=(const Mesh&) = delete;

    static std::shared_ptr<Mesh> Create(MeshData data, std::string name = {}) {
        return std::make_shared<Mesh>(std::move(data), std::move(name));
    }

    const std::string& Name() const { return _name; }
    const MeshData& Data() const { return _data; }
    void Set(MeshData data);
    const Bounds& Box() const { return _box; }
    std::uint32_t Id() const { return _id; }  // never used twice
    std::uint32_t Version() const { return _version; }

private:
    friend struct MeshAccess;
    std::string _name;
    MeshData _data;
    Bounds _box;
    std::uint32_t _id;
    std::uint32_t _version = 1;
    mutable std::unique_ptr<GpuMesh> _gpu;
};

}
