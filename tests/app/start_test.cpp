#include <gmock/gmock.h>

#include "framework/unsafe_context_container.h"
#include "support/picture.h"
#include "support/test_world.h"

using namespace Engine;

namespace {

TEST(Start, Boots) {
    {
        TestWorld world({.HasPicture = true});
        world.ExpectError("Nothing is registered");
        world.Until(Scenes::LoadAsync("Root").Finished());
        world.Seconds(1);
        SavePicture(world.World(), "boot");
    }
    Lumo::UnsafeContextContainer::Instance().Dispose();
}

}
