/*
 * Fills the boost panel from the car's current level and then follows the running boost through
 * small updates. Render and SetBarActive start coroutines and return at once, so the panel changes
 * only when the services have answered. The level's mechanics decide which parts are used: an
 * endless boost has neither a count nor a slider.
 */
#include "screens/race/scene/buff_view_behaviour.h"

#include "common/assets_service.h"
#include "model/car.h"
#include "model/race.h"
#include "services/garage/car_service.h"

namespace Tavren::Ui {

BEHAVIOUR(BuffViewBehaviour)

using Engine::Color;
using namespace Models;

namespace {
constexpr Color IdleCount{0.5f, 0.5f, 0.5f, 1.0f};
}

BuffViewBehaviour::BuffViewBehaviour() = default;
BuffViewBehaviour::~BuffViewBehaviour() = default;

void BuffViewBehaviour::Render() {
    Engine::Start(RenderAsync());
}

void BuffViewBehaviour::SetBarActive(bool isActive) {
    Engine::Start(SetBarActiveAsync(isActive));
}

Engine::Task<Shared<CarLevel>> BuffViewBehaviour::LevelAsync() {
    // Dereferences the context, so callers check it first.
    co_return (co_await _carService->DescribeLevelAsync(UnsafeCoreContext->Car))->Current;
}

Engine::Task<> BuffViewBehaviour::RenderAsync() {
    if (!UnsafeCoreContext) co_return;
    const Shared<Car> car = UnsafeCoreContext->Car;
    const Shared<CarLevel> level = co_await LevelAsync();
    // A car with a display id borrows that car's icon; an empty one means its own id.
    _carIcon->SetSprite(
        co_await _assetsService->CarResearchIconWithBuffAsync(car->DisplayId.empty() ? car->Id : car->DisplayId));
    _gradeImage->SetColor(co_await _assetsService->GradeColorAsync(level->GradeType));
    _carSurfaceView->Render(car);

    const bool isEndless = level->MechanicsType == MechanicsType::Infinity;
    _infinity->SetActive(isEndless);
    _useCountText->Object().SetActive(!isEndless);
    _barSlider->Object().SetActive(!isEndless);
    _buffIcon->Object().SetAnchoredPosition(isEndless ? _buffIconPosInfinity : _buffIconPosDefault);
    UpdateBuffCount(level->UseCount);
    // The panel ends up idle, which also hides the slider that was switched on above for limited
    // boosts.
    co_await SetBarActiveAsync(false);
}

Engine::Task<> BuffViewBehaviour::SetBarActiveAsync(bool isActive) {
    if (!UnsafeCoreContext) co_return;
    const MechanicsType mechanics = (co_await LevelAsync())->MechanicsType;
    _notActivePanel->SetActive(!isActive);
    _glowImage->Object().SetActive(isActive);
    // The icon belongs to Accumulator alone, while the slider serves every mechanics but Infinity.
    _buffIcon->Object().SetActive(isActive && mechanics == MechanicsType::Accumulator);
    _barSlider->Object().SetActive(isActive && mechanics != MechanicsType::Infinity);
    _sliderBackImage->SetColor(isActive ? Color::White() : Color::Black());
    _sliderFillingImage->SetColor(isActive ? Color::White() : Color::Black());
    _countPanelImage->SetColor(isActive ? Color::White() : IdleCount);
}

void BuffViewBehaviour::UpdateBarValue(float value) {
    // The slider shows what is left: with 0.25 used it stands at 0.75.
    _barSlider->SetValue(1.0f - value);
}

void BuffViewBehaviour::UpdateBuffCount(int count) {
    _useCountText->SetText(std::to_string(count));
}

void BuffViewBehaviour::UpdateArrowsSprite(const Engine::SpritePtr& sprite) {
    if (!sprite) return;
    // Compared before the new sprite is set; afterwards the two would be equal and the trigger
    // would never fire.
    if (sprite != _buffIcon->Sprite()) _animator->SetTrigger("Upgrade");
    _buffIcon->SetSprite(sprite);
}

}
