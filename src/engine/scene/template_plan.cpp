/*
 * Turns the element tree of a template into a TemplatePlan, a flat list of nodes with what a
 * copier needs. Planner::Add walks the tree, parents before children, makes a pattern of each
 * behaviour, reads the node's own attributes and puts the others into fields. References are only
 * noted on the way, because their targets may come later in the tree; Resolve then finds the
 * targets, fills what is left by name and checks for required references that are missing.
 * Mistakes are reported at the place in the file that caused them.
 */
#include "engine/scene/template_plan.h"

#include "engine/scene/template_store.h"

namespace Engine {

namespace {

using Attribute = TemplateElement::Attribute;

// What <Object name="…"> and the like set, as it was written last.
class NodeAttributes {
public:
    // Keeps pointers to the attributes, so these have to outlive it. They come innermost file
    // first, and a later one replaces an earlier one: of size="100 100" in a file and size="200
    // 80" at its use, the second counts.
    explicit NodeAttributes(const std::vector<Attribute>& attributes) {
        for (const Attribute& attribute : attributes)
            for (std::size_t i = 0; i < names.size(); ++i)
                if (attribute.Name == names[i]) _found[i] = &attribute;
    }
    static bool Has(std::string_view name) { return std::ranges::find(names, name) != names.end(); }

    bool IsSet(std::string_view name) const { return Find(name); }
    template <class T>
    void Read(std::string_view name, T& value) const {
        // Without the attribute, value keeps what it held, so callers set the default first.
        const Attribute* attribute = Find(name);
        if (!attribute) return;
        try {
            Detail::ParseValue(attribute->Value, value);
        } catch (const Error& error) {
            attribute->Place.Fail(std::string(name) + ": " + error.Message());
        }
    }
    [[noreturn]] void Fail(std::string_view name, const std::string& message) const {
        Find(name)->Place.Fail(std::string(name) + ": " + message);
    }

private:
    static constexpr std::array<std::string_view, 14> names{"name",   "tag",     "layer", "active",  "position",
                                                            "angles", "scale",   "size",  "anchors", "offset",
                                                            "pivot",  "margins", "slot",  "template"};
    const Attribute* Find(std::string_view name) const {
        return _found[std::size_t(std::ranges::find(names, name) - names.begin())];
    }
    std::array<const Attribute*, names.size()> _found{};
};

// Words become two corners: "top right" gives (1, 1) for both, "bottom stretch" gives (0, 0) and
// (1, 0), and "top" alone gives (0.5, 1) for both.
void ReadAnchors(const NodeAttributes& attributes, RectPlace& rect) {
    std::vector<std::string> words;
    attributes.Read("anchors", words);
    if (words.size() == 4 && words[0].find_first_not_of("0123456789.-") == std::string::npos) {
        std::vector<float> corners;
        attributes.Read("anchors", corners);
        rect.AnchorMin = {corners[0], corners[1]};
        rect.AnchorMax = {corners[2], corners[3]};
        return;
    }
    std::optional<float> x;
    std::optional<float> y;
    bool stretches = false;
    for (const std::string& word : words) {
        std::optional<float>* axis = nullptr;
        float value = 0.5f;
        if (word == "left" || word == "center" || word == "right") {
            axis = &x;
            value = word == "left" ? 0.0f : word == "center" ? 0.5f : 1.0f;
        } else if (word == "bottom" || word == "middle" || word == "top") {
            axis = &y;
            value = word == "bottom" ? 0.0f : word == "middle" ? 0.5f : 1.0f;
        }
        // An unknown word fails, and so does a second one for the same axis, as in "left right"; a
        // repeated stretch changes nothing.
        if (word == "stretch")
            stretches = true;
        else if (!axis || *axis)
            attributes.Fail("anchors", "'" + word +
                                           "' doesn't fit here; words are top, middle, bottom, left, center, "
                                           "right and stretch");
        else
            *axis = value;
    }
    rect.AnchorMin = {x.value_or(stretches ? 0.0f : 0.5f), y.value_or(stretches ? 0.0f : 0.5f)};
    rect.AnchorMax = {x.value_or(stretches ? 1.0f : 0.5f), y.value_or(stretches ? 1.0f : 0.5f)};
}

// Needs the final anchors and pivot. On a full stretch with pivot 0.5, "10 0 30 0" makes the size
// delta -40 wide and the horizontal position 10 - 0.5 * 40 = -10. An axis that doesn't stretch
// keeps its size and position, but at least one has to stretch.
void ReadMargins(const NodeAttributes& attributes, RectPlace& rect) {
    std::vector<float> margins;
    attributes.Read("margins", margins);
    if (margins.size() == 1) margins.resize(4, margins[0]);
    if (margins.size() != 4) attributes.Fail("margins", "one number or four: left top right bottom");
    const bool isWide = rect.AnchorMin.X != rect.AnchorMax.X;
    const bool isTall = rect.AnchorMin.Y != rect.AnchorMax.Y;
    if (!isWide && !isTall) attributes.Fail("margins", "the element doesn't stretch");
    const auto [left, top, right, bottom] = std::array{margins[0], margins[1], margins[2], margins[3]};
    if (isWide) {
        rect.SizeDelta.X = -(left + right);
        rect.AnchoredPosition.X = left - rect.Pivot.X * (left + right);
    }
    if (isTall) {
        rect.SizeDelta.Y = -(top + bottom);
        rect.AnchoredPosition.Y = bottom - rect.Pivot.Y * (top + bottom);
    }
}

class Planner {
public:
    // The constructor does all the work, and Plan hands out the result. _elements and _written
    // point into text, which therefore has to live as long as the planner.
    Planner(TemplateStore& store, const TemplateText& text, std::string path)
        : _store(store), _scopeParents(text.ScopeParents), _plan(std::make_shared<TemplatePlan>()) {
        _plan->Path = std::move(path);
        Add(text.Top, -1, false);
        Resolve();
    }
    std::shared_ptr<const TemplatePlan> Plan() const { return _plan; }

private:
    using FieldAddress = TemplatePlan::FieldAddress;

