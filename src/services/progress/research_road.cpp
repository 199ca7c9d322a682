/*
 * Builds the research road, a row of milestones sorted by cups, and tells from it where the player
 * stands and what that unlocks. MilestonesAsync merges ranks, leagues, events, banners and
 * trainings once and keeps the list, which DetailAsync and ListEffectDetailsAsync then read. The
 * lists of rivals and tracks and the count of open researches compare with the milestone last
 * reached, as ResearchDetailsAsync reports it. ResearchAsync is the one method here that changes
 * the player.
 */
#include <algorithm>

#include "engine/core/text.h"
#include "model/analytics_events.h"
#include "model/box_result.h"
#include "model/event.h"
#include "model/find_by.h"
#include "model/params.h"
#include "model/player.h"
#include "model/properties.h"
#include "model/values.h"
#include "services/progress/default_progress_service.h"

namespace Tavren::Services {

using namespace Models;

namespace {

// Keeps the order in which elements first came in, which a set would not.
template <class T>
void AddOnce(std::vector<T>& list, const T& element) {
    if (std::ranges::find(list, element) == list.end()) list.push_back(element);
}

// A milestone without a way to the next one counts as passed.
float Share01(int passed, int whole) {
    // ListEffectDetailsAsync gets here with a whole of 0 when two neighbouring milestones have the
    // same cups; the test spares it a division by zero.
    return whole <= 0 ? 1.0f : float(passed) / float(whole);
}

// Whoever has the car of a stop already gets the cards for its next level.
void AddCards(const Properties& player, const std::string& carId, const List<CarLevel>& levels,
              Properties::Builder& changed) {
    const auto owned = FindBy(player.Cars, &Car::Id, carId);
    if (!owned) return;
    // An owned car at level 4 gets as many cards as level 5 requires. If no higher level is found,
    // nothing is added.
    if (const Shared<CarLevel> next = CarExtensions::FindLevel(levels, carId, owned->Level + 1))
        changed.Car(CarExtensions::AddCopies(player.Cars, levels, carId, next->RequiresCount).Car);
}

}

Engine::Ready<List<Banner>> DefaultProgressService::ListBannersAsync() {
    const Shared<BaseValuesWrapper> values = ParamsOf(_paramsService)->Values->Default;
    const int shop = values->ShopUnlockCupsCount;
    const int garage = values->GarageUnlockCupsCount;
    const int events = values->EventsUnlockCupsCount;
    const auto banner = [](int cups, std::vector<TabType> types) {
        Banner made;
        made.Cups = cups;
        made.Types = std::move(types);
        return Share(std::move(made));
    };
    using enum TabType;
    // Tabs that open at the same cups share one banner. With garage and events at 100 and shop at
    // 300 this gives one banner for two tabs at 100 and one for the shop at 300.
    if (garage == events) co_return List<Banner>{banner(garage, {Events, Garage}), banner(shop, {Shop})};
    if (shop == events) co_return List<Banner>{banner(shop, {Events, Shop}), banner(garage, {Garage})};
    if (shop == garage) co_return List<Banner>{banner(shop, {Garage, Shop}), banner(events, {Events})};
    co_return List<Banner>{banner(events, {Events}), banner(garage, {Garage}), banner(shop, {Shop})};
}

Engine::Ready<List<Training>> DefaultProgressService::ListTrainingsAsync() {
    Training hunt;
    hunt.Cups = ParamsOf(_paramsService)->Values->Default->PilotTraining2StartFrom;
    hunt.Type = TrainingType::Hunt;
    co_return List<Training>{Share(hunt)};
}

Engine::Ready<List<Event>> DefaultProgressService::ListEventsAsync() {
    const List<Event>& templates = ParamsOf(_paramsService)->Events->Events;
    List<Event> events;
    Shared<Event> featured;
    for (const Shared<Event>& event : templates) {
        const auto isAboutCups = [](const Trigger& trigger) { return trigger.Type == TriggerType::CupsValue; };
        if (event->DisplayAsResearch && std::ranges::any_of(event->Triggers, isAboutCups)) events.push_back(event);
        // The comparison is strict, so among group events with equal cups the earliest template
        // stays.
        if (EventExtensions::ActiveGroup(*event) == SpecialActiveGroupId && (!featured || event->Cups < featured->Cups))
            featured = event;
    }
    if (!featured)
        throw Engine::InvalidOperationException("No event is in the group " + std::string(SpecialActiveGroupId) + ".");
    // This marks the event held by the params themselves, not a copy, so other holders of the same
    // event see the mark too.
    featured->SetSpecial(true);
    events.push_back(featured);
    // Being stable, the sort leaves the featured event behind others with the same cups, as it was
    // added last.
    std::ranges::stable_sort(events, {}, [](const Shared<Event>& event) { return event->Cups; });
    co_return events;
}

Engine::Ready<Shared<List<IResearchable>>> DefaultProgressService::MilestonesAsync() {
    // Once filled, the cache answers without looking at the params again.
    if (_cachedMilestones) co_return _cachedMilestones;
    const List<League> leagues = co_await ListLeaguesAsync();
    List<IResearchable> milestones;
    // A league stands in the place of a rank with the same cups.
    for (const Shared<Rank>& rank : co_await ListRanksAsync(false))
        if (std::ranges::none_of(leagues, [&](const auto& league) { return league->Cups == rank->Cups; }))
            milestones.push_back(rank);
    const auto append = [&](const auto& more) { milestones.insert(milestones.end(), more.begin(), more.end()); };
    append(leagues);
    append(co_await ListEventsAsync());
    append(co_await ListBannersAsync());
    append(co_await ListTrainingsAsync());
    // Equal cups keep the order of appending: ranks, leagues, events, banners, trainings.
    // DetailAsync takes the last of equals, so with a rank and a banner both at 200 cups it
    // reports the banner.
    std::ranges::stable_sort(milestones, {}, [](const Shared<IResearchable>& one) { return one->Cups; });
    co_return _cachedMilestones = Share(std::move(milestones));
}

Engine::Ready<Shared<ResearchDetails>> DefaultProgressService::DetailAsync(int cups) {
    const Shared<List<IResearchable>> all = co_await MilestonesAsync();
    const List<IResearchable>& milestones = *all;
    // Relies on the sorted list: the milestone before the first one above is the last one reached.
    // With milestones at 0, 100 and 300 and 150 cups, that is 100, and the progress is 50 / 200 =
    // 0.25.
    const auto above = std::ranges::find_if(milestones, [&](const auto& one) { return one->Cups > cups; });
    // An empty road ends here as well, because begin and end are then the same.
    if (above == milestones.begin())
        throw Engine::InvalidOperationException("No milestone stands at or below " + std::to_string(cups) + " cups.");
    const IResearchable& reached = **std::prev(above);
    const float progress =
        above == milestones.end() ? 1.0f : Share01(cups - reached.Cups, (*above)->Cups - reached.Cups);
    co_return Share(ResearchDetails{ProgressExtensions::RenderType(&reached), reached.Cups, cups, progress});
}

Engine::Ready<Shared<ResearchDetails>> DefaultProgressService::ResearchDetailsAsync() {
    return DetailAsync(CurrentCups());
}

Engine::Ready<Shared<ResearchDetails>> DefaultProgressService::MaxResearchDetailsAsync() {
    return DetailAsync(PlayerOf(_userService)->MaxCups);
}

Engine::Ready<std::vector<std::string>> DefaultProgressService::ListUnlockedRivalsAsync() {
    // Leagues stand on the road themselves, so comparing with the last milestone reached gives the
    // same leagues as comparing with the cups.
    const int reached = (co_await ResearchDetailsAsync())->RankCups;
    std::vector<std::string> rivals;
    for (const Shared<League>& league : co_await ListLeaguesAsync())
        if (league->Cups <= reached)
            for (const std::string& carId : league->UnlocksCars)
                AddOnce(rivals, carId);
    co_return rivals;
}

Engine::Ready<std::vector<std::string>> DefaultProgressService::ListUnlockedTracksAsync() {
    const int reached = (co_await ResearchDetailsAsync())->RankCups;
    std::vector<std::string> tracks;
    for (const Shared<Rank>& rank : co_await ListRanksAsync(false))
        if (rank->Cups <= reached)
            for (const Shared<Research>& research : rank->Researches)
                if (research->Type == ResearchType::Track)
                    AddOnce(tracks, std::string(Engine::Trim(research->SubjectValue)));
    co_return tracks;
}

Engine::Ready<List<IUnlockable>> DefaultProgressService::ListUnlockablesAsync() {
    co_return PlayerOf(_userService)->Unlockables;
}

Engine::Ready<int> DefaultProgressService::CountAvailableUnlockablesAsync() {
    const int reached = (co_await ResearchDetailsAsync())->RankCups;
    const List<IUnlockable> unlocked = co_await ListUnlockablesAsync();
    int count = 0;
    for (const Shared<Rank>& rank : co_await ListRanksAsync(false)) {
        if (rank->Cups > reached || rank->RenderType == RankRenderType::Track) continue;
        // A research counts as open until its id turns up among the player's unlockables.
        count += int(std::ranges::count_if(rank->Researches, [&](const Shared<Research>& research) {
            return std::ranges::none_of(unlocked, [&](const auto& one) { return one->ResearchId == research->Id; });
        }));
    }
    co_return count;
}

// Collects the reward and the unlockable in a single builder and saves them with one update, so
// neither is stored without the other. Whatever can be refused is refused before that update, and
// the player then stays as he was.
Engine::Ready<Shared<IUnlockable>> DefaultProgressService::ResearchAsync(std::string researchId) {
    const Shared<Research> research = ParamsOf(_paramsService)->Progress->FetchResearchById(researchId);
    if (!research) throw Engine::InvalidOperationException("can't find research with id " + researchId);
    const Shared<IUnlockable> item = ProgressExtensions::AsDefaultUnlockable(*research);
    const Shared<Properties> player = PlayerOf(_userService);
    Properties::Builder changed(player);
    const auto* collectable = dynamic_cast<const UnlockableCollectable*>(item.get());
    if (collectable) {
        if (!collectable->Collectable)
            throw Engine::FormatException("The research " + researchId + " names no amount: '" +
                                          research->SubjectValue + "'.");
        changed.Collectables(player->Collectables.Increase(CompositeCollectable{*collectable->Collectable}));
    }
    if (const auto* box = dynamic_cast<const UnlockableBox*>(item.get()))
        changed.OwedBox(Share(OwedBox{box->BoxId, BoxSourceType::Research}));
    if (const auto* car = dynamic_cast<const UnlockableCar*>(item.get()))
        AddCards(*player, car->CarId, ParamsOf(_paramsService)->Cars->Levels, changed);
    co_await _userService.UpdateAsync(changed.Unlockable(item).Build());
    // Not before: whoever hears of it may change the player.
    if (collectable) _analyticsService.Event(ResourceReceived(*collectable->Collectable, ResourceSourceType::Research));
    co_return item;
}

Engine::Ready<List<ResearchEffectDetails>> DefaultProgressService::ListEffectDetailsAsync(int amount) {
    const Shared<List<IResearchable>> all = co_await MilestonesAsync();
    const List<IResearchable>& milestones = *all;
    const bool isGain = amount >= 1;
    // The player's cups already include the change, so this has to be called after the new amount
    // is saved; the old amount is worked out backwards.
    const int to = CurrentCups();
    const int from = to - amount;
    const int low = std::min(from, to);
    const int high = std::max(from, to);

    List<ResearchEffectDetails> effects;
    for (std::size_t i = 0; i < milestones.size(); ++i) {
        const int start = milestones[i]->Cups;
        const bool isLast = i + 1 == milestones.size();
        if (start > high || low >= (isLast ? 0 : std::max(0, milestones[i + 1]->Cups))) continue;
        const int end = isLast ? high : milestones[i + 1]->Cups;
        const auto progressAt = [&](int cups) { return Engine::Clamp01(Share01(cups - start, end - start)); };
        // Each bar is cut to its own stretch of the road. With milestones at 0, 100 and 300, a
        // gain of 100 that ends at 150 gives a bar from 50 to 100 with progress 0.5 to 1, then one
        // from 100 to 150 with progress 0 to 0.25.
        effects.push_back(Share(ResearchEffectDetails{
            .Type = ProgressExtensions::RenderType(milestones[i].get()),
            .RankCups = start,
            .CupsFrom = isGain ? std::max(start, from) : std::min(end, from),
            .CupsTo = isGain ? std::min(end, to) : std::max(start, to),
            .ProgressFrom = progressAt(from),
            .ProgressTo = progressAt(to),
        }));
    }
    // A loss runs down the road, so the highest stretch has to play first.
    if (!isGain) std::ranges::reverse(effects);
    co_return effects;
}

}
