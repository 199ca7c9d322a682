#pragma once

#include <string>
#include <vector>

#include "engine/core/enum.h"

namespace Platform {

// Why a purchase came to nothing.
enum class PurchaseFailure {
    NotAvailable = 0,  // the store isn't ready
    AlreadyRunning = 1,
    UnknownProduct = 2,
    BadReceipt = 3,
    Canceled = 4,
    Declined = 5,
    AlreadyOwned = 6,
    Other = 7
};
ENUM_NAMES(PurchaseFailure, NotAvailable, AlreadyRunning, UnknownProduct, BadReceipt, Canceled, Declined, AlreadyOwned,
           Other)

struct ProductDefinition {
    std::string Id;
    bool IsConsumable = true;
};

struct PlatformProduct {
    std::string Id;
    bool IsConsumable = true;
    bool IsAvailable = true;
    std::string PriceText;  // as players of the region read it: "$4.99"
    double Price = 0.0;
    std::string Currency;  // "USD"
    // Of the latest delivery.
    std::string TransactionId;
    std::string Receipt;
};

// Why the shop doesn't open.
enum class ShopFailure { NotAvailable = 0, NoProducts = 1, UnknownGame = 2 };
ENUM_NAMES(ShopFailure, NotAvailable, NoProducts, UnknownGame)

class IPurchaseListener {
public:
    virtual void OnPurchasesReady() = 0;
    virtual void OnPurchasesFailed(ShopFailure reason, const std::string& message) = 0;
    // The player has paid. The platform delivers again at each start until the purchase is confirmed.
    virtual void OnPurchaseDelivered(const PlatformProduct& product) = 0;
    virtual void OnPurchaseFailed(const PlatformProduct& product, PurchaseFailure reason,
                                  const std::string& message) = 0;

protected:
    ~IPurchaseListener() = default;
};

// Sells for real money. Listeners are called on the main thread, never inside Initialize or Buy.
class IPurchasePlatform {
public:
    virtual ~IPurchasePlatform() = default;
    virtual std::string StoreName() const = 0;
    virtual void Initialize(IPurchaseListener& listener, std::vector<ProductDefinition> products) = 0;
    virtual const std::vector<PlatformProduct>& Products() const = 0;
    virtual void Buy(const std::string& productId) = 0;
    // The player has what was paid. Nothing happens for a transaction that is confirmed already.
    virtual void Confirm(const std::string& transactionId) = 0;
};

}
