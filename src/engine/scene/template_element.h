#pragma once

#include <list>
#include <string>
#include <vector>

namespace Engine {

class TemplateStore;
class XmlFile;

// Where something was written, for errors.
struct TemplatePlace {
    const XmlFile* Document = nullptr;
    std::ptrdiff_t Offset = 0;

    [[noreturn]] void Fail(const std::string& message) const;
};

// A template's text after everything it is made of was put together. Each use of a file is a scope of its own: names
// that are written there are looked up there first.
struct TemplateElement {
    struct Attribute {
        std::string Name;
        std::string Value;
        std::string Tag;  // beside which it was written
        int Scope;
        TemplatePlace Place;
    };
    // One behaviour, with the attributes that are meant for it alone.
    struct Part {
        std::string Tag;
        TemplatePlace Place;
        std::vector<Attribute> Attributes;
        std::vector<int> Scopes;  // of the files that name it; names written there fill its fields
    };
    struct Prototype {
        std::string Name;
        TemplatePlace Place;
        std::vector<TemplateElement> Top;  // one
    };

    std::string Tag;
    bool IsObject = false;
    bool IsElement = false;
    bool IsSlot = false;
    std::vector<int> Scopes;  // the one it is written in, and those of the files whose top it is
    std::vector<Attribute> Attributes;
    std::vector<Part> Parts;
    std::list<TemplateElement> Children;  // they stay where they are when others join
    std::vector<Prototype> Prototypes;
    TemplatePlace Place;
};

struct TemplateText {
    TemplateElement Top;
    std::vector<int> ScopeParents;  // -1 for the file itself
};

// Raises a format error that names the file and the line.
TemplateText ReadTemplate(TemplateStore& store, const XmlFile& document);

}
