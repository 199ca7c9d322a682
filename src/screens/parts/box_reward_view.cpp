/*
 * Fills the panels that show what a box may hold. Render starts RenderAsync, which looks up the
 * pool of each step and then fills collectables, car cards and metascore cards in turn, while the
 * league bonus loads on its own. The active state that the Fill methods give their panels decides
 * at the end whether the loot rates button and the whole view are shown. OnInjectComplete has to
 * run first, as the bonus text uses the strings it caches.
 */
#include "screens/parts/box_reward_view.h"

#include <algorithm>
#include <map>

#include "engine/core/format.h"
#include "engine/core/text.h"
#include "framework/localization_service.h"
#include "framework/utils/math_utils.h"
#include "model/box.h"
#include "model/find_by.h"
#include "model/hub.h"
#include "model/params.h"
#include "model/player.h"
#include "model/progress.h"
#include "model/values.h"
#include "screens/parts/box_loot_rates_overlay.h"
#include "services/progress/progress_service.h"

namespace Tavren::Ui {

BEHAVIOUR(BoxRewardView)

using namespace Models;
using Engine::Task;

BoxRewardView::BoxRewardView() = default;
BoxRewardView::~BoxRewardView() = default;

void BoxRewardView::OnInjectComplete() {
    const Lumo::ILocalizationService& texts = Context().Localization();
    _bonusStr = Engine::ToUpper(texts.GetString("league_card_bonus"));
    _percentStr = texts.GetString("%");
}

void BoxRewardView::Render(Shared<Box> box) {
    Engine::Start(RenderAsync(std::move(box)));
}

Task<> BoxRewardView::RenderAsync(Shared<Box> box) {
    const bool isShopOpen = co_await _progressService->HasUnlockedTab(TabType::Shop);
    // The lambda holds its own copy of the box handle, because this coroutine's parameter is gone
    // by the time of a click.
    _lootRatesClick =
        _showLootRatesOverlayButton->ClickListener().Subscribe(*this, [this, box] { return OnLootRatesClick(box); });
    // Not awaited, so a slow league icon does not hold up the cards.
    Engine::Start(FillLeagueBonus(box));

    List<BoxStepsPool> pools;
    const List<BoxStepsPool>& all = ParamsOf(Context().Params())->Boxes->Pools;
    for (const std::string& id : box->Steps) {
        // A step id that occurs twice adds its pool twice, so its cards count twice in the sums
        // below.
        const auto pool = FindBy(all, &BoxStepsPool::Id, id);
        if (!pool) throw Engine::InvalidOperationException("There is no pool with the id '" + id + "'.");
        // Pools with a Reward are left out of both card sums.
        if (!pool->Reward) pools.push_back(pool);
    }
    const Shared<League> league = co_await _progressService->CurrentLeagueAsync();
    FillCollectables(*box, *league);
    FillCarCards(pools, *league);
    FillMetascoreCards(pools);
    // Reads what the Fill calls have just set, so it must come after them.
    const bool hasCards = _carCardsPanel->ActiveSelf() || _metascoreCardsPanel->ActiveSelf();
    _showLootRatesOverlayButton->Object().SetActive(isShopOpen && hasCards);
    if (!hasCards && !_collectablesPanel->ActiveSelf()) Object().SetActive(false);
}

Task<> BoxRewardView::FillLeagueBonus(Shared<Box> box) {
    // Hidden before the first await, so that the bonus of an earlier box does not stay visible
    // while the league loads. Surface and hunt boxes leave it hidden.
    _leagueBonusPanel->SetActive(false);
    if (BoxTypeExtensions::AnySurface(box->Type) || BoxTypeExtensions::AnyHunt(box->Type)) co_return;
    const Shared<League> league = co_await _progressService->CurrentLeagueAsync();
    // Rounding matters here: 1.15f - 1.0f is slightly below 0.15, and the product just under 15
    // still becomes 15, where a cast would give 14.
    const int bonus = Utils::MathUtils::RoundToInt((league->CardsFactor - 1.0f) * 100.0f);
    _leagueBonusPanel->SetActive(bonus > 0);
    _leagueBonusText->SetText(Engine::Format(_bonusStr, bonus, _percentStr));
    _leagueIconImage->SetSprite(co_await _assetsService->LeagueResearchAsync(league->Type, league->Level));
}

CollectableRewardCellBehaviour& BoxRewardView::GetCollectableView(CollectableType type) const {
    switch (type) {
        case CollectableType::Soft:
            return *_softCollectable;
        case CollectableType::Hard:
            return *_hardCollectable;
        case CollectableType::Nitro:
            return *_nitroCollectable;
        default:
            // A type without a cell stops the rendering instead of being dropped in silence.
            throw Engine::ArgumentOutOfRangeException("type");
    }
}

void BoxRewardView::FillCollectables(const Box& box, const League& league) {
    _collectablesPanel->SetActive(!box.Collectables.empty());
    // All three go dark first, since the loop below only turns cells on.
    for (const auto* cell : {&_softCollectable, &_hardCollectable, &_nitroCollectable})
        (*cell)->Object().SetActive(false);
    for (const BoxCollectable& range : box.Collectables) {
        CollectableRewardCellBehaviour& cell = GetCollectableView(range.Type);
        cell.Object().SetActive(true);
        cell.Render({range.Type, LeagueExtensions::WithBonus(range.Max, league.SoftFactor)});
    }
}

void BoxRewardView::FillCarCards(const List<BoxStepsPool>& pools, const League& league) {
    std::map<GradeType, int> most;
    // The league bonus goes on each count before it is added, not on the total.
    for (const Shared<BoxStepsPool>& pool : pools)
        for (const auto& [grade, count] : BoxStepsPoolExtensions::GetGrades(*pool))
            most[grade] += LeagueExtensions::WithBonus(count, league.CardsFactor);
    _carCardsPanel->SetActive(!most.empty());
    if (most.empty()) return;
    const std::pair<GradeType, CarCardCellView*> cells[] = {
        {GradeType::Common, _commonCarCardRewardCellBehaviour.Get()},
        {GradeType::Rare, _rareCarCardRewardCellBehaviour.Get()},
        {GradeType::Epic, _epicCarCardRewardCellBehaviour.Get()},
        {GradeType::Legendary, _legendaryCarCardRewardCellBehaviour.Get()}};
    for (const auto& [grade, cell] : cells) {
        cell->Object().SetActive(most.contains(grade));
        // Hidden cells are rendered too, with 0.
        cell->Render(grade, most.contains(grade) ? most[grade] : 0);
    }
}

void BoxRewardView::FillMetascoreCards(const List<BoxStepsPool>& pools) {
    const Shared<BaseValuesWrapper> values = ParamsOf(Context().Params())->Values->Default;
    std::map<GradeType, int> most;
    // Each value's own Max picks the grade, and the sum is not graded again. If two values of 10
    // both count as Common, the Common cell shows 20, even if a single 20 would rank higher. No
    // league bonus is added here.
    for (const Shared<BoxStepsPool>& pool : pools)
        for (const BoxPoolValue& value : BoxStepsPoolExtensions::GetMetascoreGrades(*pool))
            most[ValuesExtensions::SurfaceGradeByCount(*values, value.Max)] += value.Max;
    _metascoreCardsPanel->SetActive(!most.empty());
    const std::pair<GradeType, MetascoreCardCellView*> cells[] = {
        {GradeType::Common, _commonMetascoreCardRewardCellBehaviour.Get()},
        {GradeType::Rare, _rareMetascoreCardRewardCellBehaviour.Get()},
        {GradeType::Epic, _epicMetascoreCardRewardCellBehaviour.Get()},
        {GradeType::Legendary, _legendaryMetascoreCardRewardCellBehaviour.Get()}};
    for (const auto& [grade, cell] : cells) {
        cell->Object().SetActive(most.contains(grade));
        if (most.contains(grade)) cell->Render(grade, false, most[grade]);
    }
}

Task<> BoxRewardView::OnLootRatesClick(Shared<Box> box) {
    co_await Context().Ui().OpenOverlayAsync<BoxLootRatesOverlay>(Share(BoxLootRatesContext{box}));
}

}
