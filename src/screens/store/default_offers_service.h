/*
 * Declares the service that selects store offers, shows them as buttons, cells or entry overlays,
 * and remembers viewed cars for dynamic offers. What must last is saved in the player's
 * properties; the object itself keeps only the queue of entry offers. The limits for places and
 * live cars are constants here, while the cups threshold and the entry delay come from the params.
 */
#pragma once

#include <deque>

#include "model/offers.h"
#include "services/store/offers_service.h"

namespace Lumo {
struct IAdsService;
struct ILocalizationService;
struct ILoggerService;
class IParamsService;
class ISerializeService;
struct IStoreService;
class IUiService;
struct IUserService;
}

namespace Tavren::Services {

struct IOffersUiService;
struct IVirtualTimeService;

class DefaultOffersService final : public IOffersService {
public:
    DefaultOffersService(Lumo::IStoreService& storeService, IOffersUiService& offersUiService,
                         Lumo::ILocalizationService& localizationService, Lumo::IAdsService& adsService,
                         Lumo::IUiService& uiService, Lumo::IUserService& userService,
                         Lumo::IParamsService& paramsService, IVirtualTimeService& timeService,
                         Lumo::ILoggerService& loggerService, Lumo::ISerializeService& serializeService);

    Engine::Task<std::vector<Engine::Ref<IOffersView>>> RenderAsync(Engine::Ref<Engine::SceneObject> parent,
                                                                    Models::DisplayType type) override;
    // Starts the entry offers and returns without waiting for them; onPurchase may be called much
    // later, so what it captures must still be alive then.
    Engine::Task<> PresentAsync(Models::DisplayType type, std::function<void(ProductPtr)> onPurchase) override;
    // The result is an empty reference when no offer contains the car, so test it before use.
    Engine::Task<Engine::Ref<IOffersView>> FetchDynamicAsync(Models::Shared<Models::Car> displayedCar) override;
    Engine::Ready<std::string> TitleAsync(Models::OfferType type) override;
    Engine::Ready<std::string> NotesAsync(Models::OfferType type) override;
    // The flag makes the call weaker, not stronger: true unlocks only if the params permit it,
    // false always does.
    Engine::Ready<> UnlockEntryOffersAsync(bool tryForceUnlock) override;
    Engine::Task<> UpdateDynamicsAsync(Models::Shared<Models::Car> viewedCar) override;

private:
    // These three limits apply to the filtered list; display types not named here are not cut by
    // FetchOffersAsync.
    static constexpr std::size_t LeftButtonsCount = 2;
    static constexpr std::size_t RightButtonsCount = 1;
    static constexpr std::size_t HintsCount = 1;
    // Applied by PresentAsync, on top of the common filter.
    static constexpr std::size_t MaxEntryOffers = 3;
    static constexpr int MaxEpicDynamics = 1;  // live at a time
    static constexpr int MaxLegendaryDynamics = 2;

    // Offers begin when the player has raced enough.
    bool IsEarly() const;
    // The source of products for every method that shows offers.
    Engine::Task<std::vector<ProductPtr>> FetchOffersAsync(Models::DisplayType type);
    Engine::Task<Engine::Ref<IOffersView>> CreateViewAsync(ProductPtr product, Models::DisplayType type,
                                                           Engine::Ref<Engine::SceneObject> parent);
    // Calls itself again through the close of each overlay, handing the callback on.
    Engine::Task<> TryPresentNextEntry(std::function<void(ProductPtr)> onPurchase);
    // Never fails for an unknown car; it answers Epic.
    Models::GradeType AsGrade(std::string_view carId) const;
    // A filtered copy, so changing it has no effect until it is saved.
    Models::List<Models::DynamicCar> LiveDynamics() const;

    // The services are held by reference and must outlive this object.
    Lumo::IStoreService& _storeService;
    IOffersUiService& _offersUiService;
    Lumo::ILocalizationService& _localizationService;
    Lumo::IAdsService& _adsService;
    Lumo::IUiService& _uiService;
    Lumo::IUserService& _userService;
    Lumo::IParamsService& _paramsService;
    IVirtualTimeService& _timeService;
    Lumo::ILoggerService& _loggerService;
    Lumo::ISerializeService& _serializeService;
    std::deque<ProductPtr> _entryQueue;  // still to be presented
};

}
