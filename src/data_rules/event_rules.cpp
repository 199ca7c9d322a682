#include <algorithm>
#include <map>
#include <set>

#include "data_rules/rules.h"
#include "engine/core/text.h"
#include "model/event.h"
#include "model/race.h"
#include "model/tutorial.h"

using namespace Tavren::Models;

namespace Tavren::Data {

namespace {

void CheckReward(Findings& findings, const void* row, const std::string& text) {
    Shared<EventReward> reward;
    try {
        reward = ChainExtensions::TryGetReward(text);
    } catch (const Engine::Error&) {
        findings.Add(row, "'" + text + "' is no reward: 'box:ID', 'soft:100' or 'CAR:3' is.");
        return;
    }
    if (reward->BoxId) findings.Require(HasBox(findings.Data, *reward->BoxId), row, "'" + text + "' is no box.");
    if (reward->CarId)
        findings.Require(HasCar(findings.Data, *reward->CarId), row, "'" + text + "' is neither car nor currency.");
}

void CheckTemplate(Findings& findings, const Event& event) {
    const EventsWrapper& events = *findings.Data.Params->Events;
    const auto require = [&](bool holds, const std::string& problem) {
        findings.Require(holds, &event, "the event '" + event.TemplateId + "' " + problem);
    };
    const bool hasChain = !event.ChainId.value_or("").empty();
    const bool hasPool = !event.PoolId.value_or("").empty();
    require(hasChain != hasPool, "needs either a chain or a pool.");
    if (hasChain)
        require(std::ranges::any_of(events.Chains, [&](const auto& chain) { return chain->Id == *event.ChainId; }),
                "has a chain without races.");
    if (hasPool)
        require(std::ranges::any_of(events.Pools, [&](const auto& pool) { return pool->Id == *event.PoolId; }),
                "names a pool that isn't there.");
    require(!event.LocalizationPrefix.empty(), "has no texts.");
    require(EventExtensions::AllowedActiveCount(event) > 0, "has no active_count: it would never start.");
    // An unfinished event of its kind stays for ever otherwise.
    const Trigger* recurrence = EventExtensions::DynamicTrigger(event);
    require(!hasChain || !recurrence || event.DurationSeconds == 0 || Engine::ParseInteger(recurrence->Value) >= 10000,
            "recurs and has a chain of its own: it would never come back.");
    for (const Trigger& trigger : event.Triggers) {
        if (trigger.Type == TriggerType::CustomValue || trigger.Type == TriggerType::ActiveGroup) {
            require(!trigger.Value.empty(), "has a trigger without a value.");
            continue;
        }
        std::vector<std::string> numbers{trigger.Value};
        if (trigger.Type == TriggerType::CupsValue) numbers = Engine::Split(trigger.Value, '-');
        for (const std::string& number : numbers)
            require(Engine::ParseInteger(number).has_value(),
                    "has the trigger value '" + trigger.Value + "', which is no number.");
    }
    const bool isGrouped = EventExtensions::ActiveGroup(event) == "secondMainGroup";
    require(!isGrouped || event.Cups > 0, "is in the group 'secondMainGroup' and starts at 0 cups.");
}

void CheckRace(Findings& findings, const Chain& chain) {
    const auto require = [&](bool holds, const std::string& problem) { findings.Require(holds, &chain, problem); };
    require(FindTrack(findings.Data, chain.TrackId) != nullptr, "'" + chain.TrackId + "' is no track.");
    require(chain.GradientFactor > 0.0f, "the gradient factor isn't above 0.");
    require(chain.RivalsCount >= 1 && chain.RivalsCount <= 5, "a race has one to five rivals.");
    require(std::ranges::any_of(findings.Data.Params->Cars->Levels,
                                [&](const auto& row) {
                                    return row->Level == chain.RequiredCarLevel &&
                                           row->GradeType != GradeType::Legendary;
                                }),
            "no car below legendary has the level " + std::to_string(chain.RequiredCarLevel) + ".");
    require(chain.RequiredPlace.value_or(1) <= chain.RivalsCount, "every place passes this race.");
    CheckReward(findings, &chain, chain.RewardValue);
}

void CheckPool(Findings& findings, const Pool& pool) {
    const auto require = [&](bool holds, const std::string& problem) {
        findings.Require(holds, &pool, "the pool '" + pool.Id + "' " + problem);
    };
    require(pool.ChainLength.Min >= 1.0f && pool.ChainLength.Min <= pool.ChainLength.Max, "may have no races.");
    // Both ends are cut to whole numbers, and the upper one is hardly ever reached.
    require(
        pool.RivalsCount.Min >= 1.0f && pool.RivalsCount.Min <= pool.RivalsCount.Max && pool.RivalsCount.Max <= 6.0f,
        "has races without one to five rivals.");
    require(!pool.LastReward.empty(), "has no last reward.");
    CheckReward(findings, &pool, pool.LastReward);
    for (const std::string& reward : pool.Rewards)
        CheckReward(findings, &pool, reward);
    for (const std::vector<std::string>* tracks : {&pool.IncludeTracks, &pool.ExcludeTracks})
        for (const std::string& track : *tracks)
            require(FindTrack(findings.Data, track) != nullptr, "names '" + track + "', which is no track.");
}

}

void CheckEvents(Findings& findings) {
    const EventsWrapper& events = *findings.Data.Params->Events;
    std::set<std::string> ids;
    std::set<VisualType> looks;
    bool hasFeatured = false;
    for (const Shared<Event>& event : events.Events) {
        findings.Require(ids.insert(event->TemplateId).second, event.get(), "this event is listed twice.");
        looks.insert(event->VisualType);
        hasFeatured |= EventExtensions::ActiveGroup(*event) == "secondMainGroup";
        CheckTemplate(findings, *event);
    }
    findings.Need(hasFeatured, &events, "no event is in the group 'secondMainGroup': the research road needs one.");
    findings.Need(ids.contains("darU5Tutorial"), &events, "there is no event 'darU5Tutorial' for new players.");
    const std::string tutorialCar = std::string(TutorialCarId) + ":";
    for (const Shared<Event>& event : events.Events)
        if (event->TemplateId == "darU5Tutorial")
            findings.Need(std::ranges::any_of(events.Chains,
                                              [&](const Shared<Chain>& chain) {
                                                  return chain->Id == event->ChainId &&
                                                         Engine::StartsWith(chain->RewardValue, tutorialCar);
                                              }),
                          event.get(), "none of its races gives the car '" + std::string(TutorialCarId) + "'.");
    for (const VisualType look : {VisualType::Common, VisualType::Rare, VisualType::Epic, VisualType::Legendary,
                                  VisualType::Daily, VisualType::Dice, VisualType::FortuneWheel})
        findings.Require(looks.contains(look), &events,
                         "there is no event of the kind " + Engine::EnumText(look) + ".");

    std::map<std::string, int> lengths;
    for (const Shared<Chain>& chain : events.Chains) {
        CheckRace(findings, *chain);
        findings.Require(chain->Index == lengths[chain->Id]++, chain.get(),
                         "the races of a chain are numbered from 0, in order.");
    }
    std::set<std::string> pools;
    for (const Shared<Pool>& pool : events.Pools) {
        CheckPool(findings, *pool);
        findings.Require(pools.insert(pool->Id).second, pool.get(), "this pool is listed twice.");
    }
    for (const Shared<Event>& event : events.Events) {
        if (!EndsWithWheel(event->VisualType)) continue;
        for (const Shared<Pool>& pool : events.Pools)
            findings.Require(pool->Id != event->PoolId || pool->RequiredPlace, pool.get(),
                             "without a required place the wheel is never offered.");
    }
}

}
