/*
 * Declares a service with one public way in, ApplyAsync, which takes a shared product and answers
 * with a bool once its task ends. The private steps hand a shared purchase or Grant from one to
 * the next, so whatever is suspended holds its own share of the data. The services come in through
 * the constructor and are kept as references, so they have to outlive this object.
 */
#pragma once

#include "engine/core/subscription.h"
#include "model/properties.h"
#include "services/store/store_apply_service.h"

namespace Lumo {
struct IAdsService;
class IAnalyticsService;
struct ILoggerService;
class IParamsService;
struct IStoreService;
struct IUserService;
class PurchaseException;
}

namespace Tavren::Services {

struct IBoxesService;
struct IBoxesUiService;
struct IBufferedStorageService;
struct ICollectablesService;
struct IPaidPurchases;
struct IStoreUiService;

// Turns what was bought into currencies, cars and boxes, once for each purchase. Products of the game's own currencies
// are paid for in the same moment.
class DefaultStoreApplyService final : public IStoreApplyService {
public:
    DefaultStoreApplyService(Lumo::IUserService& userService, Lumo::IStoreService& storeService,
                             Lumo::IAnalyticsService& analyticsService, ICollectablesService& collectablesService,
                             IBoxesService& boxesService, Lumo::IAdsService& adsService,
                             IBoxesUiService& boxesUiService, IBufferedStorageService& bufferedStorageService,
                             Lumo::IParamsService& paramsService, IStoreUiService& storeUiService,
                             IPaidPurchases& paidPurchases, Lumo::ILoggerService& loggerService);

    Engine::Task<bool> ApplyAsync(Models::Shared<Models::Product> product) override;

private:
    using PurchasePtr = Models::Shared<Models::Purchase>;
    // A declaration is enough here, because the methods below pass it by shared pointer alone.
    struct Grant;

    Engine::Task<bool> WatchAsync(Models::Shared<Models::Product> product);
    // Everything that changes the player, at once. Nothing when this purchase has been granted before.
    Engine::Ready<Models::Shared<Grant>> GrantAsync(Models::Shared<Models::Product> product, PurchasePtr purchase);
    void StoreGrant(const Models::Purchase& purchase);
    Engine::Task<> ShowAsync(Models::Shared<Grant> grant);

    Engine::Task<> OnStoreAvailable();
    Engine::Task<> PlayerIsReadyAsync();
    Engine::Task<> OnUnclaimed(PurchasePtr purchase);
    Engine::Task<> OnPurchaseComplete(PurchasePtr purchase);
    void OnPurchaseFailed(const Lumo::PurchaseException& exception);

    // Answers within the call and not through a task, so it can borrow the id by reference.
    PurchasePtr FindOwed(const std::string& productId) const;
    Engine::Ready<> ForgetAsync(PurchasePtr purchase);
    // The id is taken by value: a reference could dangle while the task is suspended and the
    // caller's string is gone.
    Engine::Task<Models::Shared<Models::Product>> FindProductAsync(std::string productId);

    Lumo::IUserService& _userService;
    Lumo::IStoreService& _storeService;
    Lumo::IAnalyticsService& _analyticsService;
    ICollectablesService& _collectablesService;
    IBoxesService& _boxesService;
    Lumo::IAdsService& _adsService;
    IBoxesUiService& _boxesUiService;
    IBufferedStorageService& _bufferedStorageService;
    Lumo::IParamsService& _paramsService;
    IStoreUiService& _storeUiService;
    IPaidPurchases& _paidPurchases;
    Lumo::ILoggerService& _loggerService;
    std::vector<PurchasePtr> _claimed;  // each by one buyer, whose grant is on its way
    // Members are destroyed in reverse order, so as the last one this ends first, while _claimed
    // and the references still exist. Keep it below them.
    Engine::Lifetime _life;
};

}
