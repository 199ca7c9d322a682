/*
 * Reads a template's XML, together with the files it is built from, into one tree of
 * TemplateElement that the planner works on. ReadTop opens a scope for each use of a file,
 * ReadElement starts from the file that the node names as its template, if there is one, and Merge
 * lays the node's own attributes and children over it. Behaviour classes are not looked up here.
 * Attributes are appended with the innermost file first, so whoever reads them has to let the last
 * one win.
 */
#include "engine/scene/template_element.h"

#include "engine/core/error.h"
#include "engine/core/xml_file.h"
#include "engine/scene/template_store.h"

using namespace std::string_view_literals;

namespace Engine {

void TemplatePlace::Fail(const std::string& message) const {
    Document->Fail(Offset, message);
}

namespace {

class Reader {
public:
    explicit Reader(TemplateStore& store) : _store(store) {}

    TemplateText Read(const XmlFile& document) {
        TemplateText text;
        text.Top = ReadTop(document, -1);
        text.ScopeParents = std::move(_scopeParents);
        return text;
    }

private:
    struct Context {
        const XmlFile& Document;
        int Scope;

        TemplatePlace PlaceOf(const pugi::xml_node& node) const {
            // A text's own place is in front of the blanks before it.
            const std::size_t start = Document.Content().find_first_not_of(" \t\r\n", std::size_t(node.offset_debug()));
            return {&Document, std::ptrdiff_t(start)};
        }
    };

    TemplateElement ReadTop(const XmlFile& document, int outerScope) {
        // Only files still being read count, so a file may be used twice side by side but not
        // inside itself. Documents are compared by address, which works because the store hands
        // out the same one for a path.
        if (std::ranges::find(_open, &document) != _open.end())
            throw FormatException(document.Name() + " is made of itself.");
        _open.push_back(&document);
        // A scope's number is its index here. A file that uses two others gives {-1, 0, 0}.
        _scopeParents.push_back(outerScope);
        TemplateElement top = ReadElement(document.Top(), {document, int(_scopeParents.size()) - 1});
        _open.pop_back();
        return top;
    }

    TemplateElement ReadElement(const pugi::xml_node& node, const Context& context) {
        TemplateElement element;
        if (const pugi::xml_attribute path = node.attribute("template")) {
            const XmlFile* inner = _store.FindDocument(path.value());
            if (!inner) context.PlaceOf(node).Fail("there is no template " + std::string(path.value()));
            element = ReadTop(*inner, context.Scope);
        }
        // The inner file has added its scopes already, so the last entry is the outermost file
        // that names the node. The planner takes it as the node's own scope.
        element.Scopes.push_back(context.Scope);
        element.Place = context.PlaceOf(node);
        const std::string tag = node.name();
        // These tags add no behaviour. Over a template they leave the tag of the file's top as it
        // is.
        if (tag == "Object" || tag == "Element" || tag == "Scene") {
            element.IsObject |= tag == "Object";
            element.IsElement |= tag == "Element";
            if (element.Tag.empty()) element.Tag = tag;
        } else {
            element.Tag = tag;
            AddPart(element, node, context);
        }
        Merge(element, node, context);
        return element;
    }

    static TemplateElement::Part& AddPart(TemplateElement& element, const pugi::xml_node& node,
                                          const Context& context) {
        // A tag that is already there, from an inner file or an earlier With, is extended and not
        // doubled. The returned reference holds until the next part is added.
        const auto present = std::ranges::find(element.Parts, node.name(), &TemplateElement::Part::Tag);
        TemplateElement::Part& part = present != element.Parts.end() ? *present : element.Parts.emplace_back();
        part.Tag = node.name();
        part.Place = context.PlaceOf(node);
        part.Scopes.push_back(context.Scope);
        return part;
    }

    static void AddAttributes(std::vector<TemplateElement::Attribute>& attributes, const pugi::xml_node& node,
                              const Context& context) {
        for (const pugi::xml_attribute& attribute : node.attributes()) {
            // In a Change, name says which node is meant; a rename written after it is stored as
            // one more name, and the last one counts.
            const bool isNewName = attribute.name() == "rename"sv && node.name() == "Change"sv;
            attributes.push_back({isNewName ? "name" : attribute.name(), attribute.value(), node.name(), context.Scope,
                                  context.PlaceOf(node)});
        }
    }

    // Puts what the node says into an element that may have come from another file.
    void Merge(TemplateElement& element, const pugi::xml_node& node, const Context& context) {
        AddAttributes(element.Attributes, node, context);
        // Looked for before children join, so it can only be a slot that the element brought
        // along. The pointer stays good because Children is a list.
        TemplateElement* slot = FindSlot(element);
        TemplateElement& home = slot ? *slot : element;
        for (const pugi::xml_node& child : node.children()) {
            const std::string_view tag = child.name();
            if (child.type() != pugi::node_element) context.PlaceOf(child).Fail("text doesn't belong here");
            if (tag == "With") {
                for (const pugi::xml_node& part : child.children())
                    AddAttributes(AddPart(element, part, context).Attributes, part, context);
            } else if (tag == "Template") {
                ReadPrototype(element, child, context);
            } else if (tag == "Change") {
                const std::string name = child.attribute("name").value();
                // Finds nodes of the inner file and children written above the Change, as only
                // these are there yet.
                TemplateElement* changed = FindBelow(element, name);
                if (!changed) context.PlaceOf(child).Fail("there is no " + name + " to change");
                Merge(*changed, child, context);
            } else {
                home.Children.push_back(ReadElement(child, context));
                home.IsSlot = false;  // taken; this file may offer another one
            }
        }
        // Comes after the loop, which clears the mark of an element that took children itself.
        if (const pugi::xml_attribute isSlot = node.attribute("slot")) element.IsSlot = isSlot.as_bool();
    }

    void ReadPrototype(TemplateElement& element, const pugi::xml_node& node, const Context& context) {
        const pugi::xml_node top = node.first_child();
        if (!top || top.next_sibling()) context.PlaceOf(node).Fail("a template inside a template is one element");
        // Kept apart from Children, so the searches for a slot or a node to change don't reach
        // into it.
        element.Prototypes.push_back(
            {node.attribute("name").value(), context.PlaceOf(node), {ReadElement(top, context)}});
    }

    static bool HasName(const TemplateElement& element, std::string_view name) {
        const auto last = std::find_if(element.Attributes.rbegin(), element.Attributes.rend(),
                                       [](const auto& attribute) { return attribute.Name == "name"; });
        return last != element.Attributes.rend() && last->Value == name;
    }
    static TemplateElement* FindBelow(TemplateElement& element, std::string_view name) {
        for (TemplateElement& child : element.Children) {
            if (HasName(child, name)) return &child;
            if (TemplateElement* found = FindBelow(child, name)) return found;
        }
        return nullptr;
    }
    static TemplateElement* FindSlot(TemplateElement& element) {
        if (element.IsSlot) return &element;
        for (TemplateElement& child : element.Children)
            if (TemplateElement* found = FindSlot(child)) return found;
        return nullptr;
    }

    TemplateStore& _store;
    std::vector<int> _scopeParents;
    std::vector<const XmlFile*> _open;
};

}

TemplateText ReadTemplate(TemplateStore& store, const XmlFile& document) {
    return Reader(store).Read(document);
}

}