    // A name written as a reference: _tabs="#tabs".
    struct Written {
        FieldAddress Field;
        const Attribute* From;
    };

    // Appends the node, then its children, so a parent's index is smaller than its children's, and
    // _elements runs parallel to Nodes. Children append to the same Nodes, so from there on only
    // the index is used and no longer node.
    void Add(const TemplateElement& element, int parent, bool isInRect) {
        const int index = int(_plan->Nodes.size());
        TemplatePlan::Node& node = _plan->Nodes.emplace_back();
        _elements.push_back(&element);
        node.Parent = parent;
        // Comes first, because ReadRect asks the patterns whether they need a rectangle.
        AddParts(node, element);

        const NodeAttributes attributes(element.Attributes);
        node.Name = element.Tag;
        attributes.Read("name", node.Name);
        attributes.Read("tag", node.Tag);
        attributes.Read("layer", node.Layer);
        attributes.Read("active", node.IsActive);
        attributes.Read("position", node.Position);
        attributes.Read("angles", node.Angles);
        ReadScale(attributes, node);
        isInRect = ReadRect(attributes, node, element, isInRect);

        // What was written inside With belongs to that behaviour alone, so no other one is tried.
        for (std::size_t part = 0; part < node.Parts.size(); ++part)
            for (const Attribute& attribute : element.Parts[part].Attributes)
                if (!Set(attribute, std::size_t(index), part)) FailUnknown(attribute);
        for (const Attribute& attribute : element.Attributes)
            if (!NodeAttributes::Has(attribute.Name)) SetOnSome(attribute, std::size_t(index), element);
        for (const TemplateElement& child : element.Children)
            Add(child, index, isInRect);
        for (const TemplateElement::Prototype& prototype : element.Prototypes)
            AddPrototype(prototype, index);
    }

    static void AddParts(TemplatePlan::Node& node, const TemplateElement& element) {
        for (const TemplateElement::Part& part : element.Parts) {
            const BehaviourClass* behaviour = FindBehaviourClass(part.Tag);
            if (!behaviour) part.Place.Fail("there is no behaviour " + part.Tag);
            // The pattern is a behaviour on no object: it lists the fields, holds the parsed
            // values and is what copies take them from.
            node.Parts.push_back({behaviour, behaviour->Create(), {}});
        }
    }

