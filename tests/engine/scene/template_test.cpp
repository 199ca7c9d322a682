/*
 * Writes small XML templates and scenes into a temporary folder, loads them through the engine and
 * checks the objects that result. The behaviours at the top declare fields through macros, which
 * the XML fills from attributes, from named children or by "#" references. Templates::Load or
 * Parse reads the XML and Copy makes living objects of it, so most tests write a file, copy it and
 * look at the fields. The fixture supplies two shared widgets and a world that reads from the
 * folder.
 */
#include <gmock/gmock.h>

#include <fstream>

#include "engine/core/text.h"

#include "support/test_world.h"

using namespace Engine;

// Classes are found by their short name, so each test program has one of each.
struct Label : Behaviour {
    // The attribute goes by the name without its underscore, as in text="Name"; the third argument
    // stays when the XML says nothing.
    VALUE(std::string, _text, "none");
    VALUE(float, _fontSize, 40.0f);
    VALUE(Color, _tint);
    bool NeedsRect() const override { return true; }
};
BEHAVIOUR(Label)

struct ICheckable {
    virtual ~ICheckable() = default;
    virtual bool IsChecked() const = 0;
};
struct Checkbox : Behaviour, ICheckable {
    // Filled by a child called _label or by a reference such as label="#a"; if neither gives a
    // Label, loading fails.
    FIELD(Label, _label);
    FIELD(SceneObject, _mark);
    VALUE(bool, _isChecked);
    int Wakes = 0;
    bool IsChecked() const override { return _isChecked; }
    void OnWake() override { ++Wakes; }
};
BEHAVIOUR(Checkbox)

struct Form : Behaviour {
    FIELD(Label, _label);
    // The type is an interface, not a behaviour, and is met by a Checkbox because that implements
    // it.
    FIELD(ICheckable, _first);
    // May stay empty, where a plain FIELD would be an error.
    OPTIONAL_FIELD(Label, _hint);
    LIST_FIELD(Label, _stars);
    // Holds a template and no living object; Copy makes one on demand.
    TEMPLATE_FIELD(Checkbox, _cell);
    VALUE(Vector3, _spread);
    std::string LabelAtWake;
    int Pressed = 0;
    // Lets SendMessage find OnPress by its name.
    ACTION(OnPress);
    void OnPress() { ++Pressed; }
    // Reads through _label, so it depends on the fields being filled before the wake.
    void OnWake() override { LabelAtWake = _label->_text; }
};
BEHAVIOUR(Form)

struct Frame : Behaviour {
    FIELD(SceneObject, _content);
};
BEHAVIOUR(Frame)

namespace {

class TemplateTest : public testing::Test {
protected:
    std::filesystem::path Folder = std::filesystem::temp_directory_path() / ("game-test-" + NewGuid());
    std::optional<TestWorld> World;

