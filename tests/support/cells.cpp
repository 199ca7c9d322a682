#include "support/cells.h"

#include <gtest/gtest.h>

#include <map>
#include <utility>

#include "engine/ui/layout.h"
#include "support/test_world.h"

using namespace Engine;

void ExpectCellsStand(TestWorld& world, const std::function<void()>& meanwhile) {
    std::map<const SceneObject*, Vector2> places;
    int late = 0;  // those that came when others were there
    const auto look = [&] {
        const std::map<const SceneObject*, Vector2> before = std::exchange(places, {});
        for (const GridLayout* grid : FindEverywhere<GridLayout>()) {
            const std::vector<SceneObject*> cells = LayoutChildren(grid->Object());
            for (const SceneObject* cell : cells) {
                places[cell] = cell->AnchoredPosition();
                if (!before.contains(cell))
                    late += int(before.contains(cells.front()));
                else
                    EXPECT_EQ((places[cell] - before.at(cell)).Length(), 0.0f) << cell->Name();
            }
        }
    };
    const auto earlier = std::exchange(world.AfterFrame, look);
    const ScopeGuard end([&] { world.AfterFrame = earlier; });
    meanwhile();
    look();
    for (GridLayout* grid : FindEverywhere<GridLayout>())
        grid->SetPlaces(0);
    look();
    EXPECT_GT(late, 0) << "Nothing has come.";
}
