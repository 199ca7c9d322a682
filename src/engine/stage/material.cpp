/*
 * Reads the material files into one static map of shared Material objects and gives effects access
 * to their fields by property name. The first request by name reads every file at once, later ones
 * only search the map, and a changed asset folder has it built anew. Load hands out the map's own
 * pointer, so a change made through it shows wherever that material is used. Create's materials
 * never enter the map.
 */
#include "engine/stage/material.h"

#include <filesystem>

#include "engine/core/error.h"
#include "engine/core/log.h"
#include "engine/core/xml_file.h"
#include "engine/draw/asset_folder.h"
#include "engine/stage/model_text.h"

namespace Engine {

namespace {

// Joins a property name to a pointer to member, so that SetColor and GetColor work from one table
// and can't drift apart.
struct ColorProperty {
    std::string_view Name;
    Color Material::* Member;
};
constexpr ColorProperty ColorProperties[] = {{"_Color", &Material::Tint},
                                             {"_ColorMain", &Material::LightTint},
                                             {"_MidColor", &Material::ShadeTint},
                                             {"_SpecColor", &Material::Highlight},
                                             {"_EmissionColor", &Material::Emission}};

// Declared noreturn so that functions with a result, such as GetFloat, may end in this call
// without a return.
[[noreturn]] void FailProperty(std::string_view name, std::string_view kind) {
    throw ArgumentException("A material has no " + std::string(kind) + " " + std::string(name) + ".", "property");
}

// Never returns null: a name that the table lacks raises the argument error, so callers can use
// the result at once.
Color Material::* FindColorProperty(std::string_view name) {
    for (const ColorProperty& property : ColorProperties)
        if (property.Name == name) return property.Member;
    FailProperty(name, "colour");
}

std::shared_ptr<Material> Read(const XmlFile& file, const pugi::xml_node& node) {
    Modelling::Attributes attributes(file, node);
    const auto material = std::make_shared<Material>();
    attributes.Require("name");
    material->Name = attributes.Text("name");
    // An attribute that is absent leaves the colour as Material initialises it, so the defaults
    // live in one place, the class itself.
    const auto readColor = [&attributes](const char* name, Color& color) {
        if (attributes.Has(name) && !Modelling::FindColor(attributes.Text(name), color))
            attributes.Fail("there is no colour " + attributes.Text(name) + ".");
    };
    // The choice comes back as a position in this list, which is cast to the enum: "transparent"
    // is 2, as is MaterialKind::Transparent. Both must keep the same order.
    material->Kind = MaterialKind(attributes.Choice("kind", {"lit", "flat", "transparent", "ghost", "additive"}, 0));
    readColor("color", material->Tint);
    readColor("light", material->LightTint);
    readColor("shade", material->ShadeTint);
    readColor("highlight", material->Highlight);
    readColor("emission", material->Emission);
    readColor("outlineColor", material->OutlineColor);
    // In the order of Engine::Paint, shifted by one because entry 0 is Own and stays white: "main"
    // goes to Paints[1] and "glass" to Paints[7], the last one.
    const char* const paints[] = {"main", "second", "third", "accent", "trim", "metal", "glass"};
    for (std::size_t i = 0; i < std::size(paints); ++i)
        readColor(paints[i], material->Paints[i + 1]);
    material->Gloss = attributes.Number("gloss", 0.0f);
    material->Waves = attributes.Number("waves", 0.0f);
    material->OutlineWidth = attributes.Number("outline", 0.0f);
    // The default depends on the kind, which must therefore be read first: lit and flat materials
    // cast a shadow, the blended and additive ones after them in the enum don't.
    material->CastsShadow = attributes.Flag("castsShadow", material->Kind <= MaterialKind::Flat);
    material->IsTwoSided = attributes.Flag("twoSided", false);
    attributes.Finish();
    return material;
}

// All files are small: they are read together, when the first material is asked for.
const std::map<std::string, std::shared_ptr<Material>, std::less<>>& AllMaterials() {
    static std::map<std::string, std::shared_ptr<Material>, std::less<>> materials;
    static std::filesystem::path folder;
    if (folder == AssetFolder()) return materials;
    // Materials that someone still holds live on through their shared pointers; only the map
    // forgets them.
    materials.clear();
    const std::filesystem::path present = AssetFolder();
    std::vector<std::string> paths;
    // With an error code a missing materials folder gives an empty iteration instead of an
    // exception, and so an empty map.
    std::error_code ignored;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(present / "materials", ignored))
        if (entry.path().extension() == ".xml")
            paths.push_back(std::filesystem::relative(entry.path(), present).generic_string());
    // The order of a directory walk is unspecified. Sorted, the files are read in the same order
    // everywhere, and of two equal names the same one is reported.
    std::sort(paths.begin(), paths.end());
    for (const std::string& path : paths) {
        const XmlFile file = Modelling::ReadAsset(path);
        for (const pugi::xml_node node : file.Top().children()) {
            // Comments and stray text between the elements are nodes too.
            if (node.type() != pugi::node_element) continue;
            if (std::string_view(node.name()) != "Material") file.Fail(node, "only <Material> stands here.");
            std::shared_ptr<Material> material = Read(file, node);
            // emplace doesn't replace an entry, so a false here means that the name was taken, be
            // it in this file or an earlier one.
            if (!materials.emplace(material->Name, material).second)
                file.Fail(node, "there are two materials " + material->Name + ".");
        }
    }
    // Noted only after everything was read: when a file raises an error, the next call for this
    // folder finds it unnoted, clears the half-filled map and starts over.
    folder = present;
    return materials;
}

}

std::shared_ptr<Material> Material::Load(std::string_view name) {
    const auto& materials = AllMaterials();
    const auto found = materials.find(name);
    return found == materials.end() ? nullptr : found->second;
}

// Follows the same rule for shadows as the files do. It is applied just once: changing Kind later
// leaves CastsShadow as it was.
std::shared_ptr<Material> Material::Create(MaterialKind kind, Color color) {
    const auto material = std::make_shared<Material>();
    material->Kind = kind;
    material->Tint = color;
    material->CastsShadow = kind <= MaterialKind::Flat;
    return material;
}

void Material::SetColor(std::string_view property, Color color) {
    this->*FindColorProperty(property) = color;
}

Color Material::GetColor(std::string_view property) const {
    return this->*FindColorProperty(property);
}

// SetInt comes through here as well. The stencil value is cut to a whole number, so 3.9 counts as
// 3.
void Material::SetFloat(std::string_view property, float value) {
    if (property == "_OutlineWidth")
        OutlineWidth = value;
    else if (property == "_StencilComp")
        StencilComp = int(value);
    else
        FailProperty(property, "number");
}

float Material::GetFloat(std::string_view property) const {
    if (property == "_OutlineWidth") return OutlineWidth;
    if (property == "_StencilComp") return float(StencilComp);
    FailProperty(property, "number");
}

}
