/*
 * Turns one model's XML into a Model by recursion: nodes hold parts, parts can hold further parts,
 * and each level hands its solids back to the one above. Read is the one way in and runs the rest.
 * A Style is copied before it is changed, so what an element sets never reaches its siblings,
 * while sources, materials and depth belong to the reader and are shared by the whole recursion.
 */
#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "engine/core/xml_file.h"
#include "engine/stage/model.h"
#include "engine/stage/model_text.h"
#include "engine/stage/solid.h"

namespace Engine {

// Builds a model from its text. One reader for each load: it keeps the other files that a model uses.
class ModelReader {
public:
    std::shared_ptr<const Model> Read(XmlFile file, std::string path);

private:
    using Solid = Modelling::Solid;
    using Solids = std::vector<Solid>;
    using Attributes = Modelling::Attributes;

    // What elements hand down to those inside them.
    struct Style {
        Modelling::Look Look;
        // Product of all tones from the root down; already worked into the colour in Look.
        float Tone = 1.0f;
        float Vary = 0.0f;
        float Bevel = 0.0f;
    };
    struct Source {
        XmlFile File;
        // Handles into the document of File, so they are good only as long as File is.
        std::map<std::string, pugi::xml_node, std::less<>> Shapes;
        std::map<std::string, Color, std::less<>> Colors;
        bool IsInUse = false;
    };
    struct BuiltNode {
        std::string Name;
        // Index in the same list, below the node's own; -1 for the root.
        int Parent;
        Vector3 Position;
        Quaternion Rotation;
        Solids Parts;
    };

    Source& Open(const std::string& path, const Source& from, const pugi::xml_node& node);
    void Prepare(Source& source);
    void ReadNodes(Source& source, const pugi::xml_node& node, int index, const Style& style,
                   std::vector<BuiltNode>& nodes);
    Solids ReadParts(Source& source, const pugi::xml_node& parent, const Style& style);
    Solids ReadPart(Source& source, const pugi::xml_node& node, const Style& inherited);
    Solids ReadGroup(Source& source, const pugi::xml_node& node, Attributes& attributes, const Style& style);
    Solids ReadMirror(Source& source, const pugi::xml_node& node, Attributes& attributes, const Style& style);
    Solids ReadRepeat(Source& source, const pugi::xml_node& node, Attributes& attributes, const Style& style);
    Solids ReadScatter(Source& source, const pugi::xml_node& node, Attributes& attributes, const Style& style);
    Solids ReadSolid(Source& source, const pugi::xml_node& node, Attributes& attributes, const Style& style);
    Solids ReadUse(Source& source, const pugi::xml_node& node, Attributes& attributes, const Style& style);
    Solids ReadWhole(Source& source, const Style& style);
    Style ReadStyle(Source& source, Attributes& attributes, const Style& inherited);
    void PaintWith(Source& source, Attributes& attributes, std::string text, Modelling::Look& look, float tone);
    void Place(Attributes& attributes, Solids& parts);  // as the element says
    void Bend(Attributes& attributes, Solids& parts);
    void PaintSides(Source& source, Attributes& attributes, const Style& style, Solids& parts);
    std::uint16_t MaterialIndex(const std::string& name);

    // By model path, the main model among them, so that each file is prepared once.
    std::map<std::string, std::unique_ptr<Source>> _sources;
    // Starts with the empty name, so index 0 is there before any material is named.
    std::vector<std::string> _materials{""};
    // ReadParts calls now open, held against DeepestUse.
    int _depth = 0;
};

}
