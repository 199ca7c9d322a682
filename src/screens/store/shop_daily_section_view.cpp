/*
 * Shows the deals of the day, each in its own cell, with a countdown to the next refresh. The
 * section has the daily UI service fill its grid from the cell template, then checks the time at
 * an interval and tells its listeners when the deals expire, upon which the shop renders anew. A
 * cell draws reward, price and state from its socket, in that order, and passes clicks on as
 * purchase attempts while the socket isn't acquired.
 */
#include "screens/store/shop_daily_section_view.h"

#include "common/assets_service.h"
#include "common/ln_extensions.h"
#include "engine/core/format.h"
#include "engine/core/text.h"
#include "engine/input/input.h"
#include "engine/scene/world.h"
#include "framework/localization_service.h"
#include "model/ads.h"
#include "model/analytics_events.h"
#include "model/box.h"
#include "model/daily.h"
#include "model/params.h"
#include "model/player.h"
#include "model/values.h"
#include "services/boxes/boxes_service.h"
#include "services/garage/car_service.h"
#include "services/progress/virtual_time_service.h"
#include "services/store/daily_service.h"

namespace Tavren::Ui {

BEHAVIOUR(DailyDefaultCell)
BEHAVIOUR(ShopDailySectionView)

using namespace Models;
namespace LnExtensions = Services::LnExtensions;

// ---- A deal

DailyDefaultCell::DailyDefaultCell() = default;
DailyDefaultCell::~DailyDefaultCell() = default;

void DailyDefaultCell::OnInjectComplete() {
    ContextButtonBehaviour::OnInjectComplete();
    // Subscribed once, while the socket may change, so the handler reads the present one at each
    // click. Before the first render there is none and a click does nothing.
    ClickListener().Subscribe(*this, [this] {
        if (_socket && !_socket->Acquired) _onTryPurchaseSubject.Emit(_socket);
    });
}

Engine::Task<> DailyDefaultCell::RenderAsync(SocketPtr socket) {
    _socket = std::move(socket);
    co_await RenderReward();
    RenderPrice();
    _lockLayout->SetActive(_socket->Acquired);
    _purchasedMark->SetActive(_socket->Acquired);
    // Has to come after RenderReward and RenderPrice, which switch these very layouts on; done
    // earlier, an acquired deal would show its price again.
    if (_socket->Acquired) {
        _costLayout->SetActive(false);
        _discountLayout->SetActive(false);
        _carLevelSlider->Object().SetActive(false);
    }
    SetInteractable(!_socket->Acquired);
    // Sent at each render of a deal paid for by watching an advertisement, not when it is taken.
    if (_socket->PriceType == PriceType::Reward)
        Context().Analytics().Event(Services::RewardedOffer(Services::DailyRewardPlacement()));
}

Engine::Task<> DailyDefaultCell::RenderReward() {
    const DailyReward& reward = *_socket->Reward;
    // Stays None for boxes and cars, and for a collectable reward that carries no collectable; the
    // latter shows no reward at all.
    const CollectableType type = reward.Type == DailyRewardType::Collectable && reward.Collectable
                                     ? reward.Collectable->Type
                                     : CollectableType::None;
    // Starts true for None, so that a box or a car doesn't bring up the layout for other kinds. Of
    // the collectables, only one that no call to show matches leaves it false.
    bool isKnown = type == CollectableType::None;
    const auto show = [&](Engine::Image& image, CollectableType own) {
        image.Object().SetActive(type == own);
        isKnown = isKnown || type == own;
    };
    using enum CollectableType;
    // All layouts are switched before the first co_await, so the cell doesn't show a former
    // reward's layout while the icons load.
    show(*_softLayout, Soft);
    show(*_hardLayout, Hard);
    show(*_nitroLayout, Nitro);
    show(*_ticketLayout, Tickets);
    show(*_simpleDiceLayout, SimpleDice);
    show(*_magicDiceLayout, MagicDice);
    show(*_keysLayout, Keys);
    _otherLayout->Object().SetActive(!isKnown);
    _collectableAmountText->Object().SetActive(type != None);
    _boxLayout->SetActive(reward.Type == DailyRewardType::Box);
    _carLayout->SetActive(reward.Type == DailyRewardType::Car);

    if (type != None) {
        _collectableAmountText->SetText(Engine::Format("x{0}", reward.Collectable->Amount));
        _titleText->SetText(LnExtensions::CollectableTitle(Context().Localization(), type));
        if (!isKnown) _otherLayout->SetSprite(co_await _assetsService->CollectableIconAsync(type));
        // Only these four get their icon loaded; the dice and the keys keep the sprite they
        // already have.
        for (const auto& [image, own] : {std::pair(_softLayout.Get(), Soft), std::pair(_hardLayout.Get(), Hard),
                                         std::pair(_nitroLayout.Get(), Nitro), std::pair(_ticketLayout.Get(), Tickets)})
            if (type == own) image->SetSprite(co_await _assetsService->IndexedCollectableIconAsync(own, 0));
    } else if (reward.Type == DailyRewardType::Box && reward.BoxId) {
        const Shared<Box> box = co_await _boxesService->FindAsync(*reward.BoxId);
        // An unknown box leaves the image and title as they were; the price is still rendered.
        if (!box) co_return;
        _boxImage->SetSprite(co_await _assetsService->BoxIconAsync(box->Type));
        _titleText->SetText(LnExtensions::BoxTitle(Context().Localization(), box->Type));
    } else if (reward.Type == DailyRewardType::Car) {
        co_await RenderCar();
    }
}

// Expects a reward with CarReward, its Car and CarPoolValue set, as it is called for car rewards
// only.
Engine::Task<> DailyDefaultCell::RenderCar() {
    // A share of its own keeps result valid through the waits below, even if _socket is replaced.
    const Shared<DailyReward> reward = _socket->Reward;
    const CarRewardResult& result = *reward->CarReward;
    const Shared<Car> car = co_await _carService->FindAsync(result.Car->Id);
    const GradeType grade = reward->CarPoolValue->GradeType.value_or(GradeType::Common);
    // A car is either new, with the label, or already owned, with its progress.
    _carNewLabel->SetActive(!result.Exists);
    _carLevelSlider->Object().SetActive(result.Exists);
    if (result.Exists) _carLevelSlider->Render(car, {.WithFullProgress = true});
    _carSurfaceView->Render(car);
    _carGradeImage->SetSprite(co_await _assetsService->GradeCardShineAsync(grade));
    _carImage->SetSprite(co_await _assetsService->CarResearchIconWithBuffAsync(car->Id));
    _titleText->SetText(co_await _carService->TitleAsync(car));
    _titleText->SetColor(co_await _assetsService->GradeTextColorAsync(grade));
    // Shows what the deal adds, not the total: from 12 to 20 reads "x8".
    _carAmountText->SetText(Engine::Format("x{0}", result.UpdatedCount - result.PreviousCount));
}

void DailyDefaultCell::RenderPrice() {
    const Lumo::ILocalizationService& texts = Context().Localization();
    const PriceType type = _socket->PriceType;
    // Only the first socket can be the gift, and only while it has no price.
    const bool isGift = _socket->Index == 0 && type == PriceType::None;
    _greenLayout->SetActive(isGift);
    _blueLayout->SetActive(!isGift);
    _costLayout->SetActive(true);
    _costAdsLayout->SetActive(type == PriceType::Reward);
    _costSoftLayout->SetActive(type == PriceType::Soft);
    _costHardLayout->SetActive(type == PriceType::Hard);
    // The gift shows the text for "free" with an exclamation mark, an advertisement the text for
    // "get" in capitals, and other deals their number, such as "500".
    _costText->SetText(isGift                      ? texts.GetString("free") + "!"
                       : type == PriceType::Reward ? Engine::ToUpper(texts.GetString("get"))
                                                   : std::to_string(_socket->PriceValue));
    // The factor is a fraction: 0.25 reads as minus 25 percent, and 0 hides the label.
    _discountLayout->SetActive(_socket->ProfitFactor > 0.0f);
    _discountText->SetText(Engine::Format("-{0:P0}", _socket->ProfitFactor));
}

// ---- All of them

ShopDailySectionView::ShopDailySectionView() = default;
ShopDailySectionView::~ShopDailySectionView() = default;

void ShopDailySectionView::OnInjectComplete() {
    _hintButton->ClickListener().Subscribe(*this, [this] {
        _hintView->Render();
        // Watches each frame only while the hint is up; OnCloseTipHandler ends the watch itself at
        // the first key or touch anywhere.
        _tipWatch = Engine::EveryFrame().Subscribe(*this, &ShopDailySectionView::OnCloseTipHandler);
    });
}

void ShopDailySectionView::OnCloseTipHandler() {
    if (!Engine::Input::AnyKeyWentDown() && Engine::Input::TouchCount() == 0) return;
    _hintView->Hide();
    _tipWatch.Clear();
}

// The tag and the products passed in are ignored, since the deals come from the daily service. It
// marks itself as not empty for the same reason, or the shop would destroy it.
Engine::Task<> ShopDailySectionView::RenderAsync(TagType, List<Product>, std::string title) {
    _type = TagType::Daily;
    _isEmpty = false;
    const Lumo::ILocalizationService& texts = Context().Localization();
    // Divided by 3600.0 and not 3600, so parts of an hour survive: 86400 seconds give 24, and 5400
    // give 1.5.
    const double hours = ParamsOf(Context().Params())->Values->Default->ShopDailyRefreshSeconds / 3600.0;
    _titleText->SetText(title);
    _hintText->SetText(Engine::Format(texts.GetString("shop_daily_hint"), hours));
    co_await _dailyUiService->RenderAsync(Engine::Ref<Engine::SceneObject>(_gridTransform.Get()),
                                          _cellTemplate.Source());
    // Started after the cells are there, and bound to this view. Each call would add another
    // timer, so a copy is meant to be rendered once, as the shop does.
    Engine::Every(DefaultInterval, [this] { OnIntervalLoop(); }, true).Until(*this);
}

void ShopDailySectionView::OnIntervalLoop() {
    const Engine::Duration left = _dailyService->NextRefreshAt() - _timeService->Current();
    // Emits again at each tick until the section is replaced, since the time left stays at or
    // below zero until NextRefreshAt moves on.
    if (left <= Engine::Duration())
        _onExpireSubject.Emit(nullptr);
    else
        _timerText->SetText(_timeService->ExtendedFormat(left));
}

}
