#pragma once

#include "engine/core/record.h"
#include "model/collectable.h"

namespace Tavren::Models {

enum class TabType { None, Shop, Pilot, Hub, Garage, Research, Events };
ENUM_NAMES(TabType, None, Shop, Pilot, Hub, Garage, Research, Events)

// One change of the hub's page, with hints for the page that is shown.
struct TabOptions {
    TabType Type = TabType::None;
    TabType NextType = TabType::None;  // where the research road goes afterwards; None: to the hub, whatever is new
    Models::CollectableType CollectableType = CollectableType::None;  // the shop section to bring into view
    bool Alert = false;                                               // the race page shows its timer alert
    bool FocusToShopBoxes = false;
    bool Tutorial = false;
    int Amount = 0;       // the cups just won, for the research road to animate
    std::string EventId;  // of a socket: the event to bring into view
};

// What the hub opens with after a race.
struct MainContext {
    Models::TabType TabType = TabType::None;
    Shared<Models::RaceResult> RaceResult;  // null: the race was left

    static void Describe(Engine::Description<MainContext>& type);
};

}
