/*
 * Sets up the default progress service over small, known parameters, so that tests can choose a
 * number of cups and see what it makes of them. RoadParams takes the common test parameters and
 * puts its own values, events and progress in their place. ProgressWorld gives the result to its
 * parameter service and joins that with a test user, analytics and tutorial; SetCups then changes
 * the user the progress service was built with.
 */
#pragma once

#include "engine/core/json.h"
#include "model/event.h"
#include "model/progress.h"
#include "model/values.h"
#include "services/progress/default_progress_service.h"
#include "support/test_params.h"
#include "support/test_services.h"
#include "support/test_tutorial.h"

namespace Tavren::Services {

using namespace Models;

// A short research road: leagues at 0 and 500 cups, ranks at 0, 100, 300, 500 and 900, an event at 300, tabs at 150,
// the second training at 950 and the highlighted event at 1000.
inline Shared<ParamsWrapper> RoadParams() {
    // A copy, so that changing the cup limits leaves the common test parameters as they are for
    // other tests.
    BaseValuesWrapper values = *TestParams()->Values->Default;
    values.ShopUnlockCupsCount = values.GarageUnlockCupsCount = values.EventsUnlockCupsCount = 150;
    values.PilotTraining2StartFrom = 950;
    // Some entries are uneven on purpose of coverage: a car list has an empty item, another a
    // space after its comma, a track name has spaces around it, badger is unlocked by two ranks,
    // and the research "odd" by none. Tidying them would drop those cases.
    return ParamsWrapper::Builder(TestParams())
        .Values(Share(ValuesWrapper{Share(values)}))
        .Events(Share(Engine::FromJson<EventsWrapper>(R"({"events": [
            {"templateId": "cup", "triggers": [{"type": "cups_value", "value": "1000"},
                                               {"type": "active_group", "value": "secondMainGroup"}]},
            {"templateId": "later", "triggers": [{"type": "cups_value", "value": "2000"},
                                                 {"type": "active_group", "value": "secondMainGroup"}]},
            {"templateId": "dice", "displayAsResearch": true, "triggers": [{"type": "cups_value", "value": "300-400"}]},
            {"templateId": "hidden", "triggers": [{"type": "cups_value", "value": "120"}]}]})")))
        .Progress(Share(Engine::FromJson<ProgressWrapper>(R"({
            "ranks": [{"level": 1, "cups": 0, "unlocksResearches": ["fox", "hills"]},
                      {"level": 2, "cups": 100, "renderType": "car", "unlocksResearches": ["badger"]},
                      {"level": 3, "cups": 300, "renderType": "collectables", "unlocksResearches": ["soft", "badger"]},
                      {"level": 4, "cups": 500, "renderType": "track", "unlocksResearches": ["sand"]},
                      {"level": 5, "cups": 900, "renderType": "box", "unlocksResearches": ["box"]}],
            "leagues": [{"type": "wood", "level": 1, "unlocksCars": "fox,,badger"},
                        {"type": "bronze", "level": 2, "requiredCups": 500, "unlocksCars": "lynx, fox"}],
            "researches": [{"researchId": "fox", "researchType": "car", "subjectValue": "fox"},
                           {"researchId": "hills", "researchType": "track", "subjectValue": "hillsDay"},
                           {"researchId": "badger", "researchType": "car", "subjectValue": "badger"},
                           {"researchId": "soft", "researchType": "collectable", "subjectValue": "soft.500"},
                           {"researchId": "sand", "researchType": "track", "subjectValue": " sandDay "},
                           {"researchId": "box", "researchType": "box", "subjectValue": "silver"},
                           {"researchId": "odd", "researchType": "collectable", "subjectValue": "Gems.5"}]})")))
        .Build();
}

struct ProgressWorld {
    explicit ProgressWorld(Shared<ParamsWrapper> params = RoadParams()) : Params(std::move(params)) {}

    // Builds on the current player, so properties other than the collectables carry over from one
    // call to the next.
    void SetCups(int cups) {
        User.Set(Properties::Builder(User.Player()).Collectables({{CollectableType::Cups, cups}}).Build());
    }

    TestParamsService Params;
    TestUserService User;
    TestAnalytics Analytics;
    TestTutorial Tutorial{false};
    // Has to stay below the four members it is built from, because members are constructed in the
    // order of their declaration.
    DefaultProgressService Progress{User, Params, Analytics, Tutorial};
};

}
