#pragma once

#include "engine/scene/behaviour.h"
#include "engine/stage/material.h"
#include "engine/stage/mesh.h"

namespace Engine {

// Draws a mesh where its object stands.
//
//   <MeshRenderer mesh="trees/pine"/>                    a whole model
//   <MeshRenderer mesh="cars/beetle:_wheel" materials="BeetleRed"/>   one named node of it, around its own pivot
//
// The material list has one entry for each part of the mesh; parts beyond its end take the last one. Without a list
// each part has the material that its model names.
class MeshRenderer : public Behaviour {
public:
    MeshRenderer();

    const std::shared_ptr<const Engine::Mesh>& Mesh();
    void SetMesh(std::shared_ptr<const Engine::Mesh> mesh);
    void SetMesh(std::string_view modelPath);  // raises an argument error for one that there isn't

    // As they are, maybe shared with other renderers.
    const std::vector<std::shared_ptr<Material>>& SharedMaterials();
    void SetSharedMaterials(std::vector<std::shared_ptr<Material>> materials);
    void SetSharedMaterial(std::shared_ptr<Material> material);  // as the only one
    // This renderer's own copies, made on first use: what is changed here changes here only.
    Material& OwnMaterial(std::size_t index = 0);

    // In the world; empty without a mesh.
    Bounds WorldBox();

    VALUE(bool, _castsShadow, true);
    VALUE(Color, _tint, Color::White());  // multiplied with the material's

private:
    friend struct StageAccess;
    void OnEnable() override;
    void OnDisable() override;
    void OnValueChanged() override { _isStale = true; }
    void Resolve();  // what the template names

    VALUE(std::string, _mesh);
    VALUE(std::vector<std::string>, _materials);

    std::shared_ptr<const Engine::Mesh> _loadedMesh;
    std::vector<std::shared_ptr<Material>> _materialList;
    std::vector<bool> _isOwn;
    std::string _resolvedMesh;
    std::vector<std::string> _resolvedMaterials;
    bool _isStale = true;
    bool _hasMaterials = false;
};

}
