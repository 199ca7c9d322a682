/*
 * Makes object trees from plans, and finds, caches and lists the files behind them. A
 * TemplateCopier makes the plan's nodes in order with Make, in one call or in portions, and Take
 * then fills the references, for which all objects have to exist. PlannedTemplate::Copy does both
 * at once and settles the copy's activity last; a scene load drives the copier itself.
 * TemplateStore keeps documents and plans by path, so that a path is read and planned once.
 */
#include "engine/scene/template.h"

#include <fstream>

#include "engine/core/xml_file.h"
#include "engine/scene/access.h"
#include "engine/scene/template_plan.h"
#include "engine/scene/template_store.h"
#include "engine/scene/world_data.h"

namespace Engine {

// --- copies

TemplateCopier::TemplateCopier(std::shared_ptr<const TemplatePlan> plan, bool isScene)
    : _plan(std::move(plan)), _isScene(isScene), _unit(MemoryAccess::Make()) {
    _unit.Hold();
    MemoryAccess::Own(_unit, _plan);
    _objects.reserve(_plan->Nodes.size());
}

TemplateCopier::~TemplateCopier() {
    // Without Take, or when Take throws while it fills fields, the objects made so far are removed
    // here.
    if (!_isTaken)
        for (SceneObject* object : _objects)
            object->DestroyNow();
    _unit.Release();
}

bool TemplateCopier::Make(std::size_t count) {
    for (; count > 0 && _objects.size() < _plan->Nodes.size(); --count) {
        // The next node is the one at _objects.size(), so a call goes on where the last one
        // stopped, and an object has the same index as its node. Parents stand before their
        // children in the plan.
        const TemplatePlan::Node& node = _plan->Nodes[_objects.size()];
        SceneObject& object = ObjectAccess::Make(node.Name, _unit);
        _objects.push_back(&object);
        object.SetTag(node.Tag);
        object.SetLayer(node.Layer);
        object.SetActive(node.IsActive);
        object.SetLocalPosition(node.Position);
        if (node.Angles != Vector3::Zero()) object.SetLocalAngles(node.Angles);
        object.SetLocalScale(node.Scale);
        if (node.Rect) object.SetRect(*node.Rect);
        // The root has parent -1. In a scene the children of node 0 stay without a parent too,
        // because Take throws node 0 away.
        if (node.Parent > 0 || (node.Parent == 0 && !_isScene))
            ObjectAccess::Enter(object, _objects[std::size_t(node.Parent)]);
        for (const TemplatePlan::Part& part : node.Parts) {
            std::unique_ptr<Behaviour> behaviour = part.Class->Create();
            const std::vector<FieldBase*>& fields = behaviour->Fields().All();
            const std::vector<FieldBase*>& patterns = part.Pattern->Fields().All();
            // Both lists come from the same class, so an index means the same field in each. Only
            // values that the template sets are taken; the others stay as the class makes them.
            for (const std::size_t value : part.Values)
                static_cast<ValueFieldBase*>(fields[value])->Take(static_cast<ValueFieldBase&>(*patterns[value]));
            ObjectAccess::Equip(object, std::move(behaviour));
        }
    }
    return _objects.size() < _plan->Nodes.size();
}

// Call it once, after Make has returned false: addresses and targets are indices into _objects.
std::vector<SceneObject*> TemplateCopier::Take() {
    const auto fieldAt = [this](const TemplatePlan::FieldAddress& address) {
        return _objects[address.Node]->Behaviours()[address.Part]->Fields().All()[address.Field];
    };
    for (const TemplatePlan::Reference& reference : _plan->References)
        static_cast<ReferenceField*>(fieldAt(reference.Field))->Fill(*_objects[reference.Target]);
    for (const TemplatePlan::Source& source : _plan->Sources)
        static_cast<TemplateFieldBase*>(fieldAt(source.Field))
            ->Set(source.Inner ? source.Inner.get() : Templates::Load(source.Path));
    _isTaken = true;
    if (!_isScene) return {_objects.front()};
    std::vector<SceneObject*> tops;
    for (std::size_t node = 1; node < _objects.size(); ++node)
        if (_plan->Nodes[node].Parent == 0) tops.push_back(_objects[node]);
    _objects.front()->DestroyNow();
    return tops;
}

Ref<SceneObject> PlannedTemplate::Copy(SceneObject* parent) const {
    TemplateCopier copier(_plan, false);
    copier.Make(_plan->Nodes.size());
    const Ref<SceneObject> copy = copier.Take().front();
    ObjectAccess::Enter(*copy, parent);
    // Comes last, so that references and template fields are filled and the parent is known before
    // the copy wakes.
    ObjectAccess::SettleActivity(*copy);
    return copy;
}

Ref<SceneObject> Copy(const Template* source, SceneObject* parent) {
    if (!source) throw ArgumentException("The template to copy is missing.", "source");
    return source->Copy(parent);
}

// --- files

TemplateStore::TemplateStore(std::filesystem::path folder) : _folder(std::move(folder)) {}
TemplateStore::~TemplateStore() = default;

static std::map<std::string, TemplateStore::Writer>& Writers() {
    // Made on first use, so AddWriter works during static initialisation, whatever the order.
    static std::map<std::string, TemplateStore::Writer> writers;
    return writers;
}

bool TemplateStore::AddWriter(std::string prefix, Writer writer) {
    return Writers().emplace(std::move(prefix), std::move(writer)).second;
}

const XmlFile* TemplateStore::FindDocument(const std::string& path) {
    if (const auto known = _documents.find(path); known != _documents.end()) return known->second.get();
    // Writers come before files. Prefixes are tried in sorted order, so a shorter one wins over a
    // longer one that begins with it; a writer that returns nothing ends the search. Misses are
    // not stored and are tried again.
    for (const auto& [prefix, write] : Writers()) {
        if (!path.starts_with(prefix)) continue;
        std::optional<std::string> text = write(path.substr(prefix.size()));
        if (!text) return nullptr;
        return (_documents[path] = std::make_unique<XmlFile>(path, std::move(*text))).get();
    }
    const std::filesystem::path file = _folder / (path + ".xml");
    std::ifstream stream(file, std::ios::binary);
    if (!stream) return nullptr;
    std::string text(std::istreambuf_iterator<char>(stream), {});
    return (_documents[path] = std::make_unique<XmlFile>(file.string(), std::move(text))).get();
}

const PlannedTemplate* TemplateStore::Find(const std::string& path) {
    if (const auto known = _templates.find(path); known != _templates.end()) return known->second.get();
    const XmlFile* document = FindDocument(path);
    if (!document) return nullptr;
    // The plan is made before the map gets its entry, so a format error leaves no empty one
    // behind.
    return (_templates[path] = std::make_unique<PlannedTemplate>(PlanTemplate(*this, *document, path))).get();
}

std::vector<std::string> TemplateStore::AllPaths() const {
    std::vector<std::string> paths;
    // A missing folder yields an empty list. The file widgets/Toggle.xml below the folder becomes
    // widgets/Toggle.
    std::error_code missing;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(_folder, missing))
        if (entry.path().extension() == ".xml")
            paths.push_back(entry.path().lexically_relative(_folder).replace_extension().generic_string());
    std::ranges::sort(paths);
    return paths;
}

const Template* Templates::Load(std::string_view path) {
    return Detail::CurrentWorld().Templates->Find(std::string(path));
}

std::vector<std::string> Templates::AllPaths() {
    return Detail::CurrentWorld().Templates->AllPaths();
}

std::unique_ptr<Template> Templates::Parse(std::string_view xml, std::string name) {
    const XmlFile document(name, std::string(xml));
    return std::make_unique<PlannedTemplate>(
        PlanTemplate(*Detail::CurrentWorld().Templates, document, std::move(name)));
}

}
