/*
 * Turns the mesh and material names of a renderer into loaded objects when they are first needed.
 * A changed value only marks the renderer stale; Mesh, SharedMaterials, OwnMaterial and WorldBox
 * call Resolve, which loads just the names that differ from the last ones. The setters note the
 * present names as resolved, so what code has set holds until the named value itself changes.
 * While enabled, the renderer is listed with the StageSystem.
 */
#include "engine/stage/mesh_renderer.h"

#include "engine/core/error.h"
#include "engine/core/log.h"
#include "engine/stage/basic_meshes.h"
#include "engine/stage/model.h"
#include "engine/stage/stage_system.h"

namespace Engine {

BEHAVIOUR(MeshRenderer)

MeshRenderer::MeshRenderer() = default;

void MeshRenderer::OnEnable() {
    StageSystem::Current().Meshes.Add(*this);
}

void MeshRenderer::OnDisable() {
    StageSystem::Current().Meshes.Remove(*this);
}

namespace {
// One object for all renderers whose parts name no material.
const std::shared_ptr<Material>& PlainMaterial() {
    static const std::shared_ptr<Material> plain = Material::Create();
    return plain;
}

std::shared_ptr<Material> LoadMaterial(const std::string& name) {
    if (name.empty()) return PlainMaterial();
    if (std::shared_ptr<Material> material = Material::Load(name)) return material;
    throw ArgumentException("There is no material " + name + ".", "materials");
}
}

void MeshRenderer::Resolve() {
    if (!_isStale) return;
    // Cleared first because the setters called below set it again. The next call then passes
    // through once more and finds the names unchanged.
    _isStale = false;
    if (_mesh.Get() != _resolvedMesh) {
        _resolvedMesh = _mesh.Get();
        if (_resolvedMesh.empty())
            _loadedMesh = nullptr;
        else
            SetMesh(_resolvedMesh);
    }
    if (_materials.Get() != _resolvedMaterials) {
        _resolvedMaterials = _materials.Get();
        std::vector<std::shared_ptr<Material>> materials;
        for (const std::string& name : _resolvedMaterials)
            materials.push_back(LoadMaterial(name));
        SetSharedMaterials(std::move(materials));
    }
    // An explicit list, from names or from code, wins over the materials that the model names.
    if (_hasMaterials || !_loadedMesh) return;
    // Those that the model names.
    _materialList.clear();
    for (const MeshData::Part& part : _loadedMesh->Data().Parts)
        _materialList.push_back(LoadMaterial(part.Material));
    // A mesh without parts still needs one entry for its triangles.
    if (_materialList.empty()) _materialList.push_back(PlainMaterial());
    _isOwn.assign(_materialList.size(), false);
}

const std::shared_ptr<const Mesh>& MeshRenderer::Mesh() {
    Resolve();
    return _loadedMesh;
}

void MeshRenderer::SetMesh(std::shared_ptr<const Engine::Mesh> mesh) {
    // Notes the template's name as done, or Resolve would replace this mesh with the named one.
    _resolvedMesh = _mesh.Get();
    _loadedMesh = std::move(mesh);
    // Another mesh may have other parts, so the list of the model's materials has to be drawn up
    // again.
    _isStale = true;
}

void MeshRenderer::SetMesh(std::string_view modelPath) {
    // Basic meshes are asked first and so hide a model file of the same path.
    std::shared_ptr<const Engine::Mesh> mesh = LoadBasicMesh(modelPath);
    if (!mesh) mesh = Model::LoadMesh(modelPath);
    if (!mesh) throw ArgumentException("There is no model " + std::string(modelPath) + ".", "mesh");
    SetMesh(std::move(mesh));
}

const std::vector<std::shared_ptr<Material>>& MeshRenderer::SharedMaterials() {
    Resolve();
    return _materialList;
}

void MeshRenderer::SetSharedMaterials(std::vector<std::shared_ptr<Material>> materials) {
    // Nulls are dropped, which moves later entries forward. An empty list gives the choice back to
    // the model.
    std::erase(materials, nullptr);
    _resolvedMaterials = _materials.Get();
    _hasMaterials = !materials.empty();
    _materialList = std::move(materials);
    _isOwn.assign(_materialList.size(), false);
    _isStale = true;
}

void MeshRenderer::SetSharedMaterial(std::shared_ptr<Material> material) {
    SetSharedMaterials({std::move(material)});
}

// Puts a copy in the list in place of the shared material, once for each index. From then on the
// whole list counts as explicit; otherwise the next Resolve would rebuild it from the model and
// lose the copy.
Material& MeshRenderer::OwnMaterial(std::size_t index) {
    Resolve();
    if (index >= _materialList.size())
        throw ArgumentOutOfRangeException("index", Object().Name() + " has no such material.");
    if (!_isOwn[index]) {
        _materialList[index] = _materialList[index]->Copy();
        _isOwn[index] = true;
        _hasMaterials = true;
    }
    return *_materialList[index];
}

Bounds MeshRenderer::WorldBox() {
    Resolve();
    // Uses the mesh's stored box, so the cost doesn't grow with the number of vertices.
    return _loadedMesh ? _loadedMesh->Box().Transformed(Object().ToWorld()) : Bounds{};
}

}
