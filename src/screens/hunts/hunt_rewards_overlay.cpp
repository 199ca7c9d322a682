/*
 * Reveals the rewards of a hunt box one cell at a time, highest grade or type first within each
 * kind. RenderAsync hides the texts, sorts copies of the three lists, then awaits RenderView for
 * each cell: surfaces, cars, collectables. A congratulation follows if the player's hunt has its
 * idol found, and the close button works again only at the end.
 */
#include "screens/hunts/hunt_rewards_overlay.h"

#include <algorithm>

#include "engine/scene/template.h"
#include "framework/utils/game_object_extensions.h"
#include "model/hunt.h"
#include "model/params.h"
#include "model/player.h"
#include "model/properties.h"
#include "model/values.h"
#include "services/garage/car_service.h"

namespace Tavren::Ui {

BEHAVIOUR(HuntRewardsOverlay)

using namespace Models;
using namespace Utils::GameObjectExtensions;
using Engine::Task;
using Services::AudioTrackType;

HuntRewardsOverlay::HuntRewardsOverlay() = default;
HuntRewardsOverlay::~HuntRewardsOverlay() = default;

Task<> HuntRewardsOverlay::RenderAsync(Shared<HuntRewardsContext> args) {
    const Shared<HuntIndex> hunt = PlayerOf(Context().User())->HuntIndex;
    const bool isIdolFound = hunt && HuntExtensions::IsIdolFound(*hunt);
    _closeButton->SetInteractable(false);
    for (Engine::SceneObject* hidden :
         {&_tapText->Object(), _congratsBoxLayout.Get(), &_congratsTitleText->Object(), &_congratsNotesText->Object()})
        hidden->SetActive(false);

    // A copy, so sorting leaves the caller's list as it was. The sort is stable and descending:
    // grades 1, 3, 3 become 3, 3, 1, with the two 3s in their old order.
    List<BoxSurfaceRewardResult> surfaces = args->Surfaces;
    std::ranges::stable_sort(surfaces, std::greater(), [&](const Shared<BoxSurfaceRewardResult>& surface) {
        return ValuesExtensions::SurfaceGradeByCount(*ParamsOf(Context().Params())->Values->Default, surface->Value);
    });
    // Grading a car needs an await, which a sort projection cannot do, so the grades are fetched
    // first and kept beside the cars.
    std::vector<std::pair<GradeType, Shared<CarRewardResult>>> cars;
    for (const Shared<CarRewardResult>& car : args->Cars)
        cars.emplace_back(co_await _carService->GradeAsync(car->Car), car);
    std::ranges::stable_sort(cars, std::greater(), [](const auto& car) { return car.first; });
    std::vector<Collectable> collectables = args->Collectables;
    std::ranges::stable_sort(collectables, std::greater(), &Collectable::Type);

    // The total is set before the first cell appears; 2 surfaces, 1 car and 3 collectables give 6.
    _rewardsParent->SetPlaces(surfaces.size() + cars.size() + collectables.size());
    for (const Shared<BoxSurfaceRewardResult>& surface : surfaces)
        co_await RenderView(_metascoreView, surface);
    for (const auto& [grade, car] : cars)
        co_await RenderView(_carView, car);
    for (const Collectable& collectable : collectables)
        co_await RenderView(_collectableView, collectable);

    if (isIdolFound) {
        _audioTrackService->Play(AudioTrackType::LuckyRideRewardsCount);
        _congratsTitleText->Object().SetActive(true);
        _congratsNotesText->Object().SetActive(true);
        co_await ShowBounceAsync(_congratsBoxLayout);
    }
    co_await ShowBounceAsync(_tapText);
    LoopBounce(_tapText);
    _closeButton->SetInteractable(true);
}

template <class TView, class TReward>
Task<> HuntRewardsOverlay::RenderView(Engine::TemplateField<TView>& view, TReward reward) {
    const Engine::Ref<TView> cell = view.Copy(&_rewardsParent->Object());
    cell->Render(reward);
    // The exchange returns the old value, so the first cell gets the Appear track and those after
    // it the Count track.
    _audioTrackService->Play(std::exchange(_isFirst, false) ? AudioTrackType::LuckyRideRewardsAppear
                                                            : AudioTrackType::LuckyRideRewardsCount);
    co_await ShowBounceAsync(cell, CellDuration);
}

}
