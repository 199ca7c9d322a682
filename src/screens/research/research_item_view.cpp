#include "screens/research/research_item_view.h"

#include <algorithm>

#include "engine/draw/sprite_loading.h"
#include "engine/scene/template.h"
#include "framework/utils/transform_extensions.h"
#include "model/box.h"
#include "model/car.h"

namespace Tavren::Ui {

BEHAVIOUR(ResearchBoxItemView)
BEHAVIOUR(ResearchCarItemView)
BEHAVIOUR(ResearchCollectableItemView)
BEHAVIOUR(ResearchTrackItemView)
BEHAVIOUR(ResearchItemsView)

using namespace Models;
using namespace Services;
using Utils::TransformExtensions::Clear;

Engine::Task<> ShowPicture(Engine::Image& image, std::string name) {
    image.SetSprite(co_await Engine::Sprites::LoadAsync(std::move(name)));
    image.Object().SetActive(true);
}

void ResearchItemView::Render(Shared<IUnlockable>, int, bool) {
    const Engine::Vector2 place = _button->Object().AnchoredPosition();
    _click = _button->ClickListener().Subscribe(*this, [this, place] { _onClickSubject.Emit(place); });
}

void ResearchBoxItemView::Render(Shared<IUnlockable> unlockable, int cups, bool isUnlocked) {
    ResearchItemView::Render(unlockable, cups, isUnlocked);
    _check->SetActive(isUnlocked);
    if (const auto* box = dynamic_cast<const UnlockableBox*>(unlockable.get())) Engine::Start(RenderAsync(box->BoxId));
}

Engine::Task<> ResearchBoxItemView::RenderAsync(std::string boxId) {
    const Shared<Box> box = co_await _boxesService->FindAsync(boxId);
    _itemIcon->SetSprite(co_await _assetsService->BoxIconAsync(box->Type));
}

void ResearchCarItemView::Render(Shared<IUnlockable> unlockable, int cups, bool isUnlocked) {
    ResearchItemView::Render(unlockable, cups, isUnlocked);
    _check->SetActive(isUnlocked);
    if (const auto* car = dynamic_cast<const UnlockableCar*>(unlockable.get())) Engine::Start(RenderAsync(car->CarId));
}

Engine::Task<> ResearchCarItemView::RenderAsync(std::string carId) {
    const Shared<Car> car = co_await _carService->FindAsync(carId);
    if (!car) co_return;
    const GradeType grade = co_await _carService->GradeAsync(car);
    _carGradeIcon->SetSprite(co_await _assetsService->GradeCardShineAsync(grade));
    _carSurfaceView->Render(car);
    co_await ShowPicture(*_carIcon, co_await _assetsService->CarResearchIconWithBuffAsync(carId));
}

void ResearchCollectableItemView::Render(Shared<IUnlockable> unlockable, int cups, bool isUnlocked) {
    ResearchItemView::Render(unlockable, cups, isUnlocked);
    _check->SetActive(isUnlocked);
    const auto* item = dynamic_cast<const UnlockableCollectable*>(unlockable.get());
    if (item && item->Collectable) Engine::Start(RenderAsync(*item->Collectable));
}

Engine::Task<> ResearchCollectableItemView::RenderAsync(Collectable collectable) {
    _bgImage->SetSprite(collectable.Type == CollectableType::Hard ? _violetSprite.Get() : _navySprite.Get());
    _itemText->SetText(std::to_string(collectable.Amount));
    _itemIcon->SetSprite(co_await _assetsService->CollectableIconAsync(collectable.Type));
}

void ResearchTrackItemView::Render(Shared<IUnlockable> unlockable, int cups, bool isUnlocked) {
    ResearchItemView::Render(unlockable, cups, isUnlocked);
    _lockObject->SetActive(!isUnlocked);
    if (const auto* track = dynamic_cast<const UnlockableTrack*>(unlockable.get()))
        Engine::Start(RenderAsync(track->TrackId));
}

Engine::Task<> ResearchTrackItemView::RenderAsync(std::string trackId) {
    co_await ShowPicture(*_previewImage, co_await _assetsService->TrackPreviewIconAsync(trackId));
}

void ResearchItemsView::Render(Shared<IResearchable> researchable) {
    Shared<Rank> rank = std::dynamic_pointer_cast<const Rank>(researchable);
    if (researchable && !rank) throw Engine::InvalidCastException("Only ranks give something.");
    Engine::Start(RenderAsync(std::move(rank)));
}

Engine::Task<> ResearchItemsView::RenderAsync(Shared<Rank> rank) {
    const List<IUnlockable> received = co_await _progressService->ListUnlockablesAsync();
    for (Engine::SceneObject* parent : {_collectableParent.Get(), _trackParent.Get()}) {
        for (Engine::SceneObject* old : parent->Children())
            old->SetActive(false);  // it goes at the end of the frame, and takes no room until then
        Clear(parent);
    }
    _collectableParent->SetActive(false);
    _trackParent->SetActive(false);
    if (!rank) co_return;
    for (const Shared<Research>& research : rank->Researches) {
        const bool isUnlocked =
            std::ranges::any_of(received, [&](const auto& one) { return one->ResearchId == research->Id; });
        const Engine::Ref<ResearchItemView> item = CreateItem(research->Type);
        item->Render(ProgressExtensions::AsDefaultUnlockable(*research), rank->Cups, isUnlocked);
        item->ClickListener().Subscribe(*item, [this](Engine::Vector2 place) { _onClickSubject.Emit(place); });
    }
}

Engine::Ref<ResearchItemView> ResearchItemsView::CreateItem(ResearchType type) {
    (type == ResearchType::Track ? _trackParent : _collectableParent)->SetActive(true);
    switch (type) {
        case ResearchType::Car:
            return _carItem.Copy(_collectableParent.Get());
        case ResearchType::Track:
            return _trackItem.Copy(_trackParent.Get());
        case ResearchType::Collectable:
            return _collectableItem.Copy(_collectableParent.Get());
        case ResearchType::Box:
            return _boxItem.Copy(_collectableParent.Get());
    }
    throw Engine::ArgumentOutOfRangeException("type");
}

}
