#pragma once

#include <optional>

#include "engine/scene/template.h"
#include "engine/scene/template_element.h"

namespace Engine {

// A template in the form that copies are made from: one list of nodes, parents before children, with all names
// resolved. Its behaviours exist once as patterns that hold the values and never stand on an object.
struct TemplatePlan {
    struct Part {
        const BehaviourClass* Class;
        std::unique_ptr<Behaviour> Pattern;
        std::vector<std::size_t> Values;  // which of its fields the template sets
    };
    struct Node {
        int Parent = -1;
        std::string Name;
        std::string Tag;
        Engine::Layer Layer = Engine::Layer::Default;
        bool IsActive = true;
        Vector3 Position;
        Vector3 Angles;
        Vector3 Scale{1.0f, 1.0f, 1.0f};
        std::optional<RectPlace> Rect;
        std::vector<Part> Parts;
    };
    struct FieldAddress {
        std::size_t Node;
        std::size_t Part;
        std::size_t Field;
    };
    struct Reference {
        FieldAddress Field;
        std::size_t Target;
    };
    // What a TEMPLATE_FIELD gets: a template inside this one, or a file, which is read when the first copy is made.
    struct Source {
        FieldAddress Field;
        std::unique_ptr<Template> Inner;
        std::string Path;
    };

    std::string Path;
    std::vector<Node> Nodes;
    std::vector<Reference> References;
    std::vector<Source> Sources;
};

// Raises a format error that names the file and the line.
std::shared_ptr<const TemplatePlan> PlanTemplate(TemplateStore& store, const XmlFile& document, std::string path);

class PlannedTemplate final : public Template {
public:
    explicit PlannedTemplate(std::shared_ptr<const TemplatePlan> plan) : _plan(std::move(plan)) {}
    const std::string& Path() const override { return _plan->Path; }
    Ref<SceneObject> Copy(SceneObject* parent) const override;
    const std::shared_ptr<const TemplatePlan>& Plan() const { return _plan; }

private:
    std::shared_ptr<const TemplatePlan> _plan;
};

// Makes a copy bit by bit, so that a big scene needn't come in one frame. Nothing of it stands anywhere or is awake.
class TemplateCopier {
public:
    // Of a scene, the first node only holds the top objects and isn't handed over.
    TemplateCopier(std::shared_ptr<const TemplatePlan> plan, bool isScene);
    TemplateCopier(const TemplateCopier&) = delete;
    TemplateCopier& operator=(const TemplateCopier&) = delete;
    // What was made goes when it isn't taken.
    ~TemplateCopier();

    // Makes up to that many further nodes; false when all are there.
    bool Make(std::size_t count);
    float Progress() const { return float(_objects.size()) / float(_plan->Nodes.size()); }
    // Fills the fields and hands over the top objects.
    std::vector<SceneObject*> Take();

private:
    std::shared_ptr<const TemplatePlan> _plan;
    bool _isScene;
    MemoryUnit& _unit;
    std::vector<SceneObject*> _objects;
    bool _isTaken = false;
};

}
