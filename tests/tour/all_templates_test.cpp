#include <gtest/gtest.h>

#include "engine/core/file.h"
#include "engine/core/text.h"
#include "engine/scene/template.h"
#include "engine/ui/control.h"
#include "engine/ui/text.h"
#include "support/silent_services.h"
#include "support/test_world.h"

using namespace Engine;

namespace {

void ExpectRoomForTexts(const Template& source, SceneObject& shelf) {
    const Ref<SceneObject> copy = Copy(&source, &shelf);
    for (const Text* text : copy->FindAll<Text>(true)) {
        if (text->Content().empty()) continue;
        const Vector2 room = text->Object().Size();
        const Vector2 needed = text->Layout()->Bounds().Size();
        EXPECT_TRUE(needed.X <= room.X + 4.0f && needed.Y <= room.Y * 1.25f + 4.0f)
            << source.Path() << ": " << text->Object().Name() << " \"" << text->Content() << "\" needs " << needed.X
            << " x " << needed.Y << " and has " << room.X << " x " << room.Y;
    }
    for (const Behaviour* behaviour : copy->FindAll<Behaviour>(true))
        for (const FieldBase* field : behaviour->Fields().All()) {
            const auto* cell = dynamic_cast<const TemplateFieldBase*>(field);
            // One in a file of its own has its turn anyway.
            if (cell && *cell && cell->Source()->Path().find('#') != std::string::npos)
                ExpectRoomForTexts(*cell->Source(), shelf);
        }
    copy->DestroyNow();
}

}

// Every file of the game's look: each can be read, and what its texts say has room. Nothing wakes: the copies stand
// below something that is switched off.
//
// A file that others start from may lack what they add: it counts when one of them works.
TEST(AllTemplates, CanBeReadAndHaveRoomForTheirTexts) {
    TestWorld world;
    const GameTexts words;
    Text::SetDictionary([&words](std::string_view key) { return words.GetString(key, std::nullopt); });
    const Ref<SceneObject> shelf = SceneObject::Create("shelf");
    shelf->SetActive(false);
    shelf->SetRect({{0, 0}, {1, 1}, {0.5f, 0.5f}, {}, {}});
    std::string allTexts;
    for (const std::string& path : Templates::AllPaths())
        allTexts += ReadFile("assets/templates/" + path + ".xml");
    for (const std::string& path : Templates::AllPaths()) {
        try {
            ExpectRoomForTexts(*Templates::Load(path), *shelf);
        } catch (const Error& error) {
            if (allTexts.find("template=\"" + path + "\"") == std::string::npos)
                ADD_FAILURE() << path << ": " << error.Message();
        }
    }
    Text::SetDictionary({});
}

// Whoever taps fast hasn't read it: what shows a price says so with spends="true".
TEST(AllTemplates, SpendNothingBeforeThePriceWasSeen) {
    TestWorld world;
    const Ref<SceneObject> shelf = SceneObject::Create("shelf");
    shelf->SetActive(false);
    int prices = 0;
    for (const std::string& path : Templates::AllPaths()) {
        try {
            const Ref<SceneObject> copy = Copy(Templates::Load(path), &*shelf);
            for (const Behaviour* shown : copy->FindAll<Behaviour>(true)) {
                const std::string name = ToLower(shown->Object().Name());
                const Control* control = shown->Object().FindAbove<Control>();
                if (!control || (name.find("price") == std::string::npos && name.find("cost") == std::string::npos))
                    continue;
                ++prices;
                EXPECT_TRUE(control->Spends()) << path << ": " << control->Object().Name();
            }
            copy->DestroyNow();
        } catch (const Error&) {
            // The test above says whether that is right.
        }
    }
    EXPECT_GT(prices, 10);
}