    static void ReadScale(const NodeAttributes& attributes, TemplatePlan::Node& node) {
        if (!attributes.IsSet("scale")) return;
        std::vector<float> scale;
        attributes.Read("scale", scale);
        if (scale.size() == 1) scale.resize(3, scale[0]);
        if (scale.size() != 3) attributes.Fail("scale", "one number or three");
        node.Scale = {scale[0], scale[1], scale[2]};
    }

    // Whether children inherit having a rectangle.
    static bool ReadRect(const NodeAttributes& attributes, TemplatePlan::Node& node, const TemplateElement& element,
                         bool isInRect) {
        // Four things give a rectangle: the tag Element, one of these attributes, a behaviour that
        // needs it, or a parent that has one. The tag Object and a position stop the last of
        // these, and a node without a rectangle stops it for its children as well.
        const bool isWritten = std::ranges::any_of(std::array{"anchors", "size", "offset", "pivot", "margins"},
                                                   [&attributes](const char* name) { return attributes.IsSet(name); });
        const bool isNeeded =
            std::ranges::any_of(node.Parts, [](const auto& part) { return part.Pattern->NeedsRect(); });
        const bool isInherited = isInRect && !element.IsObject && !attributes.IsSet("position");
        if (!element.IsElement && !isWritten && !isNeeded && !isInherited) return false;
        const bool isInWorld = attributes.IsSet("position");
        // Inside a parent's rectangle an offset gives the place, so position is an error there;
        // outside of one, it excludes anchors and offset.
        if (isInWorld && (isInRect || attributes.IsSet("anchors") || attributes.IsSet("offset")))
            attributes.Fail("position", "an element of a screen takes an offset");
        RectPlace& rect = node.Rect.emplace();
        if (isInWorld) {
            // Both anchors are at zero, so that the anchored position is the written x and y.
            rect.AnchorMin = rect.AnchorMax = {};
            rect.AnchoredPosition = node.Position.XY();
        }
        if (attributes.IsSet("anchors")) ReadAnchors(attributes, rect);
        // A stretched axis starts as large as its anchors span instead of keeping the default
        // size; a written size still overrides that.
        if (rect.AnchorMin.X != rect.AnchorMax.X) rect.SizeDelta.X = 0.0f;
        if (rect.AnchorMin.Y != rect.AnchorMax.Y) rect.SizeDelta.Y = 0.0f;
        // The order matters: margins calculate with the anchors and the pivot and replace the
        // size, and offset comes last, so it wins over the position that margins give.
        attributes.Read("pivot", rect.Pivot);
        attributes.Read("size", rect.SizeDelta);
        if (attributes.IsSet("margins")) ReadMargins(attributes, rect);
        attributes.Read("offset", rect.AnchoredPosition);
        return true;
    }

    [[noreturn]] static void FailUnknown(const Attribute& attribute) {
        attribute.Place.Fail(attribute.Tag + " has no " + attribute.Name);
    }

    // First on the behaviour of the tag that it was written at, then on the others.
    void SetOnSome(const Attribute& attribute, std::size_t node, const TemplateElement& element) {
        // Two passes, and the first field that takes the attribute ends the search. What a Change
        // says carries the tag Change, so it is usually left to the second pass, which takes the
        // behaviours in their order.
        for (const bool isOwn : {true, false})
            for (std::size_t part = 0; part < element.Parts.size(); ++part)
                if ((element.Parts[part].Tag == attribute.Tag) == isOwn && Set(attribute, node, part)) return;
        FailUnknown(attribute);
    }

    static std::optional<std::size_t> FindField(const Behaviour& pattern, std::string_view name) {
        // An index is returned and not the field itself, because the copier uses it on other
        // behaviours of the same class.
        const std::vector<FieldBase*>& fields = pattern.Fields().All();
        for (std::size_t i = 0; i < fields.size(); ++i)
            if (fields[i]->Name() == name) return i;
        return std::nullopt;
    }