    void SetUp() override {
        std::filesystem::remove_all(Folder);
        Write("widgets/Checkbox", R"(
<Checkbox size="300 100">
  <Label name="_label" text="Check me" anchors="left"/>
  <Element name="_mark" active="false"/>
</Checkbox>)");
        Write("widgets/Frame", R"(
<Frame anchors="stretch" margins="10 20 30 40">
  <Label name="_label" text="Frame's own"/>
  <Element name="_content"><Element name="inner" slot="true"/></Element>
</Frame>)");
        TestWorldOptions options;
        options.Assets = Folder;
        // Made after the widgets are written; the templates that tests write later are found all
        // the same.
        World.emplace(options);
    }
    void TearDown() override {
        // The world goes before the folder it reads from.
        World.reset();
        std::filesystem::remove_all(Folder);
    }
    // Takes the path below templates without its ending; the temporary stream closes at the end of
    // its statement, so the file is complete on return.
    void Write(const std::string& path, const std::string& xml) {
        const std::filesystem::path file = Folder / "templates" / (path + ".xml");
        std::filesystem::create_directories(file.parent_path());
        std::ofstream(file) << xml.substr(xml.find('<'));
    }
};

TEST_F(TemplateTest, FieldsAreFilledBeforeAnythingWakes) {
    Write("Form", R"(
<Form spread="1 2 3" stars="#s2 #s1" tag="Top">
  <Label name="_label" text="Name" tint="#FF000080"/>
  <Checkbox name="_first" template="widgets/Checkbox" isChecked="true" offset="0 300">
    <Change name="_label" text="Changed"/>
  </Checkbox>
  <Label name="s1"/><Label name="s2"/>
  <Template name="_cell"><Checkbox template="widgets/Checkbox"/></Template>
</Form>)");
    const Ref<Form> form = Copy<Form>(Templates::Load("Form"));
    EXPECT_EQ(form->LabelAtWake, "Name");
    EXPECT_EQ(form->_label->_tint.Get(), Color::Hex(0xFF000080));
    EXPECT_EQ(form->_label->_fontSize.Get(), 40.0f);
    // The outer parentheses keep the macro from splitting the braces at their commas.
    EXPECT_EQ(form->_spread.Get(), (Vector3{1, 2, 3}));
    EXPECT_TRUE(form->_first->IsChecked());
    EXPECT_FALSE(form->_hint);
    ASSERT_EQ(form->_stars.size(), 2u);
    // The order is that of the attribute, "#s2 #s1", not that of the elements in the file.
    EXPECT_EQ(form->_stars[0]->Object().Name(), "s2");
    EXPECT_EQ(FindByTag("Top"), &form->Object());

    const Checkbox* first = form->Object().Find<Checkbox>();
    // The Change reached the label inside the nested widget; the cell copied below still says
    // "Check me", so the shared template is untouched.
    EXPECT_EQ(first->_label->_text.Get(), "Changed");
    EXPECT_EQ(first->Wakes, 1);
    EXPECT_FALSE(first->_mark->IsActive());
    EXPECT_EQ(first->Object().AnchoredPosition(), (Vector2{0, 300}));
    EXPECT_EQ(first->Object().Size(), (Vector2{300, 100}));

    // The cell inside exists only as a template.
    EXPECT_EQ(FindEverywhere<Checkbox>(true).size(), 1u);
    const Ref<Checkbox> cell = form->_cell.Copy(&form->Object());
    EXPECT_EQ(cell->_label->_text.Get(), "Check me");
    EXPECT_EQ(cell->Wakes, 1);
    form->Object().SendMessage("OnPress");
    // A message that nobody handles is ignored without an error.
    form->Object().SendMessage("OnNothing");
    EXPECT_EQ(form->Pressed, 1);
}

TEST_F(TemplateTest, ChildrenGoIntoTheSlotAndKeepTheirOwnNames) {
    Write("Form", R"(
<Form template="widgets/Frame" margins="0">
  <Label name="_label" text="Mine"/>
  <Checkbox name="_first" template="widgets/Checkbox"/>
</Form>)");
    const Ref<Form> form = Copy<Form>(Templates::Load("Form"));
    // Two labels are called _label here, the frame's and the form's; the form gets the one from
    // its own file.
    EXPECT_EQ(form->_label->_text.Get(), "Mine");
    EXPECT_EQ(form->_label->Object().Parent()->Name(), "inner");
    // Frame and Form sit on the same object, since the template of a root element adds its
    // behaviours to that root.
    EXPECT_EQ(form->Object().Get<Frame>()->_content->Name(), "_content");
    // margins="0" replaces the frame's 10 20 30 40, so the stretched form fills the whole area.
    EXPECT_EQ(form->Object().Size(), (Vector2{1125, 2436}));
}

TEST_F(TemplateTest, WhatAnotherFileBringsCanTakeAnotherName) {
    Write("Form", R"(
<Form template="widgets/Frame">
  <Change name="_label" rename="_hint" text="Changed"/>
  <Label name="_label" text="Mine"/>
  <Checkbox name="_first" template="widgets/Checkbox"/>
</Form>)");
    const Ref<Form> form = Copy<Form>(Templates::Load("Form"));
    EXPECT_EQ(form->_label->_text.Get(), "Mine");
    // The frame's label, renamed, fills the form's optional field and leaves the name _label to
    // the form's own.
    EXPECT_EQ(form->_hint->_text.Get(), "Changed");
}

TEST_F(TemplateTest, ErrorsNameTheFileAndTheLine) {
    // A template that uses itself, for the last case.
    Write("Ring", "<Frame>\n<Element name='_content' template='Ring'/></Frame>");
    // XML given as a string is called "text" in messages, followed by the line of the faulty
    // element. The expected texts are only parts of the messages, so some stop after the place.
    const std::vector<std::pair<std::string, std::string>> cases{
        {"<Object>\n<Lable/></Object>", "text:2: there is no behaviour Lable"},
        {"<Object>\n\n<Label tekst='a'/></Object>", "text:3: Label has no tekst"},
        {"<Label fontSize='big'/>", "text:1: fontSize: 'big' is not a number."},
        {"<Frame/>", "text:1: Frame needs a SceneObject called _content"},
        {"<Checkbox>\n<Label name='_mark'/>\n<Frame name='_label'/></Checkbox>",
         "text:3: _label wants a Label, but _label is none"},
        {"<Checkbox mark='#here' label='#a'>\n<Label name='a'/></Checkbox>", "text:1: there is no #here"},
        {"<Checkbox mark='#a' label='#a'>\n<Label name='a'/><Label name='a'/></Checkbox>",
         "text:1: there are several #a"},
        {"<Object>\n<Label template='widgets/None'/></Object>", "text:2: there is no template widgets/None"},
        {"<Element anchors='up'/>", "text:1: anchors: 'up' doesn't fit here"},
        {"<Object>\n<Object layer='Sky'/></Object>", "text:2: layer: "},
        {"<Object>\nhello</Object>", "text:2: text doesn't belong here"},
        {"<Object>\n<Object>\n</Objekt></Object>", "text:3: "},
        {"<Object>\n<Label name='a' text='b' name='c'/></Object>", "text:2: <Label>: name comes twice"},
        {"<Label rename='a'/>", "text:1: Label has no rename"},
        {"<Object template='Ring'/>", "Ring.xml is made of itself"},
    };
    for (const auto& [xml, message] : cases) {
        try {
            Templates::Parse(xml);
            // Reached only when Parse accepts the faulty XML.
            ADD_FAILURE() << "No error for " << xml;
        } catch (const FormatException& error) {
            EXPECT_THAT(error.Message(), testing::HasSubstr(message));
        }
    }
}

TEST_F(TemplateTest, MissingTemplatesAndKinds) {
    // A missing file gives null at the top level, while a template attribute naming one is an
    // error; Copy then refuses the null.
    EXPECT_EQ(Templates::Load("widgets/None"), nullptr);
    EXPECT_THROW(Copy(nullptr), ArgumentException);
    EXPECT_THROW(Copy<Form>(Templates::Load("widgets/Checkbox")), InvalidCastException);
    EXPECT_EQ(Templates::AllPaths(), (std::vector<std::string>{"widgets/Checkbox", "widgets/Frame"}));
    World->Frames(1);
    // The copy that failed by its type must leave no Checkbox behind.
    EXPECT_TRUE(FindEverywhere<Checkbox>(true).empty());
}

TEST_F(TemplateTest, ACopyUnderADestroyedParentWorksUntilTheFramesEnd) {
    const Ref<SceneObject> parent = SceneObject::Create("parent");
    parent->DestroyNow();
    // The parent is already destroyed but its Ref can still be followed, and the copy wakes as
    // usual until the frame ends it too.
    const Ref<Checkbox> late = Copy<Checkbox>(Templates::Load("widgets/Checkbox"), &*parent);
    EXPECT_EQ(late->Wakes, 1);
    World->Frames(1);
    EXPECT_FALSE(late);
}

TEST_F(TemplateTest, ScenesLoadWakeAndUnload) {
    Write("scenes/First", R"(
<Scene>
  <Checkbox name="box" template="widgets/Checkbox"/>
  <Form name="form" label="#other" first="#box"/>
  <Label name="other" text="across"/>
</Scene>)");
    Write("scenes/Second", "<Scene><Object name='second'/></Scene>");
    World->Until(Scenes::LoadAsync("First").Finished());
    Scene* first = Scenes::Active();
    ASSERT_EQ(first->Roots().size(), 3u);
    // The form refers to a label that comes after it in the file, so references across roots are
    // resolved before anything wakes.
    EXPECT_EQ(first->Roots()[1]->Get<Form>()->LabelAtWake, "across");

    const Ref<SceneObject> holder = SceneObject::Create("holder");
    // Turned and scaled, so that keeping the place in the world after leaving the parent needs
    // more than the old local values: the local 3 lies 6 units from the holder.
    holder->SetLocalAngles({0, 90, 0});
    holder->SetLocalScale({2, 2, 2});
    const Ref<SceneObject> lasting = SceneObject::Create("lasting", &*holder);
    lasting->SetLocalPosition({0, 0, 3});
    const Matrix4 place = lasting->ToWorld();
    lasting->KeepAcrossScenes();
    EXPECT_EQ(lasting->Parent(), nullptr);
    for (std::size_t i = 0; i < 16; ++i)
        EXPECT_NEAR(lasting->ToWorld().M[i], place.M[i], 1e-5f);
    const Ref<SceneObject> passing = SceneObject::Create("passing");
    EXPECT_EQ(passing->Scene(), first);

    const SceneOperation load = Scenes::LoadAsync("Second");
    // Nothing is loaded until the world runs; the progress then ends at 1.
    EXPECT_EQ(load.Progress(), 0.0f);
    World->Until(load.Finished());
    EXPECT_EQ(load.Progress(), 1.0f);
    EXPECT_EQ(Scenes::Loaded().size(), 2u);
    // A second scene joins the first and doesn't become the active one by itself.
    EXPECT_EQ(Scenes::Active(), first);
    Scenes::SetActive(Scenes::FindLast("Second"));
    World->Until(Scenes::UnloadAsync(first).Finished());
    // The Scene can still be asked after unloading, but can't be made active again.
    EXPECT_FALSE(first->IsLoaded());
    EXPECT_FALSE(passing);
    EXPECT_TRUE(lasting);
    EXPECT_EQ(FindByName("form"), nullptr);
    EXPECT_THROW(Scenes::SetActive(first), InvalidOperationException);
    // The error may come from LoadAsync itself or from the wait; the check takes either.
    EXPECT_THROW(World->Until(Scenes::LoadAsync("Third").Finished()), ArgumentException);
}

}
