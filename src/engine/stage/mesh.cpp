/*
 * Does the arithmetic on triangles: boxes, packed colours, moving and joining MeshData, normals
 * and ray hits. Vertices, indices and parts refer to each other by position, so whatever inserts
 * into one has to adjust the others. Mesh::Set checks those references before it accepts data,
 * then works out the box and raises the version. The order of a triangle's corners decides which
 * side is seen, which is why mirroring matrices get special care.
 */
#include "engine/stage/mesh.h"

#include <cstring>

#include "engine/core/error.h"
#include "engine/stage/gpu_mesh.h"

namespace Engine {

// An empty box has Min above Max, so the first point replaces both and no special case is needed.
void Bounds::Add(Vector3 p) {
    Min = {std::min(Min.X, p.X), std::min(Min.Y, p.Y), std::min(Min.Z, p.Z)};
    Max = {std::max(Max.X, p.X), std::max(Max.Y, p.Y), std::max(Max.Z, p.Z)};
}

// Without the test an empty box would add its inverted corners and stretch this one to 1e30 both
// ways.
void Bounds::Add(const Bounds& other) {
    if (other.IsEmpty()) return;
    Add(other.Min);
    Add(other.Max);
}

// Moves the centre and finds the new half size from absolute matrix entries, which spares turning
// eight corners. Signed entries could cancel out. A half size of 1, 1, 1 turned by 45 degrees
// around Z reaches 0.707 + 0.707 = 1.414 along X and Y.
Bounds Bounds::Transformed(const Matrix4& matrix) const {
    if (IsEmpty()) return {};
    const Vector3 half = Size() * 0.5f;
    const Vector3 center = matrix.Point(Center());
    const auto& m = matrix.M;
    const Vector3 reach{std::fabs(m[0]) * half.X + std::fabs(m[4]) * half.Y + std::fabs(m[8]) * half.Z,
                        std::fabs(m[1]) * half.X + std::fabs(m[5]) * half.Y + std::fabs(m[9]) * half.Z,
                        std::fabs(m[2]) * half.X + std::fabs(m[6]) * half.Y + std::fabs(m[10]) * half.Z};
    return {center - reach, center + reach};
}

// Narrows the stretch of the ray that lies between the two planes of each axis. From X = 0 with
// direction 2, a box from 4 to 6 gives near 2 and far 3. An origin inside the box returns 0, since
// enter starts there; a box behind makes leave negative and counts as a miss.
float Bounds::Hit(const Ray& ray) const {
    if (IsEmpty()) return -1.0f;
    float enter = 0.0f;
    float leave = 1e30f;
    const float origin[] = {ray.Origin.X, ray.Origin.Y, ray.Origin.Z};
    const float direction[] = {ray.Direction.X, ray.Direction.Y, ray.Direction.Z};
    const float low[] = {Min.X, Min.Y, Min.Z};
    const float high[] = {Max.X, Max.Y, Max.Z};
    for (int axis = 0; axis < 3; ++axis) {
        // Parallel to this pair of planes: the division would blow up, and the ray can only hit if
        // it already runs between them.
        if (std::fabs(direction[axis]) < 1e-12f) {
            if (origin[axis] < low[axis] || origin[axis] > high[axis]) return -1.0f;
            continue;
        }
        float near = (low[axis] - origin[axis]) / direction[axis];
        float far = (high[axis] - origin[axis]) / direction[axis];
        // A ray that runs towards smaller values meets the high plane first.
        if (near > far) std::swap(near, far);
        enter = std::max(enter, near);
        leave = std::min(leave, far);
        if (enter > leave) return -1.0f;
    }
    return enter;
}

std::uint32_t PackColor(Color color) {
    const auto byte = [](float value) { return std::uint32_t(Clamp01(value) * 255.0f + 0.5f); };
    return byte(color.R) | byte(color.G) << 8 | byte(color.B) << 16 | byte(color.A) << 24;
}

Color UnpackColor(std::uint32_t packed) {
    return {float(packed & 255) / 255.0f, float((packed >> 8) & 255) / 255.0f, float((packed >> 16) & 255) / 255.0f,
            float(packed >> 24) / 255.0f};
}

// Counts every vertex, including those that no triangle uses.
Bounds MeshData::Box() const {
    Bounds box;
    for (const Vertex& vertex : Vertices)
        box.Add(vertex.Position);
    return box;
}

namespace {
// The matrix is stored column by column, four numbers each; the fourth is left out.
Vector3 Column(const Matrix4& matrix, int index) {
    return {matrix.M[std::size_t(index * 4)], matrix.M[std::size_t(index * 4 + 1)],
            matrix.M[std::size_t(index * 4 + 2)]};
}

// Normals turn with the cofactors of the matrix, which need no division and survive a flattening scale.
struct NormalTransform {
    Vector3 X, Y, Z;
    bool IsMirrored;

