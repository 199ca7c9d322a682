/*
 * Fills one cell with the icon, title, amount and notes of a pocket, taking them from different
 * services depending on the pocket's type. RenderAsync first looks up the box or car behind the
 * pocket and keeps it in the cell; the info button's handler, connected on injection, reads those
 * same fields later. The cell opens nothing itself: it emits the box or car and leaves the rest to
 * whoever subscribed.
 */
#include "screens/store/shop_offer_info_cell.h"

#include "common/assets_service.h"
#include "common/ln_extensions.h"
#include "engine/core/format.h"
#include "framework/localization_service.h"
#include "model/box.h"
#include "services/boxes/boxes_service.h"
#include "services/garage/car_service.h"

namespace Tavren::Ui {

BEHAVIOUR(ShopOfferInfoCell)

using namespace Models;
namespace LnExtensions = Services::LnExtensions;

void ShopOfferInfoCell::OnInjectComplete() {
    // The fields are read at the time of the click, so a cell that is rendered again reports its
    // latest box or car, and one that was never rendered emits nothing.
    _infoButton->ClickListener().Subscribe(*this, [this] {
        if (_box) _onBoxInfoSubject.Emit(_box);
        if (_car) _onCarInfoSubject.Emit(_car);
    });
}

Engine::Task<> ShopOfferInfoCell::RenderAsync(Pocket pocket) {
    const Lumo::ILocalizationService& texts = Context().Localization();
    // Both fields are assigned on every render, so nothing is left over from an earlier pocket.
    // The ids are dereferenced only for the matching type; a pocket of another type may leave them
    // empty.
    _box = pocket.Type == PocketType::Box ? co_await _boxesService->FindAsync(*pocket.BoxId) : nullptr;
    _car = pocket.Type == PocketType::Car ? co_await _carService->FindAsync(*pocket.CarId) : nullptr;
    _infoButton->Object().SetActive(_box || _car);
    switch (pocket.Type) {
        case PocketType::Collectable: {
            const CollectableType type = pocket.Collectable->Type;
            Show(co_await _assetsService->CollectableIconAsync(type), LnExtensions::CollectableTitle(texts, type),
                 std::to_string(pocket.Collectable->Amount), LnExtensions::CollectableNotes(texts, type));
            break;
        }
        case PocketType::Box:
            // A value of 3 reads x3 here and for cars, while collectables show their bare amount.
            Show(co_await _assetsService->BoxIconAsync(_box->Type), LnExtensions::BoxTitle(texts, _box->Type),
                 Engine::Format("x{0}", pocket.Value), LnExtensions::BoxNotes(texts, _box->Type));
            break;
        case PocketType::Car:
            Show(co_await _assetsService->CarResearchIconWithBuffAsync(_car->Id),
                 co_await _carService->TitleAsync(_car), Engine::Format("x{0}", pocket.Value),
                 texts.GetString("car.notes"));
            break;
        case PocketType::Special:
            Show(co_await _assetsService->SpecialTypeIconAsync(*pocket.SpecialType),
                 LnExtensions::SpecialTitle(texts, *pocket.SpecialType), {},
                 LnExtensions::SpecialNotes(texts, *pocket.SpecialType));
            break;
        default:
            throw Engine::ArgumentOutOfRangeException("pocket");
    }
}

void ShopOfferInfoCell::Show(const std::string& icon, const std::string& title, const std::string& value,
                             const std::string& notes) {
    _iconImage->SetSprite(icon);
    _titleText->SetText(title);
    _valueText->SetText(value);
    _notesText->SetText(notes);
}

}
