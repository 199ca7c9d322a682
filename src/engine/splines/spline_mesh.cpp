/*
 * Bends template meshes along a spline and gives the sum to the renderer and the collider of the
 * same object. Rebuild turns the clip range and each channel's share of it into a stretch of the
 * curve, and Bend fills that stretch with copies of the channel's mesh. Bending happens in world
 * space, because the curve lies there, and the sum is brought back into the object's space at the
 * end.
 */
#include "engine/splines/spline_mesh.h"

#include "engine/physics/collider.h"
#include "engine/stage/mesh_renderer.h"
#include "engine/stage/model.h"

namespace Engine {

BEHAVIOUR(SplineMeshChannel)
BEHAVIOUR(SplineMesh)

namespace {

// The stretch of the spline that one channel covers.
struct Stretch {
    float From;
    float Length;  // in percent; runs on over the seam
};

MeshData Bend(const SplineMeshChannel& channel, const Spline& curve, Stretch stretch) {
    const std::shared_ptr<const Mesh>& source = channel.Source();
    if (!source || source->Data().IsEmpty() || stretch.Length <= 0.0f) return {};
    MeshData piece = source->Data();
    Vector3 scale = channel.MeshScale();
    if (channel.IsMirrored()) scale.X = -scale.X;
    piece.Transform(Matrix4::Place(channel.MeshOffset(), Quaternion::Euler(channel.MeshAngles()), scale));
    const Bounds box = piece.Box();
    // The floor keeps a mesh that is flat along Z from dividing by zero.
    const float ownLength = std::max(box.Size().Z, 1e-6f);
    const Vector2 textureScale = channel.TextureScale();

    // Half of a 100 unit curve with a mesh 8 long gives 6.25, so 6 segments of about 8.33 each.
    const int count = channel.IsCountAutomatic()
                          ? std::max(1, RoundHalfEven(double(stretch.Length * curve.Length() / ownLength)))
                          : std::max(1, channel.Count());
    MeshData bent;
    for (int i = 0; i < count; ++i) {
        MeshData segment = piece;
        for (Vertex& vertex : segment.Vertices) {
            // Z becomes the way along the stretch: a vertex halfway through the second of four
            // segments gets (1 + 0.5) / 4 = 0.375. Only X and Y are left as offsets from the
            // curve.
            const float share = (float(i) + (vertex.Position.Z - box.Min.Z) / ownLength) / float(count);
            const SplineSample at = curve.Evaluate(stretch.From + stretch.Length * share);
            const Vector3 right = at.Right();
            vertex.Position = at.Position + right * vertex.Position.X + at.Up * vertex.Position.Y;
            vertex.Normal = right * vertex.Normal.X + at.Up * vertex.Normal.Y + at.Forward * vertex.Normal.Z;
            vertex.Uv = {vertex.Uv.X * textureScale.X, vertex.Uv.Y * textureScale.Y};
        }
        bent.Add(segment);
    }
    return bent;
}

}

const std::shared_ptr<const Mesh>& SplineMeshChannel::Source() const {
    // A mesh given by SetSource wins over the name; otherwise the model is loaded once, on first
    // use.
    if (!_source && !_mesh->empty()) {
        _source = Model::LoadMesh(_mesh.Get());
        if (!_source) throw ArgumentException("There is no model " + _mesh.Get() + ".", "mesh");
    }
    return _source;
}

SplineMeshChannel* SplineMesh::Channel(std::string_view name) const {
    for (SplineMeshChannel* channel : Channels())
        if (channel->Channel() == name) return channel;
    return nullptr;
}

void SplineMesh::OnStart() {
    if (!_result && _spline) Rebuild();
}

void SplineMesh::Rebuild() {
    MeshData all;
    if (_spline) {
        const Engine::Spline& curve = _spline->Curve();
        float length = _clipTo - _clipFrom;
        // From 0.8 to 0.3 gives -0.5, then 0.5: the stretch runs from 0.8 to 1.3, over the seam.
        if (length < 0.0f) length += 1.0f;
        for (const SplineMeshChannel* channel : Channels()) {
            const float from = channel->ClipFrom();
            all.Add(Bend(*channel, curve, {_clipFrom + length * from, length * (channel->ClipTo() - from)}));
        }
        all.Transform(Object().ToWorld().Inverse());
    }
    // Without a spline this is an empty mesh, which replaces the earlier result.
    _result = Mesh::Create(std::move(all), Object().Name());
    if (MeshRenderer* renderer = Object().Get<MeshRenderer>()) renderer->SetMesh(_result);
    if (MeshCollider* collider = Object().Get<MeshCollider>()) collider->SetMesh(_result);
}

}
