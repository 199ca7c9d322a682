#include "engine/stage/model.h"

#include <gmock/gmock.h>

#include "engine/stage/mesh_renderer.h"
#include "support/test_world.h"

namespace Engine {
namespace {

using testing::HasSubstr;

TEST(Model, EveryModelOfTheGameCanBeRead) {
    TestWorld world;
    int count = 0;
    for (const auto& entry : std::filesystem::recursive_directory_iterator("assets/models")) {
        if (entry.path().extension() != ".xml" || entry.path().stem() == "palette") continue;
        const std::string path = entry.path().lexically_relative("assets/models").replace_extension().generic_string();
        const std::shared_ptr<const Model> model = Model::Load(path);
        ASSERT_TRUE(model) << path;
        EXPECT_LT(model->Whole()->Data().TriangleCount(), 12000u) << path;
        ++count;
    }
    EXPECT_GT(count, 4);
}

TEST(Model, NodesStandWhereTheirParentsCarryThem) {
    const auto model = Model::Parse(R"(
        <Model>
          <Box size="1 1 1"/>
          <Node name="arm" at="0 1 0" angles="0 90 0">
            <Box size="1 1 1"/>
            <Node name="hand" at="0 0 2"><Box size="1 1 1"/></Node>
          </Node>
        </Model>)");
    // The hand is two ahead of the arm, which has turned to the right.
    EXPECT_NEAR(model->Whole()->Box().Max.X, 2.5f, 1e-4f);
    EXPECT_NEAR(model->Whole()->Box().Max.Y, 2.0f, 1e-4f);
    EXPECT_NEAR(model->Joined("arm")->Box().Max.Z, 2.5f, 1e-4f);
    EXPECT_NEAR(model->Find("arm")->Shape->Box().Max.Z, 0.5f, 1e-4f);
    EXPECT_EQ(model->Joined("leg"), nullptr);
}

TEST(Model, ATemplateBringsItsNodesAsObjects) {
    TestWorld world;
    const auto text = Templates::Parse(R"(<Object name="car"><Object template="models/cars/roadster"/></Object>)");
    const Ref<SceneObject> car = text->Copy();
    const SceneObject& body = *car->Children().front();
    SceneObject* seat = body.Child("seat");
    ASSERT_TRUE(seat);
    EXPECT_GT(seat->Position().Y, 0.4f);
    // Each draws its own part only: together they are as large as the whole.
    Bounds together;
    std::size_t triangles = 0;
    for (MeshRenderer* renderer : car->FindAll<MeshRenderer>()) {
        together.Add(renderer->WorldBox());
        triangles += renderer->Mesh()->Data().TriangleCount();
    }
    const MeshData& whole = Model::Load("cars/roadster")->Whole()->Data();
    EXPECT_EQ(triangles, whole.TriangleCount());
    EXPECT_NEAR(together.Size().Z, whole.Box().Size().Z, 1e-3f);
    EXPECT_EQ(Templates::Load("models/cars/nobody"), nullptr);
}

TEST(Model, ErrorsNameTheLineAndWhatIsWrong) {
    const std::pair<const char*, const char*> cases[] = {
        {"<Model>\n<Bax/></Model>", "text:2: <Bax>: there is no such part"},
        {"<Model><Box size=\"1 2\"/></Model>", "size takes one number or three"},
        {"<Model><Box/></Model>", "needs size"},
        {"<Model><Box size=\"1\" colour=\"red\"/></Model>", "has no attribute colour"},
        {"<Model><Box size=\"1\" color=\"rot\"/></Model>", "there is no colour rot"},
        {"<Model><Shape name=\"a\"><Use shape=\"a\"/></Shape><Use shape=\"a\"/></Model>", "uses itself"},
        {"<Model><Node name=\"a\"/><Node name=\"a\"/></Model>", "two nodes a"},
        {"<Model><Hull points=\"0 0 0, 1 0 0, 2 0 0\"/></Model>", "has no volume"},
        {"<Box/>", "the outermost element must be <Model>"},
    };
    for (const auto& [text, message] : cases) {
        try {
            Model::Parse(text);
            ADD_FAILURE() << "No error for " << text;
        } catch (const FormatException& error) {
            EXPECT_THAT(error.Message(), HasSubstr(message));
        }
    }
}

}
}