    // Each cofactor column is the cross product of the other two columns. Flattened with scale 1,
    // 0, 1, Y still comes out as (0, 1, 0), where an inverse would divide by zero.
    explicit NormalTransform(const Matrix4& matrix) {
        const Vector3 x = Column(matrix, 0);
        const Vector3 y = Column(matrix, 1);
        const Vector3 z = Column(matrix, 2);
        X = Cross(y, z);
        Y = Cross(z, x);
        Z = Cross(x, y);
        // This dot product is the determinant. When it is negative the cofactors point inwards, so
        // all three are negated: scale -1, 1, 1 then keeps an upward normal upward.
        IsMirrored = Dot(x, X) < 0.0f;
        if (IsMirrored) {
            X = -X;
            Y = -Y;
            Z = -Z;
        }
    }
    Vector3 operator()(Vector3 normal) const {
        const Vector3 turned = X * normal.X + Y * normal.Y + Z * normal.Z;
        const float length = turned.Length();
        // A normal that the matrix wipes out stays as it was instead of becoming a division by
        // zero.
        return length > 0.0f ? turned / length : normal;
    }
};

void TransformVertices(Vertex* first, std::size_t count, const Matrix4& matrix, const NormalTransform& normals) {
    for (std::size_t i = 0; i < count; ++i) {
        first[i].Position = matrix.Point(first[i].Position);
        first[i].Normal = normals(first[i].Normal);
    }
}

// Swapping two corners reverses the winding: 0 1 2 becomes 0 2 1.
void TurnRound(std::uint32_t* first, std::size_t count) {
    for (std::size_t i = 0; i + 2 < count; i += 3)
        std::swap(first[i + 1], first[i + 2]);
}
}

void MeshData::Transform(const Matrix4& matrix) {
    const NormalTransform normals(matrix);
    TransformVertices(Vertices.data(), Vertices.size(), matrix, normals);
    if (normals.IsMirrored) TurnRound(Indices.data(), Indices.size());
}

// Appends the vertices, then inserts each added part's indices at the end of the part with the
// same material, so that every part remains one unbroken range. Data without triangles adds
// nothing, not even its vertices.
void MeshData::Add(const MeshData& other, const Matrix4& matrix) {
    if (other.Indices.empty()) return;
    // Inserting a vector's own elements into itself is not allowed, so a mesh that is added to
    // itself is copied first.
    if (&other == this) return Add(MeshData(other), matrix);
    const NormalTransform normals(matrix);
    const std::uint32_t base = std::uint32_t(Vertices.size());
    Vertices.insert(Vertices.end(), other.Vertices.begin(), other.Vertices.end());
    TransformVertices(Vertices.data() + base, other.Vertices.size(), matrix, normals);

    // Triangles without a part list get an unnamed part, or those added next would have nothing to
    // be told apart from.
    if (Parts.empty() && !Indices.empty()) Parts.push_back({0, std::uint32_t(Indices.size()), {}});
    const std::vector<Part> whole{{0, std::uint32_t(other.Indices.size()), {}}};
    for (const Part& added : other.Parts.empty() ? whole : other.Parts) {
        std::size_t into = 0;
        while (into < Parts.size() && Parts[into].Material != added.Material)
            ++into;
        // A new part starts out empty at the end of the indices; the lines below fill it like an
        // existing one.
        if (into == Parts.size()) Parts.push_back({std::uint32_t(Indices.size()), 0, added.Material});
        const std::size_t at = Parts[into].FirstIndex + Parts[into].IndexCount;
        const auto first = other.Indices.begin() + added.FirstIndex;
        Indices.insert(Indices.begin() + std::ptrdiff_t(at), first, first + added.IndexCount);
        // The added indices counted from the other mesh's first vertex, which now sits at base.
        for (std::size_t i = at; i < at + added.IndexCount; ++i)
            Indices[i] += base;
        if (normals.IsMirrored) TurnRound(Indices.data() + at, added.IndexCount);
        Parts[into].IndexCount += added.IndexCount;
        // Parts behind the insertion move up. With a at 0..5 and b at 6..8, three more indices for
        // a go in at 6: a gets nine, and b starts at 9.
        for (Part& part : Parts)
            if (&part != &Parts[into] && part.FirstIndex >= at) part.FirstIndex += added.IndexCount;
    }
    // One unnamed part says the same as no list, so the simpler form is restored.
    if (Parts.size() == 1 && Parts[0].Material.empty()) Parts.clear();
}

void MeshData::AddTriangle(const Vertex& a, const Vertex& b, const Vertex& c) {
    const std::uint32_t base = std::uint32_t(Vertices.size());
    Vertices.insert(Vertices.end(), {a, b, c});
    Indices.insert(Indices.end(), {base, base + 1, base + 2});
    // The new indices stand at the very end, so they join the last part, which has to end there.
    if (!Parts.empty()) Parts.back().IndexCount += 3;
}

void MeshData::RecalculateNormals() {
    struct PositionHash {
        // Keys that compare equal must hash alike, yet -0 and 0 differ in their bits; the addition
        // settles that before the bits are read.
        std::size_t operator()(Vector3 p) const {
            p += Vector3{};  // -0 and 0 are the same place
            std::uint32_t bits[3];
            std::memcpy(bits, &p, sizeof(bits));
            return (bits[0] * 73856093u) ^ (bits[1] * 19349663u) ^ (bits[2] * 83492791u);
        }
    };
    std::unordered_map<Vector3, Vector3, PositionHash> sums;
    sums.reserve(Vertices.size());
    for (std::size_t i = 0; i + 2 < Indices.size(); i += 3) {
        const Vector3 a = Vertices[Indices[i]].Position;
        const Vector3 b = Vertices[Indices[i + 1]].Position;
        const Vector3 c = Vertices[Indices[i + 2]].Position;
        const Vector3 normal = Cross(b - a, c - a);  // larger triangles count more
        for (const Vector3 corner : {a, b, c})
            sums[corner] += normal;
    }
    for (Vertex& vertex : Vertices) {
        const Vector3 sum = sums[vertex.Position];
        const float length = sum.Length();
        // Corners without a triangle, or whose triangles cancel out, keep the normal they had.
        if (length > 0.0f) vertex.Normal = sum / length;
    }
}

// A square of four vertices and six indices ends up with six vertices, indexed 0 to 5. Vertices
// that no triangle used are gone. The triangles keep their order, so Parts remains valid.
void MeshData::MakeFlat() {
    std::vector<Vertex> corners;
    corners.reserve(Indices.size());
    for (std::size_t i = 0; i + 2 < Indices.size(); i += 3) {
        Vertex a = Vertices[Indices[i]];
        Vertex b = Vertices[Indices[i + 1]];
        Vertex c = Vertices[Indices[i + 2]];
        const Vector3 normal = Cross(b.Position - a.Position, c.Position - a.Position);
        const float length = normal.Length();
        if (length > 0.0f) a.Normal = b.Normal = c.Normal = normal / length;
        corners.insert(corners.end(), {a, b, c});
    }
    Vertices = std::move(corners);
    for (std::size_t i = 0; i < Indices.size(); ++i)
        Indices[i] = std::uint32_t(i);
}

// Solves for the point where the ray meets each triangle's plane: u and v are the weights of the
// second and third corner, and outside 0..1, or with a sum above 1, the point lies beyond an edge.
// The sign of the determinant isn't tested, so triangles are hit from behind too.
float MeshData::Hit(const Ray& ray) const {
    float nearest = -1.0f;
    for (std::size_t i = 0; i + 2 < Indices.size(); i += 3) {
        const Vector3 a = Vertices[Indices[i]].Position;
        const Vector3 ab = Vertices[Indices[i + 1]].Position - a;
        const Vector3 ac = Vertices[Indices[i + 2]].Position - a;
        const Vector3 p = Cross(ray.Direction, ac);
        const float determinant = Dot(ab, p);
        // The ray runs parallel to the triangle, or the triangle has no area.
        if (determinant == 0.0f) continue;
        const Vector3 t = ray.Origin - a;
        const float u = Dot(t, p) / determinant;
        if (u < 0.0f || u > 1.0f) continue;
        const Vector3 q = Cross(t, ab);
        const float v = Dot(ray.Direction, q) / determinant;
        if (v < 0.0f || u + v > 1.0f) continue;
        const float distance = Dot(ac, q) / determinant;
        // Hits behind the origin don't count; a negative nearest means that none was found yet.
        if (distance >= 0.0f && (nearest < 0.0f || distance < nearest)) nearest = distance;
    }
    return nearest;
}

Mesh::Mesh(MeshData data, std::string name) : _name(std::move(name)) {
    static std::uint32_t nextId = 1;
    _id = nextId++;
    Set(std::move(data));
}

// Defined here because the unique_ptr needs the complete GpuMesh, which the header only declares.
Mesh::~Mesh() = default;

// Checks everything before it moves the data in, so a mesh that is refused leaves the former one,
// its box and its version untouched.
void Mesh::Set(MeshData data) {
    for (const MeshData::Part& part : data.Parts)
        if (std::uint64_t(part.FirstIndex) + part.IndexCount > data.Indices.size())
            throw ArgumentOutOfRangeException("data", "The mesh " + _name + " has a part beyond its triangles.");
    for (const std::uint32_t index : data.Indices)
        if (index >= data.Vertices.size())
            throw ArgumentOutOfRangeException("data", "The mesh " + _name + " has a triangle without its corner.");
    _data = std::move(data);
    _box = _data.Box();
    ++_version;
}

}
