/*
 * Turns the XML of a model into nodes with meshes and one joined mesh. Read prepares the file's
 * colours and shapes and has ReadNodes walk the nodes, while ReadParts and ReadPart call each
 * other down through the elements. Styles go down as copies and lists of solids come back up; only
 * Read makes meshes of them, when all cutting, bending and painting is done. The sources, material
 * names and nesting depth are shared by all steps of one load, and a source must go through
 * Prepare before its elements are read.
 */
#include "engine/stage/model_reader.h"

#include "engine/core/error.h"
#include "engine/core/random.h"
#include "engine/core/text.h"
#include "engine/stage/model_shapes.h"
#include "engine/stage/solid_mesh.h"

namespace Engine {

using namespace Modelling;

namespace {

// Limit for ReadParts calls inside one another, groups included: the 25th fails. Without it a
// shape that uses itself would recurse until the stack ran out.
constexpr int DeepestUse = 24;

std::uint8_t Byte(float share) {
    return std::uint8_t(Clamp01(share) * 255.0f + 0.5f);
}

// The same pseudo-random number in 0..1 for the same place, so that corners which touch stay together.
float Noise(Vector3 place, std::uint32_t seed) {
    // Rounding to 1/512 first lets corners that differ by a tiny float error hash alike: 0.25 and
    // 0.2501 both give 128.
    const auto whole = [](float value) { return std::uint32_t(std::int32_t(std::lround(value * 512.0f))); };
    std::uint32_t hash = seed * 2654435761u;
    for (const std::uint32_t part : {whole(place.X), whole(place.Y), whole(place.Z)}) {
        hash = (hash ^ part) * 0x85EBCA6Bu;
        hash ^= hash >> 13;
    }
    hash *= 0xC2B2AE35u;
    return float((hash ^ (hash >> 16)) & 0xFFFF) / 65535.0f;
}

// Straight lines between knots, level beyond them.
float ValueAt(std::span<const Vector3> knots, float at) {
    // Needs at least one knot, sorted by X. Knots (0, 1) and (2, 3) give 1 at -5, 2 at 1 and 3 at
    // 9.
    if (at <= knots.front().X) return knots.front().Y;
    for (std::size_t i = 1; i < knots.size(); ++i)
        if (at <= knots[i].X)
            return LerpUnclamped(knots[i - 1].Y, knots[i].Y,
                                 (at - knots[i - 1].X) / std::max(knots[i].X - knots[i - 1].X, 1e-6f));
    return knots.back().Y;
}

}

// Makes meshes from the solids, shades them all together, then builds the joined mesh and the
// nodes' own. Filing the source under its path lets a Use of the same path find it instead of
// loading it again.
std::shared_ptr<const Model> ModelReader::Read(XmlFile file, std::string path) {
    auto source = std::make_unique<Source>(std::move(file));
    Prepare(*source);
    source->IsInUse = true;
    Source& main = *(_sources[path] = std::move(source));
    const pugi::xml_node root = main.File.Top();

    Attributes attributes(main.File, root);
    const bool hasGround = attributes.Flag("ground", true);
    const float shade = attributes.Number("shade", 1.0f);
    const Style style = ReadStyle(main, attributes, {});
    attributes.Finish();

    std::vector<BuiltNode> built;
    // Node 0 is the model itself, without name or parent. It gets the parts that stand outside all
    // nodes.
    built.push_back({"", -1, {}, {}, {}});
    ReadNodes(main, root, 0, style, built);

    auto model = std::make_shared<Model>();
    model->_path = std::move(path);
    std::vector<MeshData> meshes;
    std::vector<Matrix4> places;
    std::vector<MeshData*> shaded;
    for (const BuiltNode& node : built) {
        meshes.push_back(ToMesh(node.Parts, _materials));
        const Matrix4 place = Matrix4::Place(node.Position, node.Rotation, Vector3::One());
        // Parents stand before their children in the list, so the parent's place is already there:
        // a node at (1, 0, 0) on an unturned one at (0, 0, 2) comes to (1, 0, 2).
        places.push_back(node.Parent < 0 ? place : places[std::size_t(node.Parent)] * place);
    }
    // Pointers are taken only once meshes has stopped growing, since push_back may move its
    // elements.
    for (MeshData& mesh : meshes)
        shaded.push_back(&mesh);
    if (shade > 0.0f) ShadeCorners(shaded, places, hasGround);
    MeshData whole;
    for (std::size_t i = 0; i < meshes.size(); ++i) {
        // With shade 0.5 a corner of 200 becomes 200 / 255 * 0.5 = 0.392, which is 100 as a byte.
        // With shade 0 ShadeCorners is left out and all corners end at 0.
        for (Vertex& vertex : meshes[i].Vertices)
            vertex.Shade = Byte(float(vertex.Shade) / 255.0f * shade);
        // Must come before the loop below moves the meshes out. The joined mesh takes them at
        // their places; a node's Shape stays in the node's own axes.
        whole.Add(meshes[i], places[i]);
    }
    model->_whole = Mesh::Create(std::move(whole), model->_path);
    for (std::size_t i = 0; i < built.size(); ++i) {
        ModelNode node{built[i].Name, built[i].Parent, built[i].Position, built[i].Rotation, nullptr};
        if (!meshes[i].IsEmpty()) node.Shape = Mesh::Create(std::move(meshes[i]), model->_path + ":" + node.Name);
        model->_nodes.push_back(std::move(node));
    }
    return model;
}

// Gathers what elements refer to by name before any are read, so a Shape may be used above the
// spot where it is written. It is kept as XML and built anew for each use, with that use's style.
void ModelReader::Prepare(Source& source) {
    const pugi::xml_node root = source.File.Top();
    if (std::string_view(root.name()) != "Model") source.File.Fail(root, "the outermost element must be <Model>.");
    for (const pugi::xml_node node : root.children("Colors")) {
        // Taken in the order written, so a colour can name an earlier one: body="red" roof="body"
        // makes both red. The file's own names win over those of FindColor.
        for (const pugi::xml_attribute attribute : node.attributes()) {
            Color color;
            const auto known = source.Colors.find(std::string_view(attribute.value()));
            if (known != source.Colors.end())
                color = known->second;
            else if (!FindColor(attribute.value(), color))
                source.File.Fail(node, std::string(attribute.name()) + "=\"" + attribute.value() + "\" is no colour.");
            source.Colors[attribute.name()] = color;
        }
    }
    for (const pugi::xml_node node : root.children("Shape")) {
        const std::string name = node.attribute("name").value();
        if (name.empty()) source.File.Fail(node, "needs a name.");
        if (!source.Shapes.emplace(name, node).second) source.File.Fail(node, "there are two shapes " + name + ".");
    }
}

// Loads and prepares a model on its first use and hands out the same source afterwards. The
// reference holds while more files come in, since the map keeps pointers and drops none.
ModelReader::Source& ModelReader::Open(const std::string& path, const Source& from, const pugi::xml_node& node) {
    std::unique_ptr<Source>& source = _sources[path];
    if (!source) {
        const std::string file = "models/" + path + ".xml";
        if (!AssetExists(file)) from.File.Fail(node, "there is no model " + path + ".");
        source = std::make_unique<Source>(ReadAsset(file));
        Prepare(*source);
    }
    return *source;
}

// Numbers given out earlier stay right because names are only added at the end.
std::uint16_t ModelReader::MaterialIndex(const std::string& name) {
    const auto found = std::find(_materials.begin(), _materials.end(), name);
    if (found == _materials.end()) _materials.push_back(name);
    return std::uint16_t(std::find(_materials.begin(), _materials.end(), name) - _materials.begin());
}

// Fills the node at index, then adds each child and goes into it at once, so parents always come
// before their children. A holding B, followed by C, gives root 0, A 1, B 2, C 3. Nodes are passed
// by index because the growing vector may move them.
void ModelReader::ReadNodes(Source& source, const pugi::xml_node& parent, int index, const Style& style,
                            std::vector<BuiltNode>& nodes) {
    nodes[std::size_t(index)].Parts = ReadParts(source, parent, style);
    for (const pugi::xml_node node : parent.children("Node")) {
        Attributes attributes(source.File, node);
        attributes.Require("name");
        BuiltNode built{attributes.Text("name"),
                        index,
                        attributes.Vector("at", {}),
                        Quaternion::Euler(attributes.Vector("angles", {})),
                        {}};
        const Style inner = ReadStyle(source, attributes, style);
        attributes.Finish();
        // Names must differ across the whole model, not just among siblings, since Model::Find
        // gets nothing but a name. An empty one clashes with the root.
        for (const BuiltNode& other : nodes)
            if (other.Name == built.Name) source.File.Fail(node, "there are two nodes " + built.Name + ".");
        nodes.push_back(std::move(built));
        ReadNodes(source, node, int(nodes.size()) - 1, inner, nodes);
    }
}

// Gathers the solids of the children in order. A Cut takes away only from those gathered before it
// under the same parent; what follows stays whole.
ModelReader::Solids ModelReader::ReadParts(Source& source, const pugi::xml_node& parent, const Style& style) {
    if (++_depth > DeepestUse) source.File.Fail(parent, "uses itself.");
    Solids parts;
    for (const pugi::xml_node node : parent.children()) {
        const std::string_view name = node.name();
        // Text and XML comments are passed over, and so is what others read: Node by ReadNodes,
        // Colors and Shape by Prepare, Section by ReadLoft.
        if (node.type() != pugi::node_element || name == "Node" || name == "Colors" || name == "Shape" ||
            name == "Section")
            continue;
        Solids added = ReadPart(source, node, style);
        if (name != "Cut") {
            std::move(added.begin(), added.end(), std::back_inserter(parts));
            continue;
        }
        for (const Solid& tool : added) {
            if (!tool.IsConvex()) source.File.Fail(node, "only shapes without dents can cut.");
            for (Solid& part : parts)
                Cut(part, tool);
        }
    }
    --_depth;
    return parts;
}

// Takes a colour name or an @ paint, either with a factor: "red*0.5" at tone 0.8 gives red at 0.4.
// tone must be the element's full tone, since a named colour starts out untoned.
void ModelReader::PaintWith(Source& source, Attributes& attributes, std::string text, Look& look, float tone) {
    if (const std::size_t times = text.find('*'); times != std::string::npos) {
        const auto factor = ParseNumber(text.substr(times + 1));
        if (!factor) attributes.Fail("\"" + text + "\" is no colour.");
        tone *= float(*factor);
        text.resize(times);
    }
    Color color;
    look.Paint = Paint::Own;
    if (StartsWith(text, "@")) {
        const std::string_view names[] = {"main", "second", "third", "accent", "trim", "metal", "glass"};
        const auto found = std::find(std::begin(names), std::end(names), std::string_view(text).substr(1));
        if (found == std::end(names))
            attributes.Fail(text + " is none of @main, @second, @third, @accent, @trim, @metal, @glass.");
        // The names must stand in the order of Paint, one place lower: @main at 0 is Paint 1,
        // @accent at 3 is Paint 4.
        look.Paint = Paint(found - std::begin(names) + 1);
    } else if (const auto own = source.Colors.find(text); own != source.Colors.end()) {
        color = own->second;
    } else if (!FindColor(text, color)) {
        attributes.Fail("there is no colour " + text + ".");
    }
    look.Color = PackColor({color.R * tone, color.G * tone, color.B * tone, color.A});
}

ModelReader::Style ModelReader::ReadStyle(Source& source, Attributes& attributes, const Style& inherited) {
    Style style = inherited;
    style.Tone = inherited.Tone * attributes.Number("tone", 1.0f);
    if (attributes.Has("color"))
        PaintWith(source, attributes, attributes.Text("color"), style.Look, style.Tone);
    else if (style.Tone != inherited.Tone) {
        // The inherited colour is already toned, so it gets only the change: 0.5 outside and 0.8
        // here make tone 0.4, and 0.4 / 0.5 = 0.8 is applied. An inherited 0 doesn't get here, as
        // its product is 0 again and counts as unchanged.
        const Color color = UnpackColor(inherited.Look.Color);
        const float tone = style.Tone / inherited.Tone;
        style.Look.Color = PackColor({color.R * tone, color.G * tone, color.B * tone, color.A});
    }
    if (attributes.Has("gloss")) style.Look.Gloss = Byte(attributes.Number("gloss", 0.0f));
    if (attributes.Has("glow")) style.Look.Glow = Byte(attributes.Number("glow", 0.0f));
    style.Look.Smooth = attributes.Number("smooth", inherited.Look.Smooth);
    style.Vary = attributes.Number("vary", inherited.Vary);
    style.Bevel = attributes.Number("bevel", inherited.Bevel);
    if (attributes.Has("material")) style.Look.Material = MaterialIndex(attributes.Text("material"));
    return style;
}

// Takes an element through a fixed row of steps. Bending and painting come before placing, so that
// up, front and top mean the element's own axes whatever its angles; painting comes after bending,
// so that it goes by the bent faces.
ModelReader::Solids ModelReader::ReadPart(Source& source, const pugi::xml_node& node, const Style& inherited) {
    Attributes attributes(source.File, node);
    const Style style = ReadStyle(source, attributes, inherited);
    using Reader = Solids (ModelReader::*)(Source&, const pugi::xml_node&, Attributes&, const Style&);
    static constexpr std::pair<std::string_view, Reader> Readers[] = {
        {"Group", &ModelReader::ReadGroup},     {"Cut", &ModelReader::ReadGroup},
        {"Mirror", &ModelReader::ReadMirror},   {"Repeat", &ModelReader::ReadRepeat},
        {"Scatter", &ModelReader::ReadScatter}, {"Use", &ModelReader::ReadUse}};
    // Names outside the table go to ReadSolid, where ReadShape fails for unknown ones. A Cut is
    // read as a group; ReadParts does the cutting.
    const auto found = std::ranges::find(Readers, node.name(), &std::pair<std::string_view, Reader>::first);
    const Reader read = found == std::end(Readers) ? &ModelReader::ReadSolid : found->second;
    Solids parts = (this->*read)(source, node, attributes, style);
    Bend(attributes, parts);
    PaintSides(source, attributes, style, parts);
    Place(attributes, parts);
    attributes.Finish();
    return parts;
}

ModelReader::Solids ModelReader::ReadGroup(Source& source, const pugi::xml_node& node, Attributes&,
                                           const Style& style) {
    return ReadParts(source, node, style);
}

// Keeps the parts and adds a flipped copy of each, so three become six. count is fixed first
// because parts grows in the loop.
ModelReader::Solids ModelReader::ReadMirror(Source& source, const pugi::xml_node& node, Attributes& attributes,
                                            const Style& style) {
    const int axis = attributes.Choice("axis", {"x", "y", "z"}, 0);
    Solids parts = ReadParts(source, node, style);
    const Matrix4 mirror =
        Matrix4::Place({}, {}, {axis == 0 ? -1.0f : 1.0f, axis == 1 ? -1.0f : 1.0f, axis == 2 ? -1.0f : 1.0f});
    for (std::size_t i = 0, count = parts.size(); i < count; ++i) {
        Solid copy = parts[i];
        copy.Transform(mirror);
        parts.push_back(std::move(copy));
    }
    return parts;
}

// step is applied once more for each copy, and the first stays where it is: count 3 and step "2 0
// 0" give x 0, 2 and 4. turn and grow pile up in the same way.
ModelReader::Solids ModelReader::ReadRepeat(Source& source, const pugi::xml_node& node, Attributes& attributes,
                                            const Style& style) {
    Solids parts;
    const int count = attributes.Whole("count", 2, 1, 1000);
    const Matrix4 step = Matrix4::Place(attributes.Vector("step", {}), Quaternion::Euler(attributes.Vector("turn", {})),
                                        attributes.Vector("grow", Vector3::One()));
    Solids one = ReadParts(source, node, style);
    for (int i = 0; i < count; ++i) {
        parts.insert(parts.end(), one.begin(), one.end());
        for (Solid& part : one)
            part.Transform(step);
    }
    return parts;
}

ModelReader::Solids ModelReader::ReadScatter(Source& source, const pugi::xml_node& node, Attributes& attributes,
                                             const Style& style) {
    Solids parts;
    const int count = attributes.Whole("count", 10, 1, 1000);
    const std::vector<float> area = attributes.Numbers("area");
    const std::vector<float> sizes = attributes.Numbers("sizes");
    if (area.size() != 2) attributes.Fail("area takes two numbers, the size in x and z.");
    if (!sizes.empty() && sizes.size() != 2) attributes.Fail("sizes takes two numbers, from and to.");
    const bool isRound = attributes.Flag("round", false);
    const float gap = attributes.Number("gap", 0.0f);
    Random random(attributes.Whole("seed", 1, 0, 1'000'000));
    const Solids one = ReadParts(source, node, style);
    std::vector<Vector3> taken;
    // i counts copies, tries counts attempts. After 30 attempts for each wanted copy it gives up,
    // so a crowded area ends with fewer copies instead of an endless loop.
    for (int i = 0, tries = 0; i < count && tries < count * 30; ++tries) {
        const Vector2 unit{float(random.Unit()) * 2.0f - 1.0f, float(random.Unit()) * 2.0f - 1.0f};
        const float turn = float(random.Unit()) * 360.0f;
        const float size = sizes.empty() ? 1.0f : LerpUnclamped(sizes[0], sizes[1], float(random.Unit()));
        // area is the full size: unit (0.5, -1) in area "4 2" gives x 1, z -1. round refuses it,
        // as 0.25 + 1 is above 1.
        const Vector3 at{unit.X * area[0] * 0.5f, 0.0f, unit.Y * area[1] * 0.5f};
        if (isRound && unit.SqrLength() > 1.0f) continue;
        if (std::any_of(taken.begin(), taken.end(), [&](Vector3 other) { return Distance(other, at) < gap; })) continue;
        taken.push_back(at);
        ++i;
        const Matrix4 place = Matrix4::Place(at, Quaternion::Euler({0.0f, turn, 0.0f}), Vector3::One() * size);
        for (const Solid& part : one) {
            parts.push_back(part);
            parts.back().Transform(place);
        }
    }
    return parts;
}

ModelReader::Solids ModelReader::ReadSolid(Source& source, const pugi::xml_node& node, Attributes& attributes,
                                           const Style& style) {
    Solid solid = ReadShape({source.File, node, attributes, style.Bevel});
    if (solid.Faces.empty()) attributes.Fail("has no volume.");
    solid.SetLook(style.Look);
    // Each face gets a tone from 1 - Vary to 1 + Vary: noise 0.75 at 0.2 gives 1 + 0.5 * 0.2 =
    // 1.1. It hangs on the face's middle before bending and placing, so equal elements get equal
    // patterns.
    if (style.Vary > 0.0f) {
        for (Face& face : solid.Faces) {
            const float tone = 1.0f + (Noise(face.Middle(), 7) * 2.0f - 1.0f) * style.Vary;
            const Color color = UnpackColor(face.Look.Color);
            face.Look.Color = PackColor({color.R * tone, color.G * tone, color.B * tone, color.A});
        }
    }
    return {std::move(solid)};
}

// Moves the parts from the element's axes into those of its parent. mirror turns a sign of scale,
// so it cancels out a scale that is already negative on that axis.
void ModelReader::Place(Attributes& attributes, Solids& parts) {
    Vector3 size = attributes.Vector("scale", Vector3::One());
    const int mirror = attributes.Choice("mirror", {"", "x", "y", "z"}, 0);
    if (mirror == 1) size.X = -size.X;
    if (mirror == 2) size.Y = -size.Y;
    if (mirror == 3) size.Z = -size.Z;
    if (size.X == 0.0f || size.Y == 0.0f || size.Z == 0.0f) attributes.Fail("scale must not be 0.");
    Matrix4 place =
        Matrix4::Place(attributes.Vector("at", {}), Quaternion::Euler(attributes.Vector("angles", {})), size);
    const int pivot = attributes.Choice("pivot", {"own", "bottom", "center", "top"}, 0);
    if (pivot > 0) {
        // Measured before scale, angles and at, since the shift is the first thing done to a
        // corner. With the lowest point at -0.5, bottom lifts the parts by 0.5.
        Bounds box;
        for (const Solid& part : parts)
            box.Add(part.Box());
        const float height = pivot == 1 ? box.Min.Y : pivot == 2 ? box.Center().Y : box.Max.Y;
        place = place * Matrix4::Place({0.0f, -height, 0.0f}, {}, Vector3::One());
    }
    for (Solid& part : parts)
        part.Transform(place);
}

// Flattens a model and its nodes into solids in the model's own axes. The separate node list keeps
// its names from clashing with those of the model that uses it.
ModelReader::Solids ModelReader::ReadWhole(Source& source, const Style& style) {
    std::vector<BuiltNode> nodes;
    nodes.push_back({"", -1, {}, {}, {}});
    ReadNodes(source, source.File.Top(), 0, style, nodes);
    Solids parts;
    std::vector<Matrix4> places;
    for (BuiltNode& node : nodes) {
        const Matrix4 place = Matrix4::Place(node.Position, node.Rotation, Vector3::One());
        places.push_back(node.Parent < 0 ? place : places[std::size_t(node.Parent)] * place);
        for (Solid& part : node.Parts) {
            part.Transform(places.back());
            parts.push_back(std::move(part));
        }
    }
    return parts;
}

// Takes a whole model, a shape of this file or, with both attributes, a shape of another. Colour
// names are looked up in the file that holds them, while the style of the Use is inherited.
ModelReader::Solids ModelReader::ReadUse(Source& source, const pugi::xml_node& node, Attributes& attributes,
                                         const Style& style) {
    const std::string model = attributes.Text("model");
    const std::string shape = attributes.Text("shape");
    if (model.empty() && shape.empty()) attributes.Fail("needs shape, model or both.");
    Source& from = model.empty() ? source : Open(model, source, node);
    if (shape.empty()) {
        // The mark is set only while the model is being read, so it finds a circle of models but
        // allows one model many times side by side. Circles of shapes end at DeepestUse instead.
        if (from.IsInUse) attributes.Fail("the model " + model + " uses itself.");
        from.IsInUse = true;
        const pugi::xml_node top = from.File.Top();
        // A color on the used root wins over that of the Use. ground and shade aren't read, as
        // shading is done once, for the outer model.
        Attributes root(from.File, top);
        Solids parts = ReadWhole(from, ReadStyle(from, root, style));
        from.IsInUse = false;
        return parts;
    }
    const auto found = from.Shapes.find(shape);
    if (found == from.Shapes.end()) attributes.Fail("there is no shape " + shape + " in " + from.File.Name() + ".");
    Attributes own(from.File, found->second);
    own.Require("name");
    const Style inner = ReadStyle(from, own, style);
    own.Finish();
    return ReadParts(from, found->second, inner);
}

// Works in a fixed order, each step on the corners the last one left: taper, twist, lean, the
// bends along knots, jitter.
void ModelReader::Bend(Attributes& attributes, Solids& parts) {
    const std::vector<float> taper = attributes.Numbers("taper");
    const std::vector<float> lean = attributes.Numbers("lean");
    const float twist = attributes.Number("twist", 0.0f);
    if (taper.size() > 2) attributes.Fail("taper takes one number or two, for x and z.");
    if (!lean.empty() && lean.size() != 2) attributes.Fail("lean takes two numbers, for x and z.");
    if (!taper.empty() || !lean.empty() || twist != 0.0f) {
        // One box around all parts, so that a group bends as one body.
        Bounds box;
        for (const Solid& part : parts)
            box.Add(part.Box());
        const float height = std::max(box.Size().Y, 1e-6f);
        for (Solid& part : parts) {
            for (Face& face : part.Faces) {
                for (Vector3& corner : face.Corners) {
                    // Runs from 0 at the bottom to 1 at the top. Halfway up, taper 0.5 scales by 1
                    // - 0.5 * 0.5 = 0.75, twist 90 turns by 45 degrees and lean "1 0" moves x by
                    // 0.5.
                    const float up = (corner.Y - box.Min.Y) / height;
                    if (!taper.empty()) {
                        corner.X *= 1.0f + (taper.front() - 1.0f) * up;
                        corner.Z *= 1.0f + (taper.back() - 1.0f) * up;
                    }
                    if (twist != 0.0f) corner = Quaternion::Euler({0.0f, twist * up, 0.0f}) * corner;
                    if (!lean.empty()) corner += Vector3{lean[0], 0.0f, lean[1]} * up;
                }
            }
        }
    }

    // Knots "place value": the body gets a crease at each of them, so that it bends there.
    const auto bend = [&](const char* name, Vector3 along, float Vector3::* place, auto apply) {
        std::vector<Vector3> knots = attributes.Points(name, 2, 2);
        if (knots.empty()) return;
        if (!std::is_sorted(knots.begin(), knots.end(), [](Vector3 a, Vector3 b) { return a.X < b.X; }))
            attributes.Fail(std::string(name) + " must go from the lowest place to the highest.");
        for (Solid& part : parts) {
            // All creases of a part are made before its corners move. Then knots (0, 1) and (2,
            // 0.5) in widthAlong scale x by 0.75 where z is 1.
            for (const Vector3 knot : knots)
                part.Crease({along, knot.X});
            for (Face& face : part.Faces)
                for (Vector3& corner : face.Corners)
                    apply(corner, ValueAt(knots, corner.*place));
        }
    };
    const auto widen = [](Vector3& corner, float factor) { corner.X *= factor; };
    // The order counts: widthUp and lengthUp measure heights before liftAlong changes them, while
    // liftAlong and shiftAlong measure z after lengthUp has scaled it.
    bend("widthAlong", Vector3::Forward(), &Vector3::Z, widen);
    bend("widthUp", Vector3::Up(), &Vector3::Y, widen);
    bend("lengthUp", Vector3::Up(), &Vector3::Y, [](Vector3& corner, float factor) { corner.Z *= factor; });
    bend("liftAlong", Vector3::Forward(), &Vector3::Z, [](Vector3& corner, float lift) { corner.Y += lift; });
    bend("shiftAlong", Vector3::Forward(), &Vector3::Z, [](Vector3& corner, float shift) { corner.X += shift; });

    const float jitter = attributes.Number("jitter", 0.0f);
    const std::uint32_t seed = std::uint32_t(attributes.Whole("seed", 1, 0, 1'000'000));
    if (jitter == 0.0f) return;
    for (Solid& part : parts) {
        for (Face& face : part.Faces) {
            for (Vector3& corner : face.Corners) {
                const Vector3 place = corner;
                // Noise goes by place, so corners that share one move together and faces stay
                // joined. Each axis moves by -jitter to jitter: noise 1 at 0.1 gives 0.5 * 0.2 =
                // 0.1.
                corner +=
                    Vector3{Noise(place, seed) - 0.5f, Noise(place, seed + 1) - 0.5f, Noise(place, seed + 2) - 0.5f} *
                    (2.0f * jitter);
            }
        }
    }
}

// Paints over faces by direction, in a group those of all its parts. Gloss, glow and material
// stay; the tones from vary are lost under the new colour.
void ModelReader::PaintSides(Source& source, Attributes& attributes, const Style& style, Solids& parts) {
    const std::pair<const char*, Vector3> sides[] = {{"front", {0, 0, 1}}, {"back", {0, 0, -1}},   {"left", {-1, 0, 0}},
                                                     {"right", {1, 0, 0}}, {"bottom", {0, -1, 0}}, {"top", {0, 1, 0}}};
    for (const auto& [name, direction] : sides) {
        if (!attributes.Has(name)) continue;
        Look look = style.Look;
        PaintWith(source, attributes, attributes.Text(name), look, style.Tone);
        for (Solid& part : parts) {
            for (Face& face : part.Faces) {
                // 0.6 takes faces up to about 53 degrees off. One at 45 degrees between front and
                // top scores 0.71 for both and ends with the later entry, top.
                if (Dot(face.Normal(), direction) < 0.6f) continue;
                face.Look.Color = look.Color;
                face.Look.Paint = look.Paint;
            }
        }
    }
}

}
