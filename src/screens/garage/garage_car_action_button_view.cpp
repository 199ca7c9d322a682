/*
 * Draws the button in one of three states of the selected car and sends that car out when tapped.
 * RenderAsync runs on user updates, asks the car service for the car and its next level, and
 * derives everything from whether that level exists and whether there are enough cards. It also
 * leaves _isLevelMaximum behind for OnButtonClick, which is the only thing a tap checks.
 */
#include "screens/garage/garage_car_action_button_view.h"

#include "common/amount_color.h"
#include "engine/core/text.h"
#include "framework/localization_service.h"
#include "framework/user_service.h"
#include "model/car.h"
#include "model/player.h"
#include "model/properties.h"
#include "services/garage/car_service.h"

namespace Tavren::Ui {

BEHAVIOUR(GarageCarActionButtonView)

using Engine::Color;
using Engine::ToUpper;
using namespace Models;

namespace {
constexpr float SmallFontSize = 54.0f;
constexpr float MediumFontSize = 64.0f;
}

GarageCarActionButtonView::GarageCarActionButtonView() = default;
GarageCarActionButtonView::~GarageCarActionButtonView() = default;

void GarageCarActionButtonView::OnInjectComplete() {
    ContextButtonBehaviour::OnInjectComplete();
    Context().User().UpdateListener().Subscribe(*this, &GarageCarActionButtonView::Render);
}

// The screen that it opens is answer enough.
Engine::Task<> GarageCarActionButtonView::OnButtonClick() {
    if (_isLevelMaximum) co_return;
    _onActionSubject.Emit(co_await _carService->SelectedAsync());
}

Engine::Task<> GarageCarActionButtonView::RenderAsync() {
    const Shared<Car> car = co_await _carService->SelectedAsync();
    const Shared<CarLevel> next = (co_await _carService->DescribeLevelAsync(car))->Next;
    // With 7 cards of 10 required this is false and _infoView shows; with 10 it is true and
    // _availableView shows. Without a next level only _unavailableView does.
    const bool isReady = next && car->Count >= next->RequiresCount;
    _isLevelMaximum = !next;

    _availableView->SetActive(isReady);
    _infoView->SetActive(next && !isReady);
    _unavailableView->SetActive(!next);
    _valueView->Object().SetActive(isReady);
    _buttonText->Object().SetActive(isReady || !next);
    _buttonText->SetMaxFontSize(isReady ? SmallFontSize : MediumFontSize);
    const Lumo::ILocalizationService& texts = Context().Localization();
    _buttonText->SetText(ToUpper(texts.GetString(next ? "level_up" : "max_level")));
    // Past this point next is surely set, which the lines below need to read its cost.
    if (!isReady) co_return;

    const int price = next->LevelUpSoftCost;
    const bool isEnough = PlayerOf(Context().User())->Collectables.Enough(CarExtensions::Cost(*next));
    _valueText->SetText(price == 0 ? ToUpper(texts.GetString("free")) : std::to_string(price));
    _valueText->SetColor(AmountColor(isEnough));
    _valueView->SetColor(isEnough ? _enoughGround : _missingGround);
}

}
