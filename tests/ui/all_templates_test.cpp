#include <gtest/gtest.h>

#include "engine/core/file.h"
#include "engine/scene/template.h"
#include "engine/ui/text.h"
#include "support/test_world.h"

using namespace Engine;

// Every file of the game's look: each can be read, and what its texts say has room. Nothing wakes: the copies stand
// below something that is switched off.
//
// A file that others start from may lack what they add: it counts when one of them works.
TEST(AllTemplates, CanBeReadAndHaveRoomForTheirTexts) {
    TestWorld world;
    const Ref<SceneObject> shelf = SceneObject::Create("shelf");
    shelf->SetActive(false);
    shelf->SetRect({{0, 0}, {1, 1}, {0.5f, 0.5f}, {}, {}});
    std::string allTexts;
    for (const std::string& path : Templates::AllPaths())
        allTexts += ReadFile("assets/templates/" + path + ".xml");
    for (const std::string& path : Templates::AllPaths()) {
        try {
            const Ref<SceneObject> copy = Copy(Templates::Load(path), &*shelf);
            for (const Text* text : copy->FindAll<Text>(true)) {
                if (text->Content().empty()) continue;
                const Vector2 room = text->Object().Size();
                const Vector2 needed = text->Layout()->Bounds().Size();
                EXPECT_TRUE(needed.X <= room.X + 4.0f && needed.Y <= room.Y * 1.25f + 4.0f)
                    << path << ": " << text->Object().Name() << " \"" << text->Content() << "\" needs " << needed.X
                    << " x " << needed.Y << " and has " << room.X << " x " << room.Y;
            }
            copy->DestroyNow();
        } catch (const Error& error) {
            if (allTexts.find("template=\"" + path + "\"") == std::string::npos)
                ADD_FAILURE() << path << ": " << error.Message();
        }
    }
}
