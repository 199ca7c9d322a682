/*
 * Works out which rewards a hunt step can still give and lists them as rows. RenderAsync picks a
 * route by hunt type: one reads the unopened boxes of the player's hunt, the other the pools of
 * the idol's box. Both deliver loose values and currencies to RenderItemsAsync, which adds up
 * equal ones, sorts them and copies a row from the template for each.
 */
#include "screens/hunts/hunt_contents_view.h"

#include <algorithm>

#include "common/assets_service.h"
#include "engine/core/format.h"
#include "engine/scene/template.h"
#include "framework/localization_service.h"
#include "framework/utils/transform_extensions.h"
#include "model/find_by.h"
#include "model/params.h"
#include "model/player.h"
#include "model/progress.h"
#include "model/properties.h"
#include "model/values.h"
#include "services/garage/car_service.h"
#include "services/hunts/hunt_service.h"
#include "services/progress/progress_service.h"

namespace Tavren::Ui {

BEHAVIOUR(HuntBackgroundView)
BEHAVIOUR(HuntContentsItemView)
BEHAVIOUR(HuntContentsView)

using namespace Models;
using Engine::Task;

// ---- An item

void HuntContentsItemView::Show(const Engine::Image& shown, int count) {
    // Compares addresses, so the argument has to be one of these three fields' own images; the
    // other two are switched off.
    for (const auto* image : {&_collectableImage, &_cardsImage, &_shieldImage})
        (*image)->Object().SetActive(image->Get() == &shown);
    _contText->SetText(Engine::Format("x{0}", count));
}

Task<> HuntContentsItemView::RenderCollectables(CollectableType type, int count) {
    Show(*_collectableImage, count);
    _collectableImage->SetSprite(co_await _assetsService->CollectableIconAsync(type));
}

Task<> HuntContentsItemView::RenderCardAsync(std::optional<GradeType> grade, int count) {
    Show(*_cardsImage, count);
    _cardsImage->SetSprite(co_await _assetsService->GradeCarCardAsync(grade));
}

Task<> HuntContentsItemView::RenderSurfaceAsync(SurfaceType surface, std::optional<GradeType> grade, int count) {
    Show(*_shieldImage, count);
    // Without a grade the count is shown, but both sprites stay as they were.
    if (!grade) co_return;
    _shieldImage->SetSprite(co_await _assetsService->PilotMetaScoreShieldIcon(*grade, false));
    _surfaceImage->SetSprite(co_await _assetsService->PilotMetaScoreSurfaceIcon(surface, *grade, false));
}

// ---- All of them

void HuntContentsView::OnInjectComplete() {
    // Kept for later renders, which fill in the number of rows.
    _itemsFmt = Context().Localization().GetString("hunt_contents.items");
}

Task<> HuntContentsView::RenderAsync() {
    switch (ParamsOf(Context().Params())->Hunts->Settings->Type) {
        case HuntType::Keys:
            return RenderKeysAsync();
        case HuntType::Idols:
            return RenderIdolsAsync();
    }
    throw Engine::ArgumentOutOfRangeException("Type");
}

GradeType HuntContentsView::SurfaceGrade(int count) {
    return ValuesExtensions::SurfaceGradeByCount(*ParamsOf(Context().Params())->Values->Default, count);
}

Task<HuntContentsView::Value> HuntContentsView::ValueOfAsync(Shared<BoxRewardResult> reward) {
    if (reward->Surface)
        co_return Value{BoxRewardType::AnySurface, SurfaceGrade(reward->Surface->Value), reward->Surface->Value};
    // The amount is the gain in cards: an updated count of 12 after a previous 5 gives 7. A reward
    // with a surface never gets here.
    if (reward->Car)
        co_return Value{BoxRewardType::Car, co_await _carService->GradeAsync(reward->Car->Car),
                        reward->Car->UpdatedCount - reward->Car->PreviousCount};
    co_return Value{BoxRewardType::Car, GradeType::Common, 0};
}

Task<> HuntContentsView::RenderKeysAsync() {
    const Shared<HuntIndex> hunt = PlayerOf(Context().User())->HuntIndex;
    std::vector<Value> values;
    CompositeCollectable collectables;
    // Without a hunt the list is empty, so the loop body may dereference the hunt freely.
    for (const Shared<HuntSocket>& socket : hunt ? hunt->Sockets : List<HuntSocket>()) {
        if (HuntExtensions::IsOpened(*hunt, socket->Id)) continue;
        collectables = collectables.Increase(socket->Result->Collectables);
        // A step counts once: by its reward if that is settled, otherwise by its first choice,
        // which is also what the player gets by leaving the choice.
        for (const Shared<BoxRewardStepResult>& step : socket->Result->Steps) {
            if (step->Reward)
                values.push_back(co_await ValueOfAsync(step->Reward));
            else if (!step->Choices.empty())
                values.push_back(co_await ValueOfAsync(step->Choices.front()));
        }
    }
    co_await RenderItemsAsync("hunt_contents.keys_title", std::move(values), std::move(collectables));
}

Task<> HuntContentsView::RenderIdolsAsync() {
    const Shared<Box> idol = co_await _huntService->IdolBoxAsync();
    const List<BoxStepsPool>& pools = ParamsOf(Context().Params())->Boxes->Pools;
    const Shared<League> league = co_await _progressService->CurrentLeagueAsync();
    std::vector<Value> values;
    // Goes by steps, not pools: a pool named by two steps is counted twice, and the sums below add
    // both up.
    for (const std::string& id : idol->Steps) {
        const auto pool = FindBy(pools, &BoxStepsPool::Id, id);
        if (!pool) throw Engine::InvalidOperationException("There is no pool '" + id + "'.");
        // Pools with a fixed reward are left out of the list.
        if (pool->Reward) continue;
        // Takes the upper bound of each value. Cards get the league's bonus before they are
        // summed; surface points do not, and their grade follows from that same bound.
        for (const BoxPoolValue& value : pool->Values())
            values.push_back(value.CarValue ? Value{value.Type, value.CarValue->GradeType,
                                                    LeagueExtensions::WithBonus(value.Max, league->CardsFactor)}
                                            : Value{value.Type, SurfaceGrade(value.Max), value.Max});
    }
    CompositeCollectable collectables;
    // The soft factor is applied to whatever type the box holds.
    for (const BoxCollectable& one : idol->Collectables)
        collectables = collectables.Increase(one.Type, LeagueExtensions::WithBonus(one.Max, league->SoftFactor));
    co_await RenderItemsAsync("hunt_contents.idols_title", std::move(values), std::move(collectables));
}

// Skill points, then cards, the best of each first; then currencies.
Task<> HuntContentsView::RenderItemsAsync(std::string title, std::vector<Value> values,
                                          CompositeCollectable collectables) {
    // One row per pair of kind and grade: Common cards of 3 and 4 become a single row of 7. Grades
    // are part of the key, so the same kind can fill several rows.
    std::vector<Value> sums;
    for (const Value& value : values) {
        if (value.Kind == BoxRewardType::None) continue;
        const auto same = std::ranges::find_if(
            sums, [&](const Value& sum) { return sum.Kind == value.Kind && sum.Grade == value.Grade; });
        if (same == sums.end())
            sums.push_back(value);
        else
            same->Count += value.Count;
    }
    // True sorts above false here, so kinds other than cars lead, and a missing grade comes last
    // within its group. Being stable, the sort keeps equal grades of different surfaces in the
    // order they were found.
    std::ranges::stable_sort(sums, std::greater(),
                             [](const Value& sum) { return std::pair(sum.Kind != BoxRewardType::Car, sum.Grade); });
    std::vector<Collectable> currencies(collectables.begin(), collectables.end());
    std::ranges::sort(currencies, std::greater(), &Collectable::Type);

    _titleText->SetText(Context().Localization().GetString(title));
    // Counts rows, not amounts: 3 sums and 2 currencies give 5.
    _itemsText->SetText(Engine::Format(_itemsFmt, sums.size() + currencies.size()));
    // Rows of the previous render have to go first, or the new ones would be added below them.
    Utils::TransformExtensions::Clear(_parent.Get());
    // Rows are awaited one after another, which keeps them in the sorted order.
    for (const Value& sum : sums) {
        const Engine::Ref<HuntContentsItemView> item = _itemTemplate.Copy(_parent.Get());
        if (sum.Kind == BoxRewardType::Car)
            co_await item->RenderCardAsync(sum.Grade, sum.Count);
        else
            co_await item->RenderSurfaceAsync(BoxRewardTypeExtensions::AsSurfaceType(sum.Kind), sum.Grade, sum.Count);
    }
    for (const Collectable& currency : currencies)
        co_await _itemTemplate.Copy(_parent.Get())->RenderCollectables(currency.Type, currency.Amount);
}

}