    // False when the behaviour has no such field.
    bool Set(const Attribute& attribute, std::size_t node, std::size_t part) {
        TemplatePlan::Part& target = _plan->Nodes[node].Parts[part];
        // The underscore is tried first: sprite finds _sprite, while _size looks for __size and
        // then for _size, which is how a field is reached whose short name is a node attribute.
        std::optional<std::size_t> index = FindField(*target.Pattern, "_" + attribute.Name);
        if (!index) index = FindField(*target.Pattern, attribute.Name);
        if (!index) return false;
        FieldBase& field = *target.Pattern->Fields().All()[*index];
        switch (field.Kind()) {
            case FieldKind::Value:
                try {
                    static_cast<ValueFieldBase&>(field).Parse(attribute.Value);
                } catch (const Error& error) {
                    attribute.Place.Fail(attribute.Name + ": " + error.Message());
                }
                if (std::ranges::find(target.Values, *index) == target.Values.end()) target.Values.push_back(*index);
                return true;
            case FieldKind::Reference:
                // The latest one replaces what an inner file wrote. The name itself is looked up
                // in Resolve, when all nodes are there.
                std::erase_if(_written,
                              [&](const Written& earlier) { return IsSame(earlier.Field, node, part, *index); });
                _written.push_back({{node, part, *index}, &attribute});
                return true;
            case FieldKind::Template:
                // Only checks that the document is there. Planning it here could go round in
                // circles when a template names itself for copies to be made later; the copier
                // loads it instead.
                if (!_store.FindDocument(attribute.Value))
                    attribute.Place.Fail("there is no template " + attribute.Value);
                SetSource({{node, part, *index}, nullptr, attribute.Value});
                return true;
            default:
                return false;
        }
    }

    static bool IsSame(const FieldAddress& field, std::size_t node, std::size_t part, std::size_t index) {
        return field.Node == node && field.Part == part && field.Field == index;
    }

    void SetSource(TemplatePlan::Source source) {
        const FieldAddress field = source.Field;
        std::erase_if(_plan->Sources, [&field](const TemplatePlan::Source& earlier) {
            return IsSame(earlier.Field, field.Node, field.Part, field.Field);
        });
        _plan->Sources.push_back(std::move(source));
    }

    void AddPrototype(const TemplateElement::Prototype& prototype, int above) {
        // Starts at the node itself and climbs to the root. The name has to match the field's
        // exactly, without an added underscore.
        for (int node = above; node >= 0; node = _plan->Nodes[std::size_t(node)].Parent) {
            const std::vector<TemplatePlan::Part>& parts = _plan->Nodes[std::size_t(node)].Parts;
            for (std::size_t part = 0; part < parts.size(); ++part) {
                const std::optional<std::size_t> field = FindField(*parts[part].Pattern, prototype.Name);
                if (!field || parts[part].Pattern->Fields().All()[*field]->Kind() != FieldKind::Template) continue;
                // It gets a plan of its own, with the same scope numbers: its names are looked up
                // among its own nodes only, and outer names don't see these. For _cell in
                // screens/Shop its path is screens/Shop#_cell.
                const TemplateText text{prototype.Top.front(), _scopeParents};
                const Planner inner(_store, text, _plan->Path + "#" + prototype.Name);
                SetSource({{std::size_t(node), part, *field}, std::make_unique<PlannedTemplate>(inner.Plan()), {}});
                return;
            }
        }
        prototype.Place.Fail("no behaviour above has a template field " + prototype.Name);
    }

    // --- names

    // How many files lie between a name's scope and one around it; nothing when it isn't around it.
    std::optional<int> Distance(int scope, const std::vector<int>& around) const {
        // Climbs outwards. With scope parents {-1, 0, 1}, scope 2 is 2 steps from {0} and 0 from
        // {1, 2}; scope 0 has no distance to {1}, as it lies outside.
        for (int steps = 0; scope >= 0; scope = _scopeParents[std::size_t(scope)], ++steps)
            if (std::ranges::find(around, scope) != around.end()) return steps;
        return std::nullopt;
    }
    // A node is written in the file that names it.
    int ScopeOf(std::size_t node) const { return _elements[node]->Scopes.back(); }

