#include "screens/garage/car_level_up_overlay.h"

#include <algorithm>

#include "common/amount_color.h"
#include "engine/core/format.h"
#include "engine/scene/world.h"
#include "framework/localization_service.h"
#include "framework/params_service.h"
#include "framework/user_service.h"
#include "model/event.h"
#include "model/hub.h"
#include "model/offers.h"
#include "model/params.h"
#include "model/player.h"
#include "model/properties.h"
#include "model/tutorial.h"
#include "model/values.h"
#include "screens/buying/buy_product.h"
#include "screens/buying/not_enough_soft_overlay.h"
#include "screens/rewards/car_level_up_result_overlay.h"
#include "services/events/events_service.h"
#include "services/garage/car_service.h"
#include "services/progress/progress_service.h"
#include "services/store/offers_service.h"
#include "services/store/store_apply_service.h"

namespace Tavren::Ui {

BEHAVIOUR(CarLevelUpOverlay)

using Engine::Color;
using namespace Models;

namespace {
constexpr double NotEnoughCardsHintTime = 2.0;  // seconds
}

CarLevelUpOverlay::CarLevelUpOverlay() = default;
CarLevelUpOverlay::~CarLevelUpOverlay() = default;

void CarLevelUpOverlay::OnInjectComplete() {
    _levelUpButton->ClickListener().Subscribe(*this, &CarLevelUpOverlay::OnLevelUpClick);
    _notEnoughCardsButton->ClickListener().Subscribe(*this, &CarLevelUpOverlay::OnNotEnoughCardsClick);
    _lockedActionButton->ClickListener().Subscribe(*this, [this] { return CloseAndTell(_onGoToShopSubject); });
    _eventButton->ClickListener().Subscribe(*this, [this] { return CloseAndTell(_onGoToEventsSubject); });
}

bool CarLevelUpOverlay::NeedsCollectablesAbove(const std::vector<Lumo::IUiService::OverlayRef>& others) const {
    return others.empty() ||
           (others.size() == 1 && dynamic_cast<const Services::ILendsCollectables*>(others[0].Pointer()));
}

Engine::Task<> CarLevelUpOverlay::RenderAsync(Shared<CarLevelUpContext> args) {
    const Shared<Car> car = args->Car;
    const TutorialType tutorial = ParamsOf(Context().Params())->Values->Default->TutorialType;
    const Shared<CarLevel> next = (co_await _carService->DescribeLevelAsync(car))->Next;
    _lastRenderArgs = args;
    for (Engine::SceneObject* form : _formsLayout->Children())
        form->SetActive(false);
    _titleText->SetText(co_await _carService->TitleAsync(car));
    _carInfo->Render(car);
    _carViewBehaviour->Render(car, {.ShowLevelProgress = true});
    co_await _levelUpInfo->RenderAsync(car, args->IsLocked);

    const Shared<EventSocket> socket = co_await _eventsService->FindTutorialSocketAsync();
    if (socket && tutorial == TutorialType::Smart && car->Id == TutorialCarId)
        co_await RenderEvent(socket);
    else if (args->OnlyInfo)
        _carViewBehaviour->Lock(args->IsLocked);
    else if (args->IsLocked)
        co_await RenderLocked();
    else if (next && car->Count < next->RequiresCount)
        RenderNotEnoughCards(*next);
    else
        co_await RenderUpgrade(next);
    if (std::ranges::none_of(_formsLayout->Children(), &Engine::SceneObject::ActiveSelf))
        _content->SetSize(_content->Size() - Engine::Vector2{0.0f, _formsLayout->Size().Y});
}

Engine::Task<> CarLevelUpOverlay::RenderEvent(Shared<EventSocket> socket) {
    const Shared<Event> event = co_await _eventsService->FindAsync(socket);
    const Lumo::ILocalizationService& texts = Context().Localization();
    _eventNotesText->SetText(
        Engine::Format(texts.GetString("go_to_events.notes"), texts.GetString(EventExtensions::TitleKey(*event))));
    _eventLayout->SetActive(true);
    _carViewBehaviour->Lock(true);
}

Engine::Task<> CarLevelUpOverlay::RenderLocked() {
    const bool isShopOpen = co_await _progressService->HasUnlockedTab(TabType::Shop);
    _lockedLayout->SetActive(isShopOpen);
    _carViewBehaviour->Lock(isShopOpen);
    co_await RenderOffer();
}

// Somebody may sell this very car.
Engine::Task<> CarLevelUpOverlay::RenderOffer() {
    const auto offer = co_await _offersService->FetchDynamicAsync(_lastRenderArgs->Car);
    if (!offer) co_return;
    offer->Object().SetParent(_offerLayoutParent.Get(), false);
    offer->PurchaseListener().Subscribe(*this, &CarLevelUpOverlay::ApplyPurchase);
    _lockedLayout->SetActive(false);
    _offerLayoutParent->SetActive(true);
    const float more = _offerLayoutParent->Size().Y - _formsLayout->Size().Y;
    _content->SetSize(_content->Size() + Engine::Vector2{0.0f, more});
}

Engine::Task<> CarLevelUpOverlay::ApplyPurchase(Shared<Product> product) {
    if (co_await BuyAsync(Context(), *_applyService, product)) co_await CloseAsync();
}

void CarLevelUpOverlay::RenderNotEnoughCards(const CarLevel& next) {
    _notEnoughCardsCurrencyText->SetText(std::to_string(next.LevelUpSoftCost));
    _notEnoughCardsLayout->SetActive(true);
}

Engine::Task<> CarLevelUpOverlay::RenderUpgrade(CarLevelPtr next) {
    if (!next) throw Engine::InvalidOperationException("The car has no further level.");
    _upgradeLayout->SetActive(true);
    const bool isEnough = co_await _carService->LevelUpAvailableAsync(_lastRenderArgs->Car);
    _levelUpButtonText->SetText(std::to_string(next->LevelUpSoftCost));
    _levelUpButtonText->SetColor(AmountColor(isEnough));
    _levelUpPrice->SetColor(isEnough ? _enoughGround : _missingGround);
}

Engine::Task<> CarLevelUpOverlay::OnLevelUpClick() {
    if (!_lastRenderArgs) co_return;
    if (co_await _carService->LevelUpAvailableAsync(_lastRenderArgs->Car))
        co_await LevelUpAndClose();
    else
        co_await OpenNoMoneyOverlay();
}

Engine::Task<> CarLevelUpOverlay::LevelUpAndClose() {
    // Once: this screen goes with it.
    if (!_levelingUp.Begin()) co_return;
    Engine::Start(LevelUpCar());
    co_await CloseAsync();
}

Engine::Task<> CarLevelUpOverlay::LevelUpCar() {
    const Shared<Car> car = _lastRenderArgs->Car;
    const Shared<CarLevelDetails> levels = co_await _carService->DescribeLevelAsync(car);
    const Shared<CarLevelUpResult> result = co_await _carService->LevelUpAsync(car->Id);
    _onLevelUpSubject.Emit({});
    const auto overlay = co_await Context().Ui().OpenOverlayAsync<CarLevelUpResultOverlay>(
        Share(CarLevelUpResultContext{.Car = car, .Level = levels, .Result = result}));
    co_await overlay->ClosedAsync();
    _onLevelUpClosedSubject.Emit({});
}

Engine::Task<> CarLevelUpOverlay::OpenNoMoneyOverlay() {
    const Shared<CarLevelDetails> levels = co_await _carService->DescribeLevelAsync(_lastRenderArgs->Car);
    const int missing =
        PlayerOf(Context().User())->Collectables.Diff(CarExtensions::Cost(*levels->Next), CollectableType::Soft);
    const auto overlay =
        co_await Context().Ui().OpenOverlayAsync<NotEnoughSoftOverlay>(Share(NotEnoughContext{missing}));
    const auto retry = [this]() -> Engine::Task<> {
        if (co_await _carService->LevelUpAvailableAsync(_lastRenderArgs->Car)) co_await LevelUpAndClose();
    };
    overlay->ActionClickListener().Subscribe(*this, retry);
    overlay->AdRewardReceivedListener().Subscribe(*this, retry);
}

Engine::Task<> CarLevelUpOverlay::OnNotEnoughCardsClick() {
    _notEnoughCardsHintLayout->SetActive(true);
    _notEnoughCardsButton->SetInteractable(false);
    co_await Engine::Delay(NotEnoughCardsHintTime);
    _notEnoughCardsButton->SetInteractable(true);
    _notEnoughCardsHintLayout->SetActive(false);
}

Engine::Task<> CarLevelUpOverlay::CloseAndTell(Engine::Subject<Engine::Unit>& subject) {
    co_await CloseAsync();
    subject.Emit({});
}

}
