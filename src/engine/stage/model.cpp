/*
 * Loads models from their XML files, keeps them by path, and hands them out as single meshes, as
 * scene objects or as template text. The nodes of a model stand in one flat list in which each
 * refers to its parent by index. The loops here go through it once from front to back and depend
 * on parents standing before their children.
 */
#include "engine/stage/model.h"

#include "engine/core/error.h"
#include "engine/core/text.h"
#include "engine/draw/asset_folder.h"
#include "engine/scene/template_store.h"
#include "engine/stage/mesh_renderer.h"
#include "engine/stage/model_reader.h"

namespace Engine {

namespace {
// Kept for as long as the program runs: they are small, and every race needs most of them.
std::map<std::string, std::shared_ptr<const Model>, std::less<>>& Loaded() {
    static std::map<std::string, std::shared_ptr<const Model>, std::less<>> models;
    static std::filesystem::path folder;
    // The same paths mean other files in another asset folder, so nothing may stay; models still
    // held elsewhere live on.
    if (folder != AssetFolder()) models.clear();
    folder = AssetFolder();
    return models;
}
}

// Only models that were found are remembered. For a missing file the answer is null, and the next
// request looks for it again.
std::shared_ptr<const Model> Model::Load(std::string_view path) {
    auto& models = Loaded();
    if (const auto found = models.find(path); found != models.end()) return found->second;
    const std::string file = "models/" + std::string(path) + ".xml";
    if (!Modelling::AssetExists(file)) return nullptr;
    auto model = ModelReader().Read(Modelling::ReadAsset(file), std::string(path));
    models.emplace(path, model);
    return model;
}

// Bypasses the map: each call reads the text anew, and Load won't find the result.
std::shared_ptr<const Model> Model::Parse(std::string_view xml, std::string name) {
    return ModelReader().Read(XmlFile(name, std::string(xml)), name);
}

// The first ':' or '!' parts the file from the node: "cars/beetle:_wheel" is split at 11 into
// "cars/beetle" and "_wheel". With ':' the node comes joined with all below it, with '!' it comes
// alone, and without a mark the whole model is meant. Null when the file or node is missing or the
// node has no shape.
std::shared_ptr<const Mesh> Model::LoadMesh(std::string_view path) {
    const std::size_t mark = path.find_first_of(":!");
    const std::shared_ptr<const Model> model = Load(path.substr(0, mark));
    if (!model) return nullptr;
    if (mark == std::string_view::npos) return model->Whole();
    const std::string_view name = path.substr(mark + 1);
    if (path[mark] == ':') return model->Joined(name);
    const ModelNode* node = model->Find(name);
    return node ? node->Shape : nullptr;
}

// A model as a template: one object for each node, with its own shape.
static std::optional<std::string> WriteTemplate(const std::string& path) {
    const std::shared_ptr<const Model> model = Model::Load(path);
    if (!model) return std::nullopt;
    const auto numbers = [](Vector3 v) { return NumberText(v.X) + " " + NumberText(v.Y) + " " + NumberText(v.Z); };
    const std::vector<ModelNode>& nodes = model->Nodes();
    // A std::function because a plain lambda can't call itself by name. The first node is the
    // template's root and gets neither name nor place.
    const std::function<std::string(std::size_t)> write = [&](std::size_t index) {
        const ModelNode& node = nodes[index];
        std::string text = "<Object";
        if (index > 0)
            text += " name=\"" + node.Name + "\" position=\"" + numbers(node.Position) + "\" angles=\"" +
                    numbers(node.Rotation.EulerAngles()) + "\"";
        text += ">";
        // Asks for the node alone with '!', since its children become objects with renderers of
        // their own; with ':' they would be drawn twice.
        if (node.Shape) text += "<With><MeshRenderer mesh=\"" + path + "!" + node.Name + "\"/></With>";
        for (std::size_t child = index + 1; child < nodes.size(); ++child)
            if (nodes[child].Parent == int(index)) text += write(child);
        return text + "</Object>";
    };
    return write(0);
}
// Its initialisation registers the writer at program start; the value itself is not used.
[[maybe_unused]] static const bool isWriterKnown = TemplateStore::AddWriter("models/", WriteTemplate);

// With several nodes of one name the first counts. The pointer leads into the model's own list.
const ModelNode* Model::Find(std::string_view name) const {
    for (const ModelNode& node : _nodes)
        if (node.Name == name) return &node;
    return nullptr;
}

std::shared_ptr<const Mesh> Model::Joined(std::string_view name) const {
    const ModelNode* top = Find(name);
    if (!top) return nullptr;
    const std::size_t first = std::size_t(top - _nodes.data());
    const bool isAlone = std::none_of(_nodes.begin(), _nodes.end(),
                                      [first](const ModelNode& node) { return node.Parent == int(first); });
    // Nothing to join: the node's own shape is shared instead of copied, and may be null.
    if (isAlone) return top->Shape;
    const auto found = _joined.find(name);
    if (found != _joined.end()) return found->second;
    MeshData data;
    // For each node, whether it belongs to the part below top, and its place relative to top. Top
    // itself keeps the default matrix, so its own position and rotation are left out and the mesh
    // stands around its pivot.
    std::vector<std::pair<bool, Matrix4>> places(_nodes.size());
    places[first].first = true;
    if (top->Shape) data.Add(top->Shape->Data());
    for (std::size_t i = first + 1; i < _nodes.size(); ++i) {
        const ModelNode& node = _nodes[i];
        if (node.Parent < 0 || !places[std::size_t(node.Parent)].first) continue;
        // The parent's place is already known here. A node at (1, 0, 0) with a child at (0, 2, 0),
        // neither turned, puts the child at (1, 2, 0).
        places[i] = {true, places[std::size_t(node.Parent)].second *
                               Matrix4::Place(node.Position, node.Rotation, Vector3::One())};
        if (node.Shape) data.Add(node.Shape->Data(), places[i].second);
    }
    // Kept by name, so that later requests get the same mesh back.
    return _joined[std::string(name)] = Mesh::Create(std::move(data), _path + ":" + std::string(name));
}

Ref<SceneObject> Model::Copy(SceneObject* parent) const {
    // Named after the last piece of the path: "cars/beetle" gives "beetle". Without a slash,
    // rfind's npos plus one is 0, and the whole path remains.
    const Ref<SceneObject> top = SceneObject::Create(_path.substr(_path.rfind('/') + 1), parent);
    // Runs parallel to the nodes, so a parent's index finds its object.
    std::vector<SceneObject*> objects;
    for (const ModelNode& node : _nodes) {
        // A node without a parent becomes the top object itself, and its position and rotation
        // aren't applied.
        SceneObject* object = top.Pointer();
        if (node.Parent >= 0) {
            object = SceneObject::Create(node.Name, objects[std::size_t(node.Parent)]).Pointer();
            object->SetLocalPosition(node.Position);
            object->SetLocalRotation(node.Rotation);
        }
        // The mesh is shared with the model and its other copies, not duplicated.
        if (node.Shape) object->Add<MeshRenderer>().SetMesh(node.Shape);
        objects.push_back(object);
    }
    return top;
}

}