    void Resolve() {
        // Written names go first, because FillByName leaves their fields alone; the check for
        // required ones needs the results of both.
        for (const Written& written : _written)
            ResolveWritten(written);
        FillByName();
        for (std::size_t node = 0; node < _plan->Nodes.size(); ++node)
            for (std::size_t part = 0; part < _plan->Nodes[node].Parts.size(); ++part)
                CheckRequired(node, part);
    }

    ReferenceField& FieldAt(const FieldAddress& address) const {
        const TemplatePlan::Part& part = _plan->Nodes[address.Node].Parts[address.Part];
        return static_cast<ReferenceField&>(*part.Pattern->Fields().All()[address.Field]);
    }
    bool Fits(const ReferenceField& field, std::size_t target) const {
        // A field that accepts null takes any node; otherwise one behaviour on the node has to
        // suit it.
        const std::vector<TemplatePlan::Part>& parts = _plan->Nodes[target].Parts;
        return field.Fits(nullptr) ||
               std::ranges::any_of(parts, [&field](const auto& part) { return field.Fits(part.Pattern.get()); });
    }
    void CheckFits(const ReferenceField& field, std::size_t target, const TemplatePlace& place) const {
        if (!Fits(field, target))
            place.Fail(std::string(field.Name()) + " wants a " + field.WantedClass() + ", but " +
                       _plan->Nodes[target].Name + " is none");
    }

    void ResolveWritten(const Written& written) {
        const ReferenceField& field = FieldAt(written.Field);
        std::vector<std::string> names;
        Detail::ParseValue(written.From->Value, names);
        if (names.size() != 1 && !field.IsList()) written.From->Place.Fail(written.From->Name + " takes one #name");
        for (const std::string& name : names) {
            if (!name.starts_with('#')) written.From->Place.Fail(written.From->Name + " takes #names, not " + name);
            const std::size_t target = FindNamed(name.substr(1), *written.From);
            CheckFits(field, target, written.From->Place);
            // One entry for each name, in the written order, which is the order in which the
            // copier fills a list.
            _plan->References.push_back({written.Field, target});
        }
    }

    // In the file where the name is used, then in the files that it uses, then around it.
    std::size_t FindNamed(const std::string& name, const Attribute& from) const {
        // Takes the innermost scope that has a match at all. In each scope, nodes written there
        // come before nodes of the files it uses: a node at distance 0 pushes out those found at
        // distance 1, and equals are collected.
        for (int scope = from.Scope; scope >= 0; scope = _scopeParents[std::size_t(scope)]) {
            std::optional<int> nearest;
            std::vector<std::size_t> found;
            for (std::size_t node = 0; node < _plan->Nodes.size(); ++node) {
                if (_plan->Nodes[node].Name != name) continue;
                std::optional<int> distance;
                // The top of a used file belongs to its own scope and to the one that uses it; the
                // smaller distance counts, so its user finds it at 0.
                for (const int own : _elements[node]->Scopes)
                    if (const std::optional<int> steps = Distance(own, {scope});
                        steps && (!distance || *steps < *distance))
                        distance = steps;
                if (!distance || (nearest && *distance > *nearest)) continue;
                if (nearest != distance) found.clear();
                nearest = distance;
                found.push_back(node);
            }
            // Two at the same distance are an error rather than a choice, and the search doesn't
            // go further out to settle it.
            if (found.size() > 1) from.Place.Fail("there are several #" + name);
            if (found.size() == 1) return found.front();
        }
        from.Place.Fail("there is no #" + name);
    }

