#include "engine/stage/mesh.h"

#include <gmock/gmock.h>

#include "engine/core/error.h"

namespace Engine {
namespace {

MeshData Triangle(std::string material = {}) {
    MeshData mesh;
    if (!material.empty()) mesh.Parts.push_back({0, 0, material});
    mesh.AddTriangle({.Position = {0, 0, 0}}, {.Position = {0, 0, 1}}, {.Position = {1, 0, 0}});
    return mesh;
}

Vector3 FaceNormal(const MeshData& mesh, std::size_t triangle) {
    const Vector3 a = mesh.Vertices[mesh.Indices[triangle * 3]].Position;
    const Vector3 b = mesh.Vertices[mesh.Indices[triangle * 3 + 1]].Position;
    const Vector3 c = mesh.Vertices[mesh.Indices[triangle * 3 + 2]].Position;
    return Cross(b - a, c - a).Normalized();
}

TEST(Mesh, MirroredCopiesStayVisibleFromOutside) {
    MeshData mesh = Triangle();
    ASSERT_EQ(FaceNormal(mesh, 0), Vector3::Up());
    mesh.Add(mesh, Matrix4::Place({}, {}, {-1, 1, 1}));
    ASSERT_EQ(mesh.TriangleCount(), 2u);
    EXPECT_EQ(FaceNormal(mesh, 1), Vector3::Up());
    EXPECT_EQ(mesh.Vertices[3].Normal, Vector3::Up());
    EXPECT_EQ(mesh.Box(), (Bounds{{-1, 0, 0}, {1, 0, 1}}));
}

TEST(Mesh, JoiningGathersPartsOfOneMaterial) {
    MeshData mesh = Triangle("water");
    mesh.Add(Triangle("sand"), Matrix4::Place({5, 0, 0}, {}, Vector3::One()));
    mesh.Add(Triangle("water"), Matrix4::Place({9, 0, 0}, {}, Vector3::One()));
    ASSERT_EQ(mesh.Parts.size(), 2u);
    EXPECT_EQ(mesh.Parts[0], (MeshData::Part{0, 6, "water"}));
    EXPECT_EQ(mesh.Parts[1], (MeshData::Part{6, 3, "sand"}));
    EXPECT_EQ(mesh.Vertices[mesh.Indices[3]].Position.X, 9.0f);
    EXPECT_EQ(mesh.Vertices[mesh.Indices[6]].Position.X, 5.0f);
}

TEST(Mesh, NormalsStayPerpendicularWhenStretched) {
    MeshData mesh;
    mesh.AddTriangle({.Position = {0, 0, 0}}, {.Position = {0, 0, 1}}, {.Position = {1, 1, 0}});
    mesh.MakeFlat();
    mesh.Transform(Matrix4::Place({}, Quaternion::Euler({20, 30, 40}), {3, 1, 0.5f}));
    EXPECT_NEAR(Distance(mesh.Vertices[0].Normal, FaceNormal(mesh, 0)), 0.0f, 1e-5f);
}

TEST(Mesh, RaysHitTheNearestTriangle) {
    MeshData mesh = Triangle();
    mesh.Add(Triangle(), Matrix4::Place({0, 2, 0}, {}, Vector3::One()));
    EXPECT_FLOAT_EQ(mesh.Hit({{0.2f, 5, 0.2f}, {0, -1, 0}}), 3.0f);
    EXPECT_LT(mesh.Hit({{0.8f, 5, 0.8f}, {0, -1, 0}}), 0.0f);
    EXPECT_FLOAT_EQ(mesh.Box().Hit({{0.2f, 5, 0.2f}, {0, -1, 0}}), 3.0f);
    EXPECT_LT(mesh.Box().Hit({{0.2f, 5, 0.2f}, {0, 1, 0}}), 0.0f);
}

TEST(Mesh, RefusesTrianglesWithoutCorners) {
    MeshData mesh = Triangle();
    mesh.Indices.back() = 3;
    EXPECT_THROW(Mesh{mesh}, ArgumentOutOfRangeException);
}

}
}
