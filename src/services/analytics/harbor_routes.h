#pragma once

#include "model/properties.h"

namespace Lumo {
struct IAnalyticsEvent;
}

namespace Tavren::Services {

struct IHarborService;

// Where the player stands when something is told.
struct HarborAnalyticsContext {
    Models::Shared<Models::Properties> Properties;
    int BaseMetaScore = 0;  // of the pilot
    Models::LeagueType LeagueType{};
};

// The publisher's SDK hears of most events, each in a form of its own.
namespace HarborRoutes {
bool Match(const Lumo::IAnalyticsEvent& event);
void Route(const Lumo::IAnalyticsEvent& event, const HarborAnalyticsContext& context, IHarborService& harbor);
}

}
