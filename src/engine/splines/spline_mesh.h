#pragma once

#include <memory>

#include "engine/splines/spline_behaviour.h"
#include "engine/stage/mesh.h"

namespace Engine {

// One template mesh of a SplineMesh, below it. Its length along Z is stretched over one segment.
//   <SplineMesh name="_splineMesh" spline="#road"><SplineMeshChannel mesh="roads/asphalt"/></SplineMesh>
class SplineMeshChannel final : public Behaviour {
public:
    const std::string& Channel() const { return _channel; }
    const std::shared_ptr<const Mesh>& Source() const;  // raises an argument error for a model that there isn't
    void SetSource(std::shared_ptr<const Mesh> mesh) { _source = std::move(mesh); }

    // The part of the clip range that this channel covers, in percent of it.
    float ClipFrom() const { return _clipFrom; }
    float ClipTo() const { return _clipTo; }
    void SetClip(float from, float to) {
        _clipFrom = from;
        _clipTo = to;
    }
    // An automatic count gives each segment about the length that the mesh has by itself.
    bool IsCountAutomatic() const { return _isCountAutomatic; }
    int Count() const { return _count; }
    void SetCount(int count) {
        _isCountAutomatic = false;
        _count = count;
    }

    Vector3 MeshScale() const { return _meshScale; }
    void SetMeshScale(Vector3 scale) { _meshScale = scale; }
    Vector3 MeshAngles() const { return _meshAngles; }
    void SetMeshAngles(Vector3 degrees) { _meshAngles = degrees; }
    Vector3 MeshOffset() const { return _meshOffset; }
    Vector2 TextureScale() const { return _textureScale; }
    void SetTextureScale(Vector2 scale) { _textureScale = scale; }
    bool IsMirrored() const { return _isMirrored; }

private:
    mutable std::shared_ptr<const Mesh> _source;
    VALUE(std::string, _mesh);  // a model, or a node of one: "roads/bridge:_deck"
    VALUE(std::string, _channel);
    VALUE(float, _clipFrom, 0.0f);
    VALUE(float, _clipTo, 1.0f);
    VALUE(bool, _isCountAutomatic, true);
    VALUE(int, _count, 1);
    VALUE(Vector3, _meshScale, Vector3::One());
    VALUE(Vector3, _meshAngles);
    VALUE(Vector3, _meshOffset);
    VALUE(Vector2, _textureScale, Vector2{1.0f, 1.0f});
    VALUE(bool, _isMirrored, false);  // along X
};

// Bends its channels' meshes along a spline: a road, a kerb, a river. The result goes to the MeshRenderer and the
// MeshCollider on the same object. It is made when Rebuild is called and once when it wakes with a spline; nothing
// follows the spline afterwards.
class SplineMesh final : public Behaviour {
public:
    void SetSpline(SplineBehaviour* spline) { _spline.Set(spline); }
    SplineBehaviour* Spline() const { return _spline.Get(); }
    // Runs through the seam of a closed spline when from is higher than to.
    void SetClipRange(float from, float to) {
        _clipFrom = from;
        _clipTo = to;
    }
    float ClipFrom() const { return _clipFrom; }
    float ClipTo() const { return _clipTo; }
    // In the order of the template.
    std::vector<SplineMeshChannel*> Channels() const { return Object().FindAll<SplineMeshChannel>(true); }
    SplineMeshChannel* Channel(std::string_view name) const;

    void Rebuild();
    // Empty before the first Rebuild.
    const std::shared_ptr<Mesh>& Result() const { return _result; }

private:
    void OnStart() override;

    std::shared_ptr<Mesh> _result;
    OPTIONAL_FIELD(SplineBehaviour, _spline);
    VALUE(float, _clipFrom, 0.0f);
    VALUE(float, _clipTo, 1.0f);
};

}
