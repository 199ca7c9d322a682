#pragma once

#include <filesystem>

#include "engine/scene/template.h"

namespace Engine {

class XmlFile;
class PlannedTemplate;

// The templates that a world has read so far. Each file is read once.
class TemplateStore {
public:
    // Paths that begin with the prefix are written by a part of the engine instead of read: it gets the rest of the
    // path and gives the text, or nothing when there is none.
    using Writer = std::function<std::optional<std::string>(const std::string& path)>;
    static bool AddWriter(std::string prefix, Writer writer);

    explicit TemplateStore(std::filesystem::path folder);
    ~TemplateStore();

    // Null when there is no such file.
    const XmlFile* FindDocument(const std::string& path);
    const PlannedTemplate* Find(const std::string& path);
    std::vector<std::string> AllPaths() const;

private:
    std::filesystem::path _folder;
    std::unordered_map<std::string, std::unique_ptr<XmlFile>> _documents;
    std::unordered_map<std::string, std::unique_ptr<PlannedTemplate>> _templates;
};

}
