#include "screens/garage/car_view_behaviour.h"

#include "common/assets_service.h"
#include "engine/core/text.h"
#include "framework/localization_service.h"
#include "model/car.h"
#include "services/garage/car_service.h"

namespace Tavren::Ui {

BEHAVIOUR(CarViewBehaviour)

using Engine::ToUpper;
using namespace Models;

namespace {
constexpr float RotateDuration = 0.15f;  // seconds
}

CarViewBehaviour::CarViewBehaviour() = default;
CarViewBehaviour::~CarViewBehaviour() = default;

void CarViewBehaviour::OnInjectComplete() {
    ContextButtonBehaviour::OnInjectComplete();
    ActionButton().ClickListener().Subscribe(*this,
                                             [this] { (_isLocked ? _onLockedSubject : _onActionSubject).Emit(_car); });
}

void CarViewBehaviour::Render(Shared<Models::Car> car, CarViewOptions options) {
    Engine::Start(RenderAsync(std::move(car), options));
}

Engine::Task<> CarViewBehaviour::RenderAsync(Shared<Models::Car> car, CarViewOptions options) {
    const Shared<CarLevelDetails> levels = co_await _carService->DescribeLevelAsync(car);
    const GradeType grade = levels->Current->GradeType;
    const bool hasNext = levels->Next != nullptr;

    _car = car;
    Object().Get<Engine::Button>()->SetInteractable(true);
    const Lumo::ILocalizationService& texts = Context().Localization();
    const std::string level = std::to_string(car->Level);
    _titleText->SetText((hasNext ? texts.GetString("level") : ToUpper(texts.GetString("max_level"))) + " " + level);
    _levelNumberText->SetText(level);
    _carIcon->SetSprite(co_await _assetsService->CarResearchIconWithBuffAsync(car->Id));
    _carGradeIcon->SetSprite(co_await _assetsService->GradeCardAsync(grade));
    _lockedOverlayImage->SetColor(co_await _assetsService->GradeLockedColorAsync(grade));
    _carSurfaceView->Render(car);

    _frameSelected->SetActive(false);
    if (_availableLayout) _availableLayout->SetActive(false);
    const bool showsCards = options.ShowLevelProgress && hasNext;
    _titleText->Object().SetActive(!showsCards);
    _levelNumberText->Object().SetActive(showsCards);
    _levelSlider->Object().SetActive(showsCards);
    if (!options.ShowLevelProgress && options.ShowOnlyLevelUpIndicator)
        _upgradeArrowObject->SetActive(hasNext && car->Count >= levels->Next->RequiresCount);
    SetNewBadge(options.IsNew);
    _recommendedView->SetActive(options.IsRecommended);
    _levelSlider->Render(car,
                         {.WithIndicator = !options.ShowLevelProgress, .WithFullProgress = options.ShowLevelProgress});
    Lock(options.IsLocked);
}

void CarViewBehaviour::Lock(bool isLocked) {
    _lockedView->SetActive(isLocked);
    if (isLocked) {
        _titleText->Object().SetActive(false);
        _levelNumberText->Object().SetActive(false);
        _levelSlider->Object().SetActive(false);
    }
    _isLocked = isLocked;
}

void CarViewBehaviour::RenderAvailable(bool isAvailable) {
    if (!_availableLayout || !_rootLayout) return;
    _availableLayout->SetActive(isAvailable);
    _tweener.Kill();
    _rootLayout->SetLocalAngles({});
    if (!isAvailable) return;
    _rootLayout->SetLocalAngles({0.0f, 0.0f, -1.0f});
    _tweener = Engine::Tween::Rotate(_rootLayout, {0.0f, 0.0f, 1.0f}, RotateDuration)
                   .Ease(Engine::Ease::Linear)
                   .Endless(Engine::LoopMode::BackAndForth);
}

void CarViewBehaviour::SetSelected(bool isSelected) {
    _frameSelected->SetActive(isSelected);
    Object().Get<Engine::Button>()->SetInteractable(!isSelected);
}

void CarViewBehaviour::SetNewBadge(bool isNew) {
    _newBadgeView->SetActive(isNew);
}

bool CarViewBehaviour::Recommended() const {
    return _recommendedView->ActiveSelf() && !_isLocked;
}

}
