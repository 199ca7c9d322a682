// Draws models from four sides into one picture, to judge them while they are written.
// Usage: show_models PICTURE.png MODEL... [--material NAME]
// A model is a path under assets/models/, such as cars/roadster.
#include <filesystem>
#include <iostream>

#include "engine/core/error.h"
#include "engine/draw/frame_output.h"
#include "engine/draw/picture_file.h"
#include "engine/scene/template.h"
#include "engine/scene/world.h"
#include "engine/stage/camera.h"
#include "engine/stage/light.h"
#include "engine/stage/mesh_renderer.h"
#include "engine/ui/canvas.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"

using namespace Engine;

namespace {

// One view in the picture. Models make the rows and sides the columns, so three models give 1680
// by 1080.
constexpr Vector2 Cell{420.0f, 360.0f};
// Half the diagonal of each model once it is scaled. Camera distance, near plane and shadow
// distance derive from it, so they follow when it changes.
constexpr float Radius = 2.0f;
constexpr Vector3 Sides[] = {{16, 215, 0}, {16, 35, 0}, {9, 270, 0}, {78, 180, 0}};  // the cameras' angles

void Show(const std::string& model, const std::string& material, int row, float top, SceneObject& canvas) {
    // Rows stand 2000 apart, far beyond the cameras' far plane of 400, so no model gets into
    // another's views.
    const Vector3 place{0.0f, 0.0f, float(row) * 2000.0f};
    const Ref<SceneObject> object = SceneObject::Create(model);
    MeshRenderer& renderer = object->Add<MeshRenderer>();
    renderer.SetMesh(model);
    if (!material.empty()) {
        // Without a name the renderer keeps the material it has. An unknown name ends the whole
        // run, and main prints the message.
        const std::shared_ptr<Material> found = Material::Load(material);
        if (!found) throw ArgumentException("There is no material " + material + ".", "material");
        renderer.SetSharedMaterial(found);
    }
    object->SetLocalPosition(place);
    // All are shown equally large.
    const Vector3 size = renderer.WorldBox().Size();
    // Brings the diagonal of the box to 4: a model of 3 x 4 x 12 has a diagonal of 13 and is
    // scaled by about 0.31. The lower bound avoids dividing by zero for an empty mesh. The size
    // was measured before this, so the caption tells the model's own measures.
    object->SetLocalScale(Vector3::One() * (2.0f * Radius / std::max(size.Length(), 0.01f)));
    // Measured again, since scaling has changed the box; the ground and the cameras need the new
    // one.
    const Bounds box = renderer.WorldBox();
    const Ref<SceneObject> ground = SceneObject::Create("ground");
    MeshRenderer& plate = ground->Add<MeshRenderer>();
    plate.SetMesh("basic/plate");
    plate.SetSharedMaterial(Material::Create(MaterialKind::Lit, Color::Hex(0x9AA6BCFF)));
    // The ground sinks to the lowest point of a model that reaches below its origin, but doesn't
    // rise to one that hovers: a minimum of -0.5 puts it at -0.5, one of 0.3 leaves it at 0.
    ground->SetLocalPosition(place + Vector3::Up() * std::min(0.0f, box.Min.Y));
    ground->SetLocalScale(Vector3::One() * 900.0f);

    for (std::size_t side = 0; side < std::size(Sides); ++side) {
        const Ref<SceneObject> eye = SceneObject::Create("eye");
        Camera& camera = eye->Add<Camera>();
        // Seen from 9.8 away, a sphere of radius 2 takes up about 11.8 degrees to each side of the
        // centre, just within half of this angle. A wider model can't occur, as its diagonal is
        // fixed.
        camera._fieldOfView = 24.0f;
        // At 6 the near plane still lies before the model, whose closest point is at least 7.8
        // away.
        camera._near = Radius * 3.0f;
        camera._far = 400.0f;
        // Twice the cell in both directions, so that showing it at half size with mipmaps smooths
        // the edges.
        const auto target = std::make_shared<RenderTarget>(RenderTargetSettings{
            .Width = int(Cell.X) * 2, .Height = int(Cell.Y) * 2, .Filter = TextureFilter::Mipmaps});
        camera.SetTarget(target);
        eye->SetLocalAngles(Sides[side]);
        // Steps back from the centre of the box along the view. The angles must be set before,
        // because Forward follows from them.
        eye->SetLocalPosition(box.Center() - eye->Forward() * (Radius * 4.9f));

        const Ref<SceneObject> cell = SceneObject::CreateElement("cell", canvas);
        // Anchored to the top left corner with Y pointing up, hence the minus: the third side of
        // the second model lands at 840, -360.
        cell->SetRect({{0, 1}, {0, 1}, {0, 1}, {float(side) * Cell.X, -top}, Cell});
        cell->Add<RawImage>().SetTexture(target->Color());
    }
    // Parsed once and copied for each row.
    static const std::unique_ptr<Template> label =
        Templates::Parse(R"(<Text anchors="top left" pivot="0 1" size="1200 40" align="Left" fontSize="24"/>)");
    const Ref<Text> words = Copy<Text>(label.get(), &canvas);
    words->Object().SetAnchoredPosition({16.0f, -top - 8.0f});
    char text[200];
    // A caption too long for the buffer is cut off, not written past its end.
    std::snprintf(text, sizeof text, "%s   %.2f x %.2f x %.2f   %zu triangles", model.c_str(), double(size.X),
                  double(size.Y), double(size.Z), renderer.Mesh()->Data().TriangleCount());
    words->SetText(text);
}

void Run(const std::filesystem::path& file, const std::vector<std::string>& models, const std::string& material) {
    const Vector2 size{Cell.X * float(std::size(Sides)), Cell.Y * float(models.size())};
    // The world must exist before the first object is created, and its screen equals the picture,
    // so a canvas unit is a pixel.
    World world({.Assets = "assets", .PersistentData = std::filesystem::temp_directory_path(), .Screen = size});
    const Ref<SceneObject> canvas = SceneObject::Create("canvas");
    canvas->Add<Canvas>();
    canvas->SetRect({{0, 0}, {1, 1}, {0.5f, 0.5f}, {}, {}});
    const Ref<SceneObject> sun = SceneObject::Create("sun");
    sun->SetRotation(Quaternion::LookRotation({-0.45f, -0.75f, 0.5f}));
    // Reaches 15 units, beyond the far side of a model at 11.8.
    sun->Add<DirectionalLight>()._shadowDistance = Radius * 7.5f;
    for (std::size_t i = 0; i < models.size(); ++i)
        Show(models[i], material, int(i), float(i) * Cell.Y, *canvas);
    auto output = std::make_shared<FrameOutput>(FrameOutput::Fit(int(size.X), int(size.Y), size));
    output->Target = std::make_shared<RenderTarget>(RenderTargetSettings{.Width = int(size.X), .Height = int(size.Y)});
    // The output has to be current before the frame is drawn, and the picture can be captured only
    // after it.
    FrameOutput::SetCurrent(output);
    world.Frame(0.02);
    WritePicture(Capture(*output->Target), file);
    FrameOutput::SetCurrent(nullptr);
}

}

int main(int count, char** arguments) {
    std::vector<std::string> words(arguments + 1, arguments + count);
    std::string material;
    // The option may stand anywhere. It is removed with its value, so that what remains is the
    // picture followed by the models.
    if (const auto option = std::find(words.begin(), words.end(), "--material");
        option != words.end() && option + 1 != words.end()) {
        material = option[1];
        words.erase(option, option + 2);
    }
    // Guarantees a picture and at least one model for the call below. Wrong usage returns 2, a
    // failed run 1.
    if (words.size() < 2) {
        std::cerr << "Usage: show_models PICTURE.png MODEL... [--material NAME]\n";
        return 2;
    }
    try {
        Run(words.front(), {words.begin() + 1, words.end()}, material);
    } catch (const std::exception& error) {
        std::cerr << Describe(std::current_exception()).Message << "\n";
        return 1;
    }
    return 0;
}
