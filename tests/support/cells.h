#pragma once

#include <functional>

class TestWorld;

// Fails the test when something in a grid moves aside for what comes later, or when a place stays empty:
//
//   ExpectCellsStand(world, [&] { world.Until(ui.OpenOverlayAsync<DiceRewardsOverlay>(rewards)); });
void ExpectCellsStand(TestWorld& world, const std::function<void()>& meanwhile);
