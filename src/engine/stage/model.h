#pragma once

#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/scene/object.h"
#include "engine/stage/mesh.h"

// Low-poly models, written as text under assets/models/. The format is described in docs/models.md.
//
// In a template a model stands as a whole, <MeshRenderer mesh="trees/pine"/>, or comes in with all its named nodes,
// <Object template="models/cars/beetle"/>, which then fill fields like any other node.
namespace Engine {

struct ModelNode {
    std::string Name;
    int Parent = -1;  // an earlier node; -1 stands on the model's origin
    Vector3 Position;
    Quaternion Rotation;
    std::shared_ptr<const Mesh> Shape;  // null for a bare place, such as a seat
};

class Model {
public:
    // By path under assets/models/, without the ending. Null when there is none; a broken one raises a format error
    // that names the file and the line.
    static std::shared_ptr<const Model> Load(std::string_view path);
    // "trees/pine" is everything as one mesh, "cars/beetle:_wheel" one node with what stands on it, around its pivot,
    // and "cars/beetle!_wheel" that node alone.
    static std::shared_ptr<const Mesh> LoadMesh(std::string_view path);
    static std::shared_ptr<const Model> Parse(std::string_view xml, std::string name = "text");

    const std::string& Path() const { return _path; }
    const std::vector<ModelNode>& Nodes() const { return _nodes; }
    const ModelNode* Find(std::string_view name) const;
    // All nodes in their places.
    const std::shared_ptr<const Mesh>& Whole() const { return _whole; }
    std::shared_ptr<const Mesh> Joined(std::string_view node) const;  // null when there is no such node

    // An object for the model and one below it for each node.
    Ref<SceneObject> Copy(SceneObject* parent = nullptr) const;

private:
    friend class ModelReader;
    std::string _path;
    std::vector<ModelNode> _nodes;
    std::shared_ptr<const Mesh> _whole;
    mutable std::map<std::string, std::shared_ptr<const Mesh>, std::less<>> _joined;
};

}