    // Each node offers itself to the nearest behaviour above that has a field of its name. Where several offer
    // themselves, those count that are written in the behaviour's own file.
    void FillByName() {
        struct Offer {
            FieldAddress Field;
            std::size_t Node;
            int Distance;
        };
        std::vector<Offer> offers;
        for (std::size_t node = 1; node < _plan->Nodes.size(); ++node) {
            const int scope = ScopeOf(node);
            for (int above = _plan->Nodes[node].Parent; above >= 0; above = _plan->Nodes[std::size_t(above)].Parent) {
                const std::optional<FieldAddress> field =
                    FindReference(std::size_t(above), _plan->Nodes[node].Name, scope);
                if (!field) continue;
                const std::vector<int>& around = _elements[field->Node]->Parts[field->Part].Scopes;
                // There is a distance here, because FindReference returns only behaviours for
                // which it has found one.
                offers.push_back({*field, node, *Distance(scope, around)});
                break;
            }
        }
        for (const Offer& offer : offers) {
            const ReferenceField& field = FieldAt(offer.Field);
            const auto isRival = [&](const Offer& other) {
                return IsSame(other.Field, offer.Field.Node, offer.Field.Part, offer.Field.Field);
            };
            // A written reference switches filling by name off for its field, even for a list.
            const bool isWritten = std::ranges::any_of(_written, [&](const Written& written) {
                return IsSame(written.Field, offer.Field.Node, offer.Field.Part, offer.Field.Field);
            });
            // With one _title in the behaviour's own file and another inside a widget that it
            // uses, the distances are 0 and 1, and only the first stays.
            const bool isBeaten = std::ranges::any_of(
                offers, [&](const Offer& other) { return isRival(other) && other.Distance < offer.Distance; });
            if (isWritten || isBeaten) continue;
            // A node from a file further in may have the name by chance and is passed over when it
            // doesn't fit; in the behaviour's own file that is an error.
            if (offer.Distance > 0 && !Fits(field, offer.Node)) continue;
            const TemplatePlace& place = _elements[offer.Node]->Place;
            CheckFits(field, offer.Node, place);
            // Offers of equal distance are left here. A list takes them all, in the order of the
            // nodes; a single field takes one.
            if (!field.IsList() && std::ranges::any_of(_plan->References, [&](const TemplatePlan::Reference& other) {
                    return IsSame(other.Field, offer.Field.Node, offer.Field.Part, offer.Field.Field);
                }))
                place.Fail("there are several " + std::string(field.Name()));
            _plan->References.push_back({offer.Field, offer.Node});
        }
    }

    // Of a behaviour that the file knows in which the name is written.
    std::optional<FieldAddress> FindReference(std::size_t node, const std::string& name, int scope) const {
        const std::vector<TemplatePlan::Part>& parts = _plan->Nodes[node].Parts;
        for (std::size_t part = 0; part < parts.size(); ++part) {
            // A child put into a widget's slot doesn't fill fields of behaviours that only the
            // widget's file names, since that scope isn't around its own.
            const std::optional<std::size_t> field = FindField(*parts[part].Pattern, name);
            if (field && parts[part].Pattern->Fields().All()[*field]->Kind() == FieldKind::Reference &&
                Distance(scope, _elements[node]->Parts[part].Scopes))
                return FieldAddress{node, part, *field};
        }
        return std::nullopt;
    }

    void CheckRequired(std::size_t node, std::size_t part) const {
        const std::vector<FieldBase*>& fields = _plan->Nodes[node].Parts[part].Pattern->Fields().All();
        for (std::size_t i = 0; i < fields.size(); ++i) {
            if (fields[i]->Kind() != FieldKind::Reference) continue;
            const ReferenceField& field = static_cast<const ReferenceField&>(*fields[i]);
            if (field.IsOptional() || std::ranges::any_of(_plan->References, [&](const auto& reference) {
                    return IsSame(reference.Field, node, part, i);
                }))
                continue;
            _elements[node]->Parts[part].Place.Fail(_elements[node]->Parts[part].Tag + " needs a " +
                                                    field.WantedClass() + " called " + std::string(field.Name()));
        }
    }

    TemplateStore& _store;
    std::vector<int> _scopeParents;
    std::shared_ptr<TemplatePlan> _plan;
    std::vector<const TemplateElement*> _elements;  // of the plan's nodes
    std::vector<Written> _written;
};

}

std::shared_ptr<const TemplatePlan> PlanTemplate(TemplateStore& store, const XmlFile& document, std::string path) {
    const TemplateText text = ReadTemplate(store, document);
    return Planner(store, text, std::move(path)).Plan();
}

}
